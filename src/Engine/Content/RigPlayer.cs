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

    private readonly PartPose[] _total;
    private readonly PartFrame[] _frames;
    private readonly int[] _order;
    private readonly float[] _turns;
    private Layer[] _layers = [];

    public RigPlayer(RigData rig)
    {
        Rig = rig;
        _total = new PartPose[rig.Parts.Count];
        _frames = new PartFrame[rig.Parts.Count];
        _order = new int[rig.Parts.Count];
        _turns = new float[rig.Parts.Count];
        Solve();
    }

    public RigData Rig { get; }

    /// <summary>One for each part of the rig, as <see cref="Solve"/> left them. Parts with alpha 0 are not drawn.</summary>
    public ReadOnlySpan<PartFrame> Frames => _frames;

    /// <summary>Indices of the parts in the order in which they are drawn now.</summary>
    public ReadOnlySpan<int> Order => _order;

    /// <summary>Starts a clip from <paramref name="time"/>. False, and nothing changes, when the rig has no such clip.</summary>
    public bool Play(string clip, int layer = 0, float time = 0, float speed = 1)
    {
        if (!Rig.Clips.TryGetValue(clip, out var next))
            return false;
        var slot = Slot(layer);
        slot.Change(next, _total.Length);
        (slot.Time, slot.Speed) = (time, speed);
        return true;
    }

    public void Stop(int layer)
    {
        if (layer < _layers.Length && _layers[layer].Clip != null)
            _layers[layer].Change(null, _total.Length);
    }

    /// <summary>Back to the pose of the drawing, at once and on all layers.</summary>
    public void Reset()
    {
        foreach (var layer in _layers)
            (layer.Clip, layer.Mixed) = (null, MixTime);
    }

    /// <summary>It was out of sight: clips go on, but the next ones begin without mixing with a pose that nobody saw.</summary>
    public void ForgetPose()
    {
        foreach (var layer in _layers)
            (layer.Shown, layer.Mixed) = (false, MixTime);
    }

    /// <summary>Turns a part by so many degrees more than its clips do, until told otherwise: an arm that aims.</summary>
    public void Turn(int part, float degrees) => _turns[part] = degrees;

    /// <summary>The clip of a layer and how long it has played, rounds of a loop included.</summary>
    public (ClipData? Clip, float Time) State(int layer) => layer < _layers.Length ? (_layers[layer].Clip?.Data, _layers[layer].Time) : default;

    public void Advance(float seconds)
    {
        foreach (var layer in _layers)
        {
            layer.Time += seconds * layer.Speed;
            layer.Mixed += seconds;
            layer.Shown = true;
        }
    }

    /// <summary>Works out where every part stands now.</summary>
    public void Solve()
    {
        Array.Fill(_total, PartPose.Rest);
        foreach (var layer in _layers)
            layer.AddTo(_total);

        var parts = Rig.Limbs;
        ref readonly var root = ref _total[0];
        _frames[0].Matrix = Turned(root.Rotation, root.ScaleX, root.ScaleY, root.X, root.Y);
        var shown = _frames[0].Alpha = Math.Clamp(root.Alpha, 0, 1);

        foreach (var index in Rig.Solving.AsSpan(1))
        {
            var part = parts[index];
            var holder = parts[part.Parent];
            ref readonly var pose = ref _total[index];
            ref readonly var on = ref _total[part.Parent];

            // A part hands on its place and turn. Its size moves the joints on it, no more; the root's reaches all.
            var spot = part.Offset;
            if (part.Parent != 0)
                spot *= new Vector2(on.ScaleX * holder.Scale, on.ScaleY * holder.Scale);
            _frames[index].Matrix = Turned(pose.Rotation + _turns[index], 1, 1, spot.X + pose.X, spot.Y + pose.Y) * _frames[part.Parent].Matrix;
            _frames[index].Alpha = part.Hidden && !pose.HasAlpha ? 0 : Math.Clamp(pose.Alpha, 0, 1) * shown;
        }

        for (var i = 1; i < _frames.Length; i++)
        {
            ref var matrix = ref _frames[i].Matrix;
            var x = _total[i].ScaleX * parts[i].Scale;
            var y = _total[i].ScaleY * parts[i].Scale;
            matrix = new Matrix3x2(matrix.M11 * x, matrix.M12 * x, matrix.M21 * y, matrix.M22 * y, matrix.M31, matrix.M32);
        }

        Sort();
    }

    /// <summary>Drawing order is the parts' own, but for those that a clip moves forward: few, so an insertion sort.</summary>
    private void Sort()
    {
        for (var i = 0; i < _order.Length; i++)
        {
            var place = i + _total[i].Front;
            var at = i;
            while (at > 0 && _order[at - 1] + _total[_order[at - 1]].Front > place)
            {
                _order[at] = _order[at - 1];
                at--;
            }

            _order[at] = i;
        }
    }

    private static Matrix3x2 Turned(float degrees, float scaleX, float scaleY, float x, float y)
    {
        if (degrees == 0)
            return new Matrix3x2(scaleX, 0, 0, scaleY, x, y);
        var (sin, cos) = MathF.SinCos(degrees * (MathF.PI / 180));
        return new Matrix3x2(scaleX * cos, scaleX * sin, -scaleY * sin, scaleY * cos, x, y);
    }

    private Layer Slot(int layer)
    {
        while (_layers.Length <= layer)
            _layers = [.. _layers, new Layer()];
        return _layers[layer];
    }

    private sealed class Layer
    {
        private PartPose[] _from = [];
        private PartPose[] _now = [];

        public RigClip? Clip;
        public float Time;
        public float Speed = 1;

        /// <summary>A clip that gave way before time passed was never seen, so the next one need not mix with it.</summary>
        public bool Shown;

        /// <summary>Seconds since the clip took over; nothing is left to mix at first.</summary>
        public float Mixed = MixTime;

        public void Change(RigClip? next, int parts)
        {
            if (_from.Length == 0)
            {
                _from = new PartPose[parts];
                _now = new PartPose[parts];
            }

            if (Clip != null && Shown || Mixed < MixTime)
            {
                Evaluate();
                (_from, _now) = (_now, _from);
                Mixed = 0;
            }

            (Clip, Shown) = (next, false);
        }

        public void AddTo(PartPose[] total)
        {
            if (Mixed >= MixTime)
            {
                if (Clip != null)
                    Sample(Clip, Time, total);
                return;
            }

            Evaluate();
            for (var i = 0; i < total.Length; i++)
                total[i].Add(_now[i]);
        }

        /// <summary>What this layer alone does to each part at this moment.</summary>
        private void Evaluate()
        {
            Array.Fill(_now, PartPose.Rest);
            if (Clip != null)
                Sample(Clip, Time, _now);
            if (Mixed >= MixTime)
                return;
            var share = Mixed / MixTime;
            for (var i = 0; i < _now.Length; i++)
                _now[i].MixFrom(_from[i], share);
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
