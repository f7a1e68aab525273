/*
 * Describes a battle pick-up by its kind, magnet behaviour and sound, and groups the three skill
 * box kinds under one test; validation checks only the sound key.
 */
namespace HVT;

public enum EIngameItemType
{
    xp = 0,
    gold = 1,
    box = 2,
    hp = 3,
    magnet = 4,
    bomb = 5,
    scroll = 6,
    equip1 = 7,
    equip2 = 8,
    equip3 = 9,
    equip4 = 10,
    equip5 = 11,
    skillbox1 = 12,
    skillbox2 = 13,
    skillbox3 = 14,
    research_point = 15,
    gem = 16,
    relic1 = 17,
    relic2 = 18,
    relic3 = 19,
}

/// <summary>An item that the hero can pick up in battle.</summary>
public sealed class ItemIngameInfo : TableInfo<int>
{
    public int key_number;
    public EIngameItemType item_type;
    public bool magnet; // attracted by the magnet pick-up
    public int sound_key;

    public override int Key => key_number;

    /// <summary>
    /// Lists the kinds one by one, so a further skill box kind counts only once it is added here.
    /// </summary>
    public bool IsSkillBox => item_type is EIngameItemType.skillbox1 or EIngameItemType.skillbox2 or EIngameItemType.skillbox3;

    public override void CheckDataValidate()
    {
        CheckOptionalKey(Table.Sound, "sound_key", sound_key);
    }
}
