namespace HVT;

/// <summary>The reward for a range of ranks in a league. The rows of one season share their key.</summary>
public sealed class BossRankRewardInfo : TableInfo<int>
{
    public int key_number;
    public string grade_id = "";
    public string group = "";
    public int rank_from; // despite its name, the last rank of the range; 0 = all remaining ranks
    public int free_dia_amount; // gems
    public string item = "";

    public override int Key => key_number;

    public List<ItemData> CalcRewards()
    {
        var rewards = new List<ItemData>();
        if (free_dia_amount >= 1)
            rewards.Add(new ItemData(CurrencyKey.Gem, free_dia_amount));
        if (StringItemConverter.TryConvert(item, out var items))
            rewards.AddRange(items);
        return rewards;
    }
}
