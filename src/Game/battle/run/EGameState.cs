namespace HVT;

public enum EGameState
{
    Normal = 0,
    Boss = 1,
    End = 2,
}

/// <summary>Modifiers that apply to the whole run, e.g. from stage buffs.</summary>
public enum EGlobalStat
{
    MonsterHpIncrement = 0,
    MonsterDamageIncrement = 1,
    MonsterSpeedIncrement = 2,
    Magnetic = 3,
    TrapDamageIncrement = 4,
    PlayerXpDown = 5,
    PlayerSightDown = 6,
    PlayerSkillBuffUp = 7,
    WeaponSkillRateIncrement = 8,
}
