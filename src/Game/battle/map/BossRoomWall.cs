namespace HVT;

/// <summary>A gate of a boss room. It falls shut behind the hero and opens when the boss is gone.</summary>
public sealed class BossRoomWall : Component
{
    public const string CageTemplate = "Monsters/Model/trap_cage_model";

    public EBossWallType _wallType;

    /// <summary>Cells it covers from left to right.</summary>
    public int Width = 1;

    private Collider? _coll;

    public EArea Area { get; private set; } = (EArea)(-1);

    public EBossWallType WallType => _wallType;

    protected override void OnCreate() => _coll = Object.Get<Collider>();

    public void Init(EArea area) => Area = area;

    public void Appear() => Set(true, "trap_cage_start");

    public void Collapse() => Set(false, "trap_cage_end");

    private void Set(bool closed, string state)
    {
        if (_coll is not null)
            _coll.Enabled = closed;
        Object.GetInChildren<Animator>()?.Play(state);
    }
}
