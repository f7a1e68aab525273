namespace HVT;

/// <summary>One entry of a drop group.</summary>
public sealed class ItemDropInfo : TableInfo<int>
{
    public int item_drop_group;
    public int key_number;
    public int reward;
    public string drop_type = ""; // "seperate_percent" = rolled on its own; "weight" = one of these rows is selected
    public int percent; // depends on drop_type: chance in 1/10000, or weight for the random selection

    public override int Key => item_drop_group;

    public override void CheckDataValidate()
    {
        CheckKeyExist(Table.Item.ContainsKey(reward), "reward", reward);
    }
}
