namespace HVT;

/// <summary>One entry of a drop group.</summary>
public sealed class ItemDropInfo : TableInfo<int>
{
    public int item_drop_group;
    public int key_number;
    public int reward;
    public string drop_type = ""; // "seperate_percent": drops on its own; else takes part in one draw
    public int percent; // chance in ten-thousandths, or the weight in the draw

    public override int Key => item_drop_group;

    public override void CheckDataValidate()
    {
        CheckKeyExist(Table.Item.ContainsKey(reward), "reward", reward);
    }
}
