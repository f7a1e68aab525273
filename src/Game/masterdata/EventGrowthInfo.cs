namespace HVT;

/// <summary>A level of the growth pass, found by that level.</summary>
public sealed class EventGrowthInfo : TableInfo<int>
{
    public int key_number;
    public int level; // account level that opens the step
    public int normal_reward_key; // keys of items
    public int premium_reward_key1;
    public int premium_reward_key2;

    public override int Key => level;
}
