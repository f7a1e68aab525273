using System.Numerics;

namespace HVT;

/// <summary>The battle's camera: follows the hero, zooms and shakes.</summary>
public sealed class MoveCamera : Component
{
    private Vector2 _moveFrom;
    private Vector2 _moveTo;
    private PC? _moveToHero;
    private float _moveTime;
    private float _moveLength;

    private Vector2 _aside;
    private Vector2 _asideTo;

    private float _shake; // amplitude per remaining second, so that the shake fades out
    private float _shakeLeft;
    private Camera cam = null!;
    private float _zoomFrom;
    private float _zoomTo;
    private float _zoomTime;
    private float _zoomLength;

    /// <summary>The hero to follow. If null, the camera stays where it is and can be moved.</summary>
    public PC? Target { get; set; }

    protected override void OnCreate() => cam = Object.GetOrAdd<Camera>();

    public Vector2 GetSize() => new(cam.Size * cam.Aspect, cam.Size);

    public Vector2 GetMin() => Object.Position - GetSize();

    public Vector2 GetMax() => Object.Position + GetSize();

    public float GetCurZoom() => cam.Size;

    public void Zoom(float size) => cam.Size = size;

    /// <summary>Zooms gradually in scaled time. A zoom still in progress is completed first.</summary>
    public Task ZoomTo(float size, float seconds)
    {
        if (_zoomLength > 0)
            Zoom(_zoomTo);
        _zoomLength = 0;
        if (seconds < 0.1f)
        {
            Zoom(size);
            return Task.CompletedTask;
        }
        (_zoomFrom, _zoomTo, _zoomTime, _zoomLength) = (GetCurZoom(), size, -Time.Delta, seconds);
        return Async.Delay(seconds, CTS.Token);
    }

    /// <summary>Shifts the view in a direction, but keeps the hero visible. Zero centers the hero again.</summary>
    public void LookAside(Vector2 way)
    {
        var most = GetSize() * 0.35f;
        _asideTo = Vector2.Clamp(way, -most, most);
    }

    /// <summary>
    /// Moves the camera gradually while <see cref="Target"/> is null. Uses scaled time and starts in the next frame, so
    /// that a slow motion set in the current frame already applies.
    /// </summary>
    public void MoveTo(Vector2 place, float seconds) =>
        (_moveFrom, _moveTo, _moveToHero, _moveTime, _moveLength) = (Object.Position, place, null, -Time.Delta, seconds);

    /// <summary>Moves the camera gradually back to the hero, then follows him.</summary>
    public void MoveTo(PC hero, float seconds)
    {
        MoveTo(hero.Position, seconds);
        _moveToHero = hero;
    }

    private void Glide()
    {
        _moveTime += Time.Delta;
        var left = 1 - Math.Min(1, _moveTime / _moveLength);
        if (_moveToHero.Alive())
            _moveTo = _moveToHero.Object.SeenPosition;
        Object.Position = _moveTo + (_moveFrom - _moveTo) * left * left;
        if (left > 0)
            return;
        _moveLength = 0;
        if (_moveToHero.Alive())
            Target = _moveToHero;
    }

    /// <summary>Shakes the camera, unless a stronger shake is in progress. Strength in units, duration in real seconds.</summary>
    public void Shake(float strength, float seconds)
    {
        if (strength > _shake * _shakeLeft)
            (_shake, _shakeLeft) = (strength / seconds, seconds);
    }

    protected override void OnLateUpdate()
    {
        if (_aside != _asideTo)
            _aside = Vector2.DistanceSquared(_aside, _asideTo) < 1e-4f ? _asideTo : Vector2.Lerp(_aside, _asideTo, Math.Min(1, Time.Delta * 5));
        if (Target.Alive())
            Object.Position = Target.Object.SeenPosition + _aside;
        else if (_moveLength > 0)
            Glide();
        if (_shakeLeft > 0 && Time.Scale > 0)
        {
            _shakeLeft = Math.Max(0, _shakeLeft - Time.RealDelta);
            cam.Offset = new Vector2(MathF.Sin(_shakeLeft * 71), MathF.Sin(_shakeLeft * 97)) * (_shake * _shakeLeft);
        }
        if (_zoomLength <= 0)
            return;
        _zoomTime += Time.Delta;
        var left = 1 - Math.Min(1, _zoomTime / _zoomLength);
        Zoom(_zoomTo + (_zoomFrom - _zoomTo) * left * left);
        if (left == 0)
            _zoomLength = 0;
    }
}
