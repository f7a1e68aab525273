using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Transform and alpha of a part. <see cref="Matrix"/> converts from the part's pivot to the rig's origin.</summary>
public struct PartFrame
{
    public Matrix3x2 Matrix;
    public float Alpha;
}

/// <summary>
/// Plays clips on a rig. Several layers play at once and their poses are added, for example walking, aiming and attacking.
/// Independent of the scene: call <see cref="Advance"/> and <see cref="Solve"/>, then read <see cref="Frames"/>. Allocates
/// only when it is created and when a layer is first used.
/// </summary>
public sealed class RigPlayer
{
    /// <summary>Seconds of the crossfade when a layer changes its clip.</summary>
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

    /// <summary>The transform of each part, as calculated by <see cref="Solve"/>. Parts with alpha 0 are not drawn.</summary>
    public ReadOnlySpan<PartFrame> Frames => _frames;

    /// <summary>Indices of the parts in their current drawing order.</summary>
    public ReadOnlySpan<int> Order => _order;

    /// <summary>Starts a clip at <paramref name="time"/>. Returns false and changes nothing if the rig doesn't have it.</summary>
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

    /// <summary>Stops all layers and returns to the rest pose, without a crossfade.</summary>
    public void Reset()
    {
        foreach (var layer in _layers)
            (layer.Clip, layer.Mixed) = (null, MixTime);
    }

    /// <summary>Call this after the rig was invisible. The next clips then start without a crossfade from an unseen pose.</summary>
    public void ForgetPose()
    {
        foreach (var layer in _layers)
            (layer.Shown, layer.Mixed) = (false, MixTime);
    }

    /// <summary>Rotates a part in addition to its animation, such as an arm that aims. Stays until the next call.</summary>
    public void Turn(int part, float degrees) => _turns[part] = degrees;

    /// <summary>Returns the clip of a layer and how long it has been playing, including past repetitions.</summary>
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

    /// <summary>Calculates the transforms and the drawing order of all parts.</summary>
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

            // A part inherits the position and rotation of its parent. The parent's scale moves the part's joint, but doesn't scale
            // the part itself. Only the scale of the root applies to all parts.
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

    /// <summary>Sorts the parts by drawing order. Clips move only few of them, so an insertion sort is fastest.</summary>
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

        /// <summary>Whether the clip has been visible. If it was replaced before that, the next one needs no crossfade.</summary>
        public bool Shown;

        /// <summary>Seconds since the start of the crossfade. The initial value means that there is none.</summary>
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

        /// <summary>Calculates the pose of this layer alone.</summary>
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
