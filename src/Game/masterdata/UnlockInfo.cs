namespace HVT;

/// <summary>Lobby features that unlock one by one.</summary>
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

/// <summary>The condition that unlocks a lobby feature.</summary>
public sealed class UnlockInfo : TableInfo<int>
{
    public int key_number;
    public EUnlockContent content;
    public string desc = ""; // toast shown when the player taps the locked feature
    public EUnlockCondition condition_type;
    public int condition_value; // required account level

    public override int Key => key_number;
}
