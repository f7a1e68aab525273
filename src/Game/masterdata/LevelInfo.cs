namespace HVT;

/// <summary>
/// XP and costs of the levels in battle, of the account, of equipment and of heroes. These are independent: each has its own
/// level column.
/// </summary>
public sealed class LevelInfo : TableInfo<int>
{
    public int key_number;
    public int ingame_level;
    public int ingame_xp; // XP from this level to the next, like all XP values and costs below
    public int outgame_level;
    public int outgame_xp;
    public int outgame_reward_gold; // granted on reaching this account level
    public int outgame_reward_energy;
    public int equip_level;
    public int equip_scroll;
    public int equip_gold;
    public int character_level;
    public int character_gold;
    public int character_point;
    public int patrol_gold; // per hour of patrol at this account level
    public int patrol_scroll;
    public int patrol_xp;

    public override int Key => key_number;
}
