using System.Numerics;

namespace HVT;

/// <summary>Spawn data of a guardian or boss.</summary>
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

    /// <summary>Blocks the entrance of a boss room, instead of waiting inside like a boss.</summary>
    public bool IsGuardian;
    public EBossType bossType;
    public int key;
    public int level;

    /// <summary>Whether the guardian or boss has spawned already.</summary>
    public bool gen;

    /// <summary>Calculated on first use.</summary>
    public Vector2? SpawnPosition;
}
