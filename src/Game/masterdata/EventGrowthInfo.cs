namespace HVT;

/// <summary>A level of the growth pass. The key is the account level.</summary>
public sealed class EventGrowthInfo : TableInfo<int>
{
    public int key_number;
    public int level; // account level required for the rewards
    public int normal_reward_key; // item key of the free reward; the next two are item keys too
    public int premium_reward_key1;
    public int premium_reward_key2;

    public override int Key => level;
}
