namespace HVT;

/// <summary>A gate at the entrance or exit of a boss room.</summary>
public sealed class BossRoomWall : Component
{
    public const string CageTemplate = "Monsters/Model/trap_cage_model";

    public EBossWallType _wallType;

    /// <summary>Width in cells.</summary>
    public int Width = 1;

    private readonly List<Animator> _cages = [];
    private Collider? _coll;

    public EArea Area { get; private set; } = (EArea)(-1);

    public EBossWallType WallType => _wallType;

    protected override void OnCreate() => _coll = Object.Get<Collider>();

    public void Init(EArea area) => Area = area;

    /// <summary>Adds the gate's model: a row of cages, one per cell.</summary>
    public void AddGateModel(float cellWidth)
    {
        for (var i = 0; i < Width; i++)
        {
            var cage = ResourceManager.Instantiate(CageTemplate, Object);
            cage.LocalPosition = new((i - (Width - 1) / 2f) * cellWidth, -0.4f);
            cage.CollectInChildren(_cages, includeInactive: true);
        }
    }

    public void Appear() => SetClosed(true, "trap_cage_start");

    public void Collapse() => SetClosed(false, "trap_cage_end");

    private void SetClosed(bool closed, string state)
    {
        if (_coll is not null)
            _coll.Enabled = closed;
        foreach (var cage in _cages)
            cage.Play(state);
    }
}
