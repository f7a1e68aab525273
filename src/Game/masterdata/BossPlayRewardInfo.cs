namespace HVT;

/// <summary>A reward for playing a number of boss raids. The rows of one season share their key.</summary>
public sealed class BossPlayRewardInfo : TableInfo<int>
{
    public int key_number;
    public int play_time; // despite its name, the number of raids to play
    public int[] reward_key = []; // item keys

    public override int Key => key_number;

    public List<ItemData> GetRewards() => ItemInfo.GetRewards(reward_key);
}
