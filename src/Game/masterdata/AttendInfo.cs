namespace HVT;

/// <summary>Calendars of daily login rewards: one that repeats, and one for new players only.</summary>
public enum EAttendType
{
    loop = 0,
    welcome = 1,
}

/// <summary>One day of a login-reward calendar.</summary>
public sealed class AttendInfo : TableInfo<int>
{
    public int key_number;
    public EAttendType type;
    public int day;
    public int[] rewards = []; // item keys

    public override int Key => key_number;

    public List<ItemData> GetRewards() => ItemInfo.GetRewards(rewards);
}
