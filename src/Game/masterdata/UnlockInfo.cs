namespace HVT;

/// <summary>The contents of the lobby that open one by one.</summary>
public enum EUnlockContent
{
    none = 0,
    shop = 1,
    equipment = 2,
    challenge = 3,
    daily_mission = 4,
    daily_attend = 5,
    stage_reward = 6,
    patrol = 7,
    daily_event = 8,
    bag = 9,
    camp = 10,
    camp_growth = 11,
    camp_research = 12,
    camp_expedition = 13,
    daily_attendWelcome = 14,
}

public enum EUnlockCondition
{
    level = 0,
}

/// <summary>What opens a content of the lobby.</summary>
public sealed class UnlockInfo : TableInfo<int>
{
    public int key_number;
    public EUnlockContent content;
    public string desc = ""; // toast when the locked content is touched
    public EUnlockCondition condition_type;
    public int condition_value; // account level from which it is open

    public override int Key => key_number;
}
