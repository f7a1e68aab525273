using System.Numerics;

namespace HVT;

/// <summary>The battle's camera: follows the hero, zooms and shakes.</summary>
public sealed class MoveCamera : Component
{
    // Both start in the next frame (see WithDelay), so that a slow motion that was set in this frame already applies to them.
    private Tween? _moveTweener, _zoomTweener;

    private Vector2 _viewOffset;
    private Vector2 _targetViewOffset;

    private float _shakeStrength; // multiplied by the remaining seconds, so that the shake fades out
    private float _shakeTimeLeft;
    private Camera cam = null!;

    /// <summary>The hero to follow. If null, the camera stays where it is, and MoveTo can move it.</summary>
    public PC? Target { get; set; }

    protected override void OnCreate() => cam = Object.GetOrAdd<Camera>();

    /// <summary>Returns half the width and height of the view, in units.</summary>
    public Vector2 GetSize() => new(cam.Size * cam.Aspect, cam.Size);

    public Vector2 GetMin() => Object.Position - GetSize();

    public Vector2 GetMax() => Object.Position + GetSize();

    public float GetCurZoom() => cam.Size;

    public void Zoom(float size) => cam.Size = size;

    /// <summary>Zooms gradually, in scaled time. If another zoom is in progress, jumps to its end first.</summary>
    public Task ZoomTo(float size, float seconds)
    {
        _zoomTweener?.Complete();
        _zoomTweener = null;
        if (seconds < 0.1f)
        {
            Zoom(size);
            return Task.CompletedTask;
        }
        _zoomTweener = Tween.Value(GetCurZoom(), size, Zoom).WithDuration(seconds).WithDelay(Time.Delta).BindTo(Object);
        return _zoomTweener.AsTask();
    }

    /// <summary>Shifts the view in a direction, but keeps the hero visible. Zero centers the hero again.</summary>
    public void ShiftView(Vector2 offset)
    {
        var maxOffset = GetSize() * 0.35f;
        _targetViewOffset = Vector2.Clamp(offset, -maxOffset, maxOffset);
    }

    /// <summary>Moves the camera gradually, in scaled time. Only works while <see cref="Target"/> is null.</summary>
    public void MoveTo(Vector2 position, float seconds) => MoveTo(() => position, seconds);

    /// <summary>Moves the camera gradually back to the hero, then follows him.</summary>
    public void MoveTo(PC hero, float seconds) => MoveTo(() => hero.Object.RenderPosition, seconds).OnComplete(() => Target = hero);

    private Tween MoveTo(Func<Vector2> getEnd, float seconds)
    {
        _moveTweener?.Kill();
        var start = Object.Position;
        _moveTweener = Tween.Value(0, 1, progress => Object.Position = Vector2.Lerp(start, getEnd(), progress)).WithDuration(seconds).WithDelay(Time.Delta).BindTo(Object);
        return _moveTweener;
    }

    /// <summary>Shakes the camera, unless a stronger shake is in progress. Strength in units, duration in real seconds.</summary>
    public void Shake(float strength, float seconds)
    {
        if (strength > _shakeStrength * _shakeTimeLeft)
            (_shakeStrength, _shakeTimeLeft) = (strength / seconds, seconds);
    }

    protected override void OnLateUpdate()
    {
        if (_viewOffset != _targetViewOffset)
            _viewOffset = Vector2.DistanceSquared(_viewOffset, _targetViewOffset) < 1e-4f ? _targetViewOffset : Vector2.Lerp(_viewOffset, _targetViewOffset, Math.Min(1, Time.Delta * 5));
        if (Target.IsAlive())
            Object.Position = Target.Object.RenderPosition + _viewOffset;
        if (_shakeTimeLeft > 0 && Time.Scale > 0)
        {
            _shakeTimeLeft = Math.Max(0, _shakeTimeLeft - Time.RealDelta);
            cam.Offset = new Vector2(MathF.Sin(_shakeTimeLeft * 71), MathF.Sin(_shakeTimeLeft * 97)) * (_shakeStrength * _shakeTimeLeft);
        }
    }
}
