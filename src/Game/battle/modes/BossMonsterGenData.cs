using System.Numerics;

namespace HVT;

/// <summary>One guardian or boss that waits on the hero's way.</summary>
public sealed class BossMonsterGenData
{
    public BossMonsterGenData() { }

    public BossMonsterGenData(int key, int level, EBossType bossType, bool isGuardian)
    {
        this.key = key;
        this.level = level;
        this.bossType = bossType;
        IsGuardian = isGuardian;
    }

    /// <summary>Stands before a boss room, not in it.</summary>
    public bool IsGuardian;
    public EBossType bossType;
    public int key;
    public int level;

    /// <summary>Has come already; nobody comes twice.</summary>
    public bool gen;

    /// <summary>Found out when first needed.</summary>
    public Vector2? SpawnPosition;
}
