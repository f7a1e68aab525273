namespace HVT;

/// <summary>What happened in one battle, as it is told to another process.</summary>
internal sealed class BattleRecord
{
    public const int Every = 10; // seconds between two moments

    public int Stage, Seed;
    public bool Win;
    public bool Endless; // was given up
    public float Time;
    public int Level;
    public int Kills;
    public int Peak; // most creatures alive at once
    public long Gold, Insight;
    public float FirstCard;
    public List<Moment> Moments = [];

    /// <summary>"MidBoss1 guardian" and so on: when it was met, and when it fell (0: never).</summary>
    public List<Meeting> Meetings = [];

    /// <summary>By name of the skill.</summary>
    public Dictionary<string, double> Dealt = [];

    /// <summary>By name of the creature.</summary>
    public Dictionary<string, double> Taken = [];
    public string LastBlow = "";

    /// <summary>Hits that took a fifth of all health or more.</summary>
    public Dictionary<string, int> HeavyBlows = [];

    /// <summary>Longest time between two cards.</summary>
    public float LongestWait;

    /// <summary>Longest time without a kill or a boss, and when it began.</summary>
    public float Dull, DullFrom;
    public List<string> Errors = [];

    public readonly record struct Moment(int Level, int Alive, int Kills, float Health);

    public sealed class Meeting
    {
        public string Name = "";
        public float Met, Fell;
        public float Took; // of the hero's full health
    }
}
