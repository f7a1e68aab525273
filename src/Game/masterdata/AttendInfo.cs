namespace HVT;

/// <summary>The calendar that repeats, and the one for new players.</summary>
public enum EAttendType
{
    loop = 0,
    welcome = 1,
}

/// <summary>A day of an attendance calendar.</summary>
public sealed class AttendInfo : TableInfo<int>
{
    public int key_number;
    public EAttendType type;
    public int day;
    public int[] rewards = []; // keys of items

    public override int Key => key_number;

    public List<ItemData> GetRewards() => ItemInfo.GetRewards(rewards);
}
