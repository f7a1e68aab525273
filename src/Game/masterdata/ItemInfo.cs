namespace HVT;

/// <summary>
/// A reward: an amount of one currency, equipment item or pick-up. Reward lists in other tables contain keys of these rows.
/// </summary>
public sealed class ItemInfo : TableInfo<int>
{
    public int key_number;
    public string ingame_resource = ""; // template of the pick-up in battle
    public string item_name = "";
    public EItemType item_type;
    public int item_key_number; // key in the currency, equipment or pick-up table, depending on item_type
    public int item_amount;

    public override int Key => key_number;

    public static List<ItemData> GetRewards(int[] itemKeys)
    {
        var rewards = new List<ItemData>(itemKeys.Length);
        foreach (var key in itemKeys)
            rewards.Add(new ItemData(Table.Item[key]));
        return rewards;
    }

    public override void CheckDataValidate()
    {
        switch (item_type)
        {
            case EItemType.Ingame:
                CheckKeyExist(Table.Item_Ingame.ContainsKey(item_key_number), "item_key_number", item_key_number);
                break;
            case EItemType.Equip:
                CheckKeyExist(Table.Equip.ContainsKey(item_key_number), "item_key_number", item_key_number);
                break;
            case EItemType.Currency:
                CheckKeyExist(Table.Currency.ContainsKey(item_key_number), "item_key_number", item_key_number);
                break;
        }
    }
}
