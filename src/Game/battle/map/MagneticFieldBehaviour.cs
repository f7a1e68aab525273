using System.Numerics;

namespace HVT;

/// <summary>
/// A part of the magnetic field, which damages the hero as long as he stands in it. Only the foremost part, the head,
/// moves and is visible. Its front edge is always horizontal; its eyes shift toward the side where the path continues.
/// </summary>
public sealed class MagneticFieldBehaviour : Component
{
    private const float TurnRate = 1.2f; // rate of exponential smoothing, per second
    private const float MaxEyeOffset = 2.5f;

    private Vector2 _curDir = Vector2.UnitX;
    private Vector2 _targetDir;
    private Vector2 _targetPos;

    public SceneObject lineObject = null!;
    public Collider2DTriggerListener triggerListener = null!;

    /// <summary>Units per second.</summary>
    public float Speed { get; set; }

    public int Damage { get; set; }

    public event Action? onMoveEnd;

    public void SetTargetDirection(Vector2 direction) => _targetDir = direction;

    public void SetTargetPosition(Vector2 position) => _targetPos = position;

    public void SetActiveLineObject(bool active) => lineObject.SetActive(active);

    public void SetDirection(Vector2 direction)
    {
        _curDir = direction;
        lineObject.LocalPosition = new Vector2(Util.AngleToVector(Util.SignedAngle(direction)).X * MaxEyeOffset, 0);
    }

    /// <summary>Stops the field's movement, but not its damage.</summary>
    public void Pause() => Enabled = false;

    public void Resume() => Enabled = true;

    protected override void OnCreate()
    {
        triggerListener.onTriggerEnter += OnHeroEnter;
        triggerListener.onTriggerExit += OnHeroExit;
    }

    protected override void OnUpdate()
    {
        UpdateRotation();
        UpdateMovement();
    }

    private void UpdateRotation()
    {
        if (_targetDir != Vector2.Zero && MathF.Abs(Util.SignedAngle(_targetDir) - Util.SignedAngle(_curDir)) >= 1)
            SetDirection(_curDir + (_targetDir - _curDir) * (1 - MathF.Exp(-TurnRate * Time.Delta)));
    }

    private void UpdateMovement()
    {
        var (offset, step) = (_targetPos - Object.Position, Speed * Time.Delta);
        if (offset.Length() >= step && offset != Vector2.Zero)
        {
            Object.Position += Vector2.Normalize(offset) * step;
            return;
        }
        Object.Position = _targetPos;
        onMoveEnd?.Invoke();
    }

    private void OnHeroEnter(Collider other)
    {
        if (other.Object.Tag != "damageable" || !other.Object.TryGet<PC>(out var hero))
            return;
        if (hero.Object.Get<Magnetic>() is not { Enabled: true })
            BattleSound.MagneticField.Play();
        AilmentInvoker.AddAilment<Magnetic>(hero, new(0, Damage, float.MaxValue, null));
    }

    private static void OnHeroExit(Collider other)
    {
        if (other.Object.Tag == "damageable" && other.Object.TryGet<Magnetic>(out var ailment))
            ailment.RemoveApplication();
    }
}
