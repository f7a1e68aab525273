using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Transform and alpha of a rig's part. <see cref="Matrix"/> converts positions relative to the part's pivot to positions
/// relative to the rig's origin.
/// </summary>
public struct PartTransform
{
    public Matrix3x2 Matrix;
    public float Alpha;
}

/// <summary>
/// Plays clips on a rig. Several layers play at once and their poses are added, for example walking, aiming and attacking.
/// Independent of the scene: call <see cref="Advance"/> and <see cref="UpdatePose"/>, then read <see cref="Transforms"/>. Allocates
/// only when it is created and when a layer is first used.
/// </summary>
public sealed class RigPlayer
{
    /// <summary>Seconds of the crossfade when a layer changes its clip.</summary>
    public const float CrossfadeTime = 0.06f;

    private readonly PartPose[] _poses;
    private readonly PartTransform[] _transforms;
    private readonly int[] _drawingOrder;
    private readonly float[] _extraRotations;
    private Layer[] _layers = [];

    public RigPlayer(RigData rig)
    {
        Rig = rig;
        _poses = new PartPose[rig.Parts.Count];
        _transforms = new PartTransform[rig.Parts.Count];
        _drawingOrder = new int[rig.Parts.Count];
        _extraRotations = new float[rig.Parts.Count];
        UpdatePose();
    }

    public RigData Rig { get; }

    /// <summary>The transform of each part, as calculated by <see cref="UpdatePose"/>. Parts with alpha 0 are not drawn.</summary>
    public ReadOnlySpan<PartTransform> Transforms => _transforms;

    /// <summary>Indices of the parts in their current drawing order.</summary>
    public ReadOnlySpan<int> DrawingOrder => _drawingOrder;

    /// <summary>Starts a clip at <paramref name="time"/>. Returns false and changes nothing if the rig has no such clip.</summary>
    public bool Play(string clip, int layer = 0, float time = 0, float speed = 1)
    {
        if (!Rig.Clips.TryGetValue(clip, out var next))
            return false;
        var slot = GetLayer(layer);
        slot.Change(next, _poses.Length);
        (slot.Time, slot.Speed) = (time, speed);
        return true;
    }

    public void Stop(int layer)
    {
        if (layer < _layers.Length && _layers[layer].Clip != null)
            _layers[layer].Change(null, _poses.Length);
    }

    /// <summary>Stops all layers and returns to the rest pose, without a crossfade.</summary>
    public void Reset()
    {
        foreach (var layer in _layers)
            (layer.Clip, layer.CrossfadeElapsed) = (null, CrossfadeTime);
    }

    /// <summary>Call this after the rig was invisible. The next clips then start without a crossfade from an unseen pose.</summary>
    public void SkipNextCrossfade()
    {
        foreach (var layer in _layers)
            (layer.WasVisible, layer.CrossfadeElapsed) = (false, CrossfadeTime);
    }

    /// <summary>Rotates a part in addition to its animation, for example to aim an arm. Remains until the next call.</summary>
    public void SetExtraRotation(int part, float degrees) => _extraRotations[part] = degrees;

    public void Advance(float seconds)
    {
        foreach (var layer in _layers)
        {
            layer.Time += seconds * layer.Speed;
            layer.CrossfadeElapsed += seconds;
            layer.WasVisible = true;
        }
    }

    /// <summary>Calculates the transforms and the drawing order of all parts.</summary>
    public void UpdatePose()
    {
        Array.Fill(_poses, PartPose.Rest);
        foreach (var layer in _layers)
            layer.AddTo(_poses);

        var parts = Rig.PartArray;
        ref readonly var root = ref _poses[0];
        _transforms[0].Matrix = CreateMatrix(root.Rotation, root.ScaleX, root.ScaleY, root.X, root.Y);
        var rootAlpha = _transforms[0].Alpha = Math.Clamp(root.Alpha, 0, 1);

        foreach (var index in Rig.ParentFirstOrder.AsSpan(1))
        {
            var part = parts[index];
            var parent = parts[part.ParentIndex];
            ref readonly var pose = ref _poses[index];
            ref readonly var parentPose = ref _poses[part.ParentIndex];

            // A part inherits the position and rotation of its parent. The parent's scale moves the part's joint, but doesn't scale
            // the part itself. Only the scale of the root applies to all parts.
            var jointPosition = part.Offset;
            if (part.ParentIndex != 0)
                jointPosition *= new Vector2(parentPose.ScaleX * parent.Scale, parentPose.ScaleY * parent.Scale);
            _transforms[index].Matrix = CreateMatrix(pose.Rotation + _extraRotations[index], 1, 1, jointPosition.X + pose.X, jointPosition.Y + pose.Y) * _transforms[part.ParentIndex].Matrix;
            _transforms[index].Alpha = part.IsHidden && !pose.IsAlphaAnimated ? 0 : Math.Clamp(pose.Alpha, 0, 1) * rootAlpha;
        }

        for (var i = 1; i < _transforms.Length; i++)
        {
            ref var matrix = ref _transforms[i].Matrix;
            var x = _poses[i].ScaleX * parts[i].Scale;
            var y = _poses[i].ScaleY * parts[i].Scale;
            matrix = new Matrix3x2(matrix.M11 * x, matrix.M12 * x, matrix.M21 * y, matrix.M22 * y, matrix.M31, matrix.M32);
        }

        UpdateDrawingOrder();
    }

