using System.Numerics;

namespace HVT;

/// <summary>Any item that can lie on the battlefield.</summary>
public interface IIngameItem
{
    void Setup(ItemIngameInfo info, int amount);
}

/// <summary>
/// An item that lies on the ground until the hero comes near. Then it recoils, flies to the hero and takes effect.
/// </summary>
public abstract class IngamePickUpObject : Component, IIngameItem
{
    private const string PickUpEffect = "Effect/Etc/Fx_Pickup";
    private const float RecoilTime = 0.4f;
    private const float RecoilDistance = 2;
    private const float FlightTargetHeight = 0.45f; // collected items fly to this height above the hero's feet, in units

    /// <summary>All active pickups, unordered.</summary>
    internal static readonly List<IngamePickUpObject> _allPickups = [];

    private enum Phase { OnGround, Recoil, Flight }

    private int _pickupIndex = -1;
    private Phase _phase;
    private float _timer;
    private float _flightTime;
    private Vector2 _startPosition;
    private Vector2 _endPosition;
    private PC? _hero;

    /// <summary>Visible while the item flies to the hero.</summary>
    public Trail? trail;
    public DroppedItemVisual? visual;

    protected ItemIngameInfo _info = null!;
    protected int _amount;

    /// <summary>Whether the item is still waiting to be collected. False as soon as it moves to the hero.</summary>
    public bool enablePickUp { get; private set; }

    /// <summary>Whether the item is on its way to the hero, including the recoil before the flight.</summary>
    protected bool IsFlying => _phase != Phase.OnGround;

    public Collider? coll { get; private set; }

    /// <summary>Whether the final boss has dropped the item. Such items are collected automatically when the run ends.</summary>
    public bool fromFinalBoss { get; set; }

    public virtual void Setup(ItemIngameInfo info, int amount)
    {
        _info = info;
        _amount = amount;
    }

    public virtual bool CanMagnet() => true;

    public abstract void PickUp();

    protected override void OnCreate() => coll = Object.Get<Collider>();

    protected override void OnEnable()
    {
        _pickupIndex = _allPickups.Count;
        _allPickups.Add(this);
        _phase = Phase.OnGround;
        enablePickUp = true;
        if (coll is not null)
            coll.Enabled = true;
        fromFinalBoss = false;
        if (trail is not null)
            trail.Enabled = false;
    }

    protected override void OnDisable()
    {
        if (_pickupIndex < 0)
            return;
        var last = _allPickups[^1];
        _allPickups[_pickupIndex] = last;
        last._pickupIndex = _pickupIndex;
        _allPickups.RemoveAt(_allPickups.Count - 1);
        _pickupIndex = -1;
    }

    /// <summary>Starts the item's flight to the hero. Further calls do nothing.</summary>
    public void OnHit()
    {
        if (!enablePickUp)
            return;
        enablePickUp = false;
        if (coll is not null)
            coll.Enabled = false;
        _hero = Game.Current.CurPlayer;
        Effects.Play(PickUpEffect, Object.Position);

        var away = Object.Position - _hero.Position;
        _startPosition = Object.Position;
        _endPosition = _startPosition + Util.NormalizeOrZero(away) * RecoilDistance;
        _timer = 0;
        _phase = Phase.Recoil;
    }

    /// <summary>Collects the item immediately, without the flight.</summary>
    public void ForcePickUp()
    {
        enablePickUp = false;
        _phase = Phase.OnGround;
        PickUp();
        ResourceManager.Destroy(Object);
    }

    protected override void OnUpdate()
    {
        if (_phase == Phase.OnGround || Time.Delta <= 0)
            return;
        _timer += Time.Delta;
        if (_phase == Phase.Recoil)
        {
            var remainingFraction = 1 - Math.Min(1, _timer / RecoilTime);
            Object.Position = Vector2.Lerp(_endPosition, _startPosition, remainingFraction * remainingFraction * remainingFraction * remainingFraction * remainingFraction);
            if (_timer < RecoilTime)
                return;
            _startPosition = _endPosition;
            _flightTime = GetFlightTime(Vector2.Distance(_startPosition, _hero!.Position));
            _timer = 0;
            _phase = Phase.Flight;
            if (trail is not null)
                trail.Enabled = true;
            return;
        }
        var progress = Math.Min(1, _timer / _flightTime);
        Object.Position = Vector2.Lerp(_startPosition, _hero!.Object.RenderPosition, progress * progress);
        if (visual is not null)
            visual.Elevation = FlightTargetHeight * progress;
        if (trail is not null)
            trail.Object.LocalPosition = new Vector2(0, 0.2f + FlightTargetHeight * progress);
        if (progress < 1)
            return;
        _phase = Phase.OnGround;
        PickUp();
        ResourceManager.Destroy(Object);
    }

    public static float GetFlightTime(float distance) => distance switch
    {
        < 10 => 0.05f + 0.08f * distance,
        < 50 => 0.85f + 0.01f * distance,
        _ => 1.35f + 0.001f * distance,
    };
}
