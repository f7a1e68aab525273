namespace HVT.AutoMove;

/// <summary>Settings of the autopilot. The developer console can change them.</summary>
public sealed class AiSettings
{
    public static AiSettings Current { get; set; } = new();

    /// <summary>Whether the autopilot controls the hero in new battles.</summary>
    public bool AutoControl { get; set; }

    /// <summary>Whether the autopilot also chooses skills and opens chests.</summary>
    public bool AutoPlayStage { get; set; } = true;

    /// <summary>Whether the autopilot revives a dead hero by watching an ad.</summary>
    public bool Revive { get; set; } = true;

    public ESkillSelectAlgorithm SelectSkill { get; set; } = ESkillSelectAlgorithm.First;

    public EMoveAlgorithm Move { get; set; } = EMoveAlgorithm.Level0;

    public EBossMoveAlgorithm BossMove { get; set; } = EBossMoveAlgorithm.Level1;
}

public enum EMoveAlgorithm
{
    Level0 = 0,
    Level1 = 1,
    Level2 = 2,
    Level3 = 3,
    Cumtom1 = 4,
}

public enum EBossMoveAlgorithm
{
    Level1 = 0,
    Level2 = 1,
    Custom1 = 2,
}

public enum ESkillSelectAlgorithm
{
    First = 0,
    ActiveSkill = 1,
}