    /// <summary>Sorts the parts by drawing order. Clips move only few of them, so an insertion sort is fastest.</summary>
    private void UpdateDrawingOrder()
    {
        for (var i = 0; i < _drawingOrder.Length; i++)
        {
            var order = i + _poses[i].Front;
            var index = i;
            while (index > 0 && _drawingOrder[index - 1] + _poses[_drawingOrder[index - 1]].Front > order)
            {
                _drawingOrder[index] = _drawingOrder[index - 1];
                index--;
            }

            _drawingOrder[index] = i;
        }
    }

    private static Matrix3x2 CreateMatrix(float degrees, float scaleX, float scaleY, float x, float y)
    {
        if (degrees == 0)
            return new Matrix3x2(scaleX, 0, 0, scaleY, x, y);
        var (sin, cos) = MathF.SinCos(degrees * (MathF.PI / 180));
        return new Matrix3x2(scaleX * cos, scaleX * sin, -scaleY * sin, scaleY * cos, x, y);
    }

    private Layer GetLayer(int layer)
    {
        while (_layers.Length <= layer)
            _layers = [.. _layers, new Layer()];
        return _layers[layer];
    }

    private sealed class Layer
    {
        private PartPose[] _previousPose = [];
        private PartPose[] _currentPose = [];

        public RigClip? Clip;
        public float Time;
        public float Speed = 1;

        /// <summary>Whether the clip has been visible. If it hasn't, the next clip starts without a crossfade.</summary>
        public bool WasVisible;

        /// <summary>Seconds since the start of the crossfade, which ends at <see cref="CrossfadeTime"/>.</summary>
        public float CrossfadeElapsed = CrossfadeTime;

        public void Change(RigClip? next, int partCount)
        {
            if (_previousPose.Length == 0)
            {
                _previousPose = new PartPose[partCount];
                _currentPose = new PartPose[partCount];
            }

            if (Clip != null && WasVisible || CrossfadeElapsed < CrossfadeTime)
            {
                UpdateCurrentPose();
                (_previousPose, _currentPose) = (_currentPose, _previousPose);
                CrossfadeElapsed = 0;
            }

            (Clip, WasVisible) = (next, false);
        }

        public void AddTo(PartPose[] total)
        {
            if (CrossfadeElapsed >= CrossfadeTime)
            {
                if (Clip != null)
                    Sample(Clip, Time, total);
                return;
            }

            UpdateCurrentPose();
            for (var i = 0; i < total.Length; i++)
                total[i].Add(_currentPose[i]);
        }

        /// <summary>Calculates the pose of this layer alone.</summary>
        private void UpdateCurrentPose()
        {
            Array.Fill(_currentPose, PartPose.Rest);
            if (Clip != null)
                Sample(Clip, Time, _currentPose);
            if (CrossfadeElapsed >= CrossfadeTime)
                return;
            var progress = CrossfadeElapsed / CrossfadeTime;
            for (var i = 0; i < _currentPose.Length; i++)
                _currentPose[i].InterpolateFrom(_previousPose[i], progress);
        }

        private static void Sample(RigClip clip, float time, PartPose[] pose)
        {
            var (data, targets) = clip;
            var clipTime = data.GetClipTime(time);
            for (var i = 0; i < targets.Length; i++)
                if (targets[i] >= 0)
                    pose[targets[i]].Add(data.Tracks[i].Property, data.Tracks[i].GetValue(clipTime, data.Length, data.Loop));
        }
    }
}
