using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Where a part of a rig is drawn: <see cref="Matrix"/> takes points seen from its pivot to points seen from the rig's ground.</summary>
public struct PartFrame
{
    public Matrix3x2 Matrix;
    public float Alpha;
}

/// <summary>
/// Plays clips on a rig in layers that add up: the body's movement, the weapon's on top, a blow on top of both. Knows
/// nothing of scenes: tell it how much time has passed, then read the frames. Allocates only when it is made and when
/// a layer is first used.
/// </summary>
public sealed class RigPlayer
{
    /// <summary>Seconds in which a layer's new clip takes over from the pose at hand.</summary>
    public const float MixTime = 0.06f;

    private readonly PartPose[] total;
    private readonly PartFrame[] frames;
    private readonly int[] order;
    private readonly float[] turns;
    private Layer[] layers = [];

    public RigPlayer(RigData rig)
    {
        Rig = rig;
        total = new PartPose[rig.Parts.Count];
        frames = new PartFrame[rig.Parts.Count];
        order = new int[rig.Parts.Count];
        turns = new float[rig.Parts.Count];
        Solve();
    }

    public RigData Rig { get; }

    /// <summary>One for each part of the rig, as <see cref="Solve"/> left them. Parts with alpha 0 are not drawn.</summary>
    public ReadOnlySpan<PartFrame> Frames => frames;

    /// <summary>Indices of the parts in the order in which they are drawn now.</summary>
    public ReadOnlySpan<int> Order => order;

    /// <summary>Starts a clip from <paramref name="time"/>. False, and nothing changes, when the rig has no such clip.</summary>
    public bool Play(string clip, int layer = 0, float time = 0, float speed = 1)
    {
        if (!Rig.Clips.TryGetValue(clip, out var next)) return false;
        var slot = Slot(layer);
        slot.Change(next, total.Length);
        (slot.Time, slot.Speed) = (time, speed);
        return true;
    }

    public void Stop(int layer)
    {
        if (layer < layers.Length && layers[layer].Clip != null) layers[layer].Change(null, total.Length);
    }

    /// <summary>Back to the pose of the drawing, at once and on all layers.</summary>
    public void Reset()
    {
        foreach (var layer in layers) (layer.Clip, layer.Mixed) = (null, MixTime);
    }

    /// <summary>Turns a part by so many degrees more than its clips do, until told otherwise: an arm that aims.</summary>
    public void Turn(int part, float degrees) => turns[part] = degrees;

    /// <summary>The clip of a layer and how long it has played, rounds of a loop included.</summary>
    public (ClipData? Clip, float Time) State(int layer) => layer < layers.Length ? (layers[layer].Clip?.Data, layers[layer].Time) : default;

    public void Advance(float seconds)
    {
        foreach (var layer in layers)
        {
            layer.Time += seconds * layer.Speed;
            layer.Mixed += seconds;
        }
    }

    /// <summary>Works out where every part stands now.</summary>
    public void Solve()
    {
        Array.Fill(total, PartPose.Rest);
        foreach (var layer in layers) layer.AddTo(total);

        var parts = Rig.Limbs;
        ref readonly var root = ref total[0];
        frames[0].Matrix = Turned(root.Rotation, root.ScaleX, root.ScaleY, root.X, root.Y);
        var shown = frames[0].Alpha = Math.Clamp(root.Alpha, 0, 1);

        foreach (var index in Rig.Solving.AsSpan(1))
        {
            var part = parts[index];
            var holder = parts[part.Parent];
            ref readonly var pose = ref total[index];
            ref readonly var on = ref total[part.Parent];

            // A part hands on its place and turn. Its size moves the joints on it, no more; the root's reaches all.
            var spot = part.Offset;
            if (part.Parent != 0) spot *= new Vector2(on.ScaleX * holder.Scale, on.ScaleY * holder.Scale);
            frames[index].Matrix = Turned(pose.Rotation + turns[index], 1, 1, spot.X + pose.X, spot.Y + pose.Y) * frames[part.Parent].Matrix;
            frames[index].Alpha = part.Hidden && !pose.HasAlpha ? 0 : Math.Clamp(pose.Alpha, 0, 1) * shown;
        }

        for (var i = 1; i < frames.Length; i++)
        {
            ref var matrix = ref frames[i].Matrix;
            var x = total[i].ScaleX * parts[i].Scale;
            var y = total[i].ScaleY * parts[i].Scale;
            matrix = new Matrix3x2(matrix.M11 * x, matrix.M12 * x, matrix.M21 * y, matrix.M22 * y, matrix.M31, matrix.M32);
        }

        Sort();
    }

    /// <summary>Drawing order is the parts' own, but for those that a clip moves forward: few, so an insertion sort.</summary>
    private void Sort()
    {
        for (var i = 0; i < order.Length; i++)
        {
            var place = i + total[i].Front;
            var at = i;
            while (at > 0 && order[at - 1] + total[order[at - 1]].Front > place)
            {
                order[at] = order[at - 1];
                at--;
            }

            order[at] = i;
        }
    }

    private static Matrix3x2 Turned(float degrees, float scaleX, float scaleY, float x, float y)
    {
        if (degrees == 0) return new Matrix3x2(scaleX, 0, 0, scaleY, x, y);
        var (sin, cos) = MathF.SinCos(degrees * (MathF.PI / 180));
        return new Matrix3x2(scaleX * cos, scaleX * sin, -scaleY * sin, scaleY * cos, x, y);
    }

    private Layer Slot(int layer)
    {
        while (layers.Length <= layer) layers = [.. layers, new Layer()];
        return layers[layer];
    }

    private sealed class Layer
    {
        private PartPose[] from = [];
        private PartPose[] now = [];

        public RigClip? Clip;
        public float Time;
        public float Speed = 1;

        /// <summary>Seconds since the clip took over; nothing is left to mix at first.</summary>
        public float Mixed = MixTime;

        public void Change(RigClip? next, int parts)
        {
            if (from.Length == 0)
            {
                from = new PartPose[parts];
                now = new PartPose[parts];
            }

            if (Clip != null || Mixed < MixTime)
            {
                Evaluate();
                (from, now) = (now, from);
                Mixed = 0;
            }

            Clip = next;
        }

        public void AddTo(PartPose[] total)
        {
            if (Mixed >= MixTime)
            {
                if (Clip != null) Sample(Clip, Time, total);
                return;
            }

            Evaluate();
            for (var i = 0; i < total.Length; i++) total[i].Add(now[i]);
        }

        /// <summary>What this layer alone does to each part at this moment.</summary>
        private void Evaluate()
        {
            Array.Fill(now, PartPose.Rest);
            if (Clip != null) Sample(Clip, Time, now);
            if (Mixed >= MixTime) return;
            var share = Mixed / MixTime;
            for (var i = 0; i < now.Length; i++) now[i].MixFrom(from[i], share);
        }

        private static void Sample(RigClip clip, float time, PartPose[] pose)
        {
            var (data, targets) = clip;
            var at = data.TimeAt(time);
            for (var i = 0; i < targets.Length; i++)
                if (targets[i] >= 0)
                    pose[targets[i]].Add(data.Tracks[i].Property, data.Tracks[i].At(at, data.Length, data.Loop));
        }
    }
}
