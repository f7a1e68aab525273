namespace HVT.AutoMove;

/// <summary>What the autopilot does. The console changes it.</summary>
public sealed class AiSettings
{
    public static AiSettings Current { get; set; } = new();

    /// <summary>Heroes of new battles walk by themselves.</summary>
    public bool AutoControl { get; set; }

    /// <summary>Cards and chests are answered too.</summary>
    public bool AutoPlayStage { get; set; } = true;

    /// <summary>A fallen hero gets up by the advert.</summary>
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
