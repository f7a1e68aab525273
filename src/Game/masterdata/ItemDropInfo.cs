namespace HVT;

/// <summary>One entry of a drop group.</summary>
public sealed class ItemDropInfo : TableInfo<int>
{
    public int item_drop_group;
    public int key_number;
    public int reward;
    public string drop_type = ""; // "seperate_percent" = rolled independently; of the other rows, one is selected by weight
    public int percent; // chance in 1/10000 if rolled independently, otherwise the weight

    public override int Key => item_drop_group;

    public override void CheckDataValidate()
    {
        CheckKeyExist(Table.Item.ContainsKey(reward), "reward", reward);
    }
}
