namespace HVT;

/// <summary>Statistics of a battle. Worker processes send them as JSON.</summary>
internal sealed class BattleRecord
{
    public const int SnapshotInterval = 10; // seconds between two snapshots

    public int Stage, Seed;
    public bool Win;
    public bool IsTimedOut; // canceled after the time limit
    public float Time;
    public int Level;
    public int KillCount;
    public int MaxMonsterCount; // max. number of monsters at the same time
    public long Gold, ResearchPoints;
    public float FirstLevelUpTime;
    public List<Snapshot> Snapshots = [];

    /// <summary>Fights against guardians and bosses.</summary>
    public List<BossFight> BossFights = [];

    /// <summary>Damage by skill name.</summary>
    public Dictionary<string, double> DamageDealt = [];

    /// <summary>Damage to the hero by monster name.</summary>
    public Dictionary<string, double> DamageTaken = [];
    public string LastAttacker = "";

    /// <summary>Number of hits that took at least 20 % of the hero's health, by monster name.</summary>
    public Dictionary<string, int> HeavyHitCounts = [];

    /// <summary>Longest time between two level-ups in seconds.</summary>
    public float LongestLevelUpInterval;

    /// <summary>Longest time without a kill, not counting boss fights, and when it started. In seconds.</summary>
    public float LongestLull, LullStartTime;
    public List<string> Errors = [];

    public readonly record struct Snapshot(int Level, int MonsterCount, int KillCount, float Health);

    public sealed class BossFight
    {
        public string Name = "";
        public float StartTime, KillTime; // seconds since the start of the battle; KillTime is 0 if the boss wasn't killed
        public float DamageTaken; // damage to the hero, as a fraction of his maximum health
    }
}
