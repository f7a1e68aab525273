namespace HVT;

/// <summary>Statistics of a battle. Worker processes send them as JSON.</summary>
internal sealed class BattleRecord
{
    public const int Every = 10; // seconds between two snapshots

    public int Stage, Seed;
    public bool Win;
    public bool Endless; // canceled after the time limit
    public float Time;
    public int Level;
    public int Kills;
    public int Peak; // max. number of monsters at the same time
    public long Gold, Insight;
    public float FirstCard;
    public List<Moment> Moments = [];

    /// <summary>Fights against guardians and bosses.</summary>
    public List<Meeting> Meetings = [];

    /// <summary>Damage by skill name.</summary>
    public Dictionary<string, double> Dealt = [];

    /// <summary>Damage to the hero by monster name.</summary>
    public Dictionary<string, double> Taken = [];
    public string LastBlow = "";

    /// <summary>Number of hits that took at least 20 % of the hero's health, by monster name.</summary>
    public Dictionary<string, int> HeavyBlows = [];

    /// <summary>Longest time between two level-ups in seconds.</summary>
    public float LongestWait;

    /// <summary>Longest time without a kill or a boss, and when it started. In seconds.</summary>
    public float Dull, DullFrom;
    public List<string> Errors = [];

    public readonly record struct Moment(int Level, int Alive, int Kills, float Health);

    public sealed class Meeting
    {
        public string Name = "";
        public float Met, Fell; // seconds since the start of the battle; the second is 0 if the boss wasn't killed
        public float Took; // damage to the hero, as a fraction of his maximum health
    }
}
