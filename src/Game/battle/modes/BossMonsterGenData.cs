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

    /// <summary>Whether this is a guardian, which blocks the entrance of a boss room. Bosses wait inside.</summary>
    public bool IsGuardian;
    public EBossType bossType;
    public int key;
    public int level;

    /// <summary>Whether the guardian or boss has spawned already.</summary>
    public bool gen;

    /// <summary>Where the guardian or boss spawns. Calculated when first needed; null until then.</summary>
    public Vector2? SpawnPosition;
}
