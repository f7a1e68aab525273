namespace HVT;

public enum ECurrencySubType
{
    None = 0,
    Basic = 1,
    Scroll = 2,
    BoxKey = 3,
    skillBox = 4,
    character = 5,
    relic = 6,
    xp = 7,
}

public enum ECurrencyChargeType
{
    None = 0,
    Daily = 1,
}

/// <summary>A stackable item: a currency, box key, hero piece or relic. Also account XP.</summary>
public sealed class CurrencyInfo : TableInfo<int>, IComparable<CurrencyInfo>
{
    public int key_number;
    public EItemType item_type;
    public ECurrencySubType sub_type;
    public int rank;
    public string item_name = "";
    public string desc = "";
    public string resource_icon = "";
    public bool visible_inv; // shown in the inventory
    public int order;
    public bool consumable;
    public int gacha_key; // drop group with the item's contents; required for relics
    public int relic_open_time; // research time in seconds
    public int init_amount; // starting amount of new players
    public ECurrencyChargeType charge_type;
    public int charge_amount; // amount added each day, up to charge_max
    public int charge_max;

    public override int Key => key_number;

    public string Name_Localized => LocalizationManager.GetLocalizedString(item_name);
    public string Desc_Localized => LocalizationManager.GetLocalizedString(desc);

    public int CompareTo(CurrencyInfo? other) => other is null ? 1 : order.CompareTo(other.order);

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("item_name", item_name);
        CheckLocalizedStringExist("desc", desc);
        CheckSpriteExist("resource_icon", resource_icon);
        if (item_type == EItemType.Relic)
            CheckNumberPositive("gacha_key", gacha_key);
        CheckOptionalKey(Table.ItemDrop, "gacha_key", gacha_key);
    }
}
