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

/// <summary>A counted good: a currency, box key, hero pieces, a relic, account experience.</summary>
public sealed class CurrencyInfo : TableInfo<int>, IComparable<CurrencyInfo>
{
    public int key_number;
    public EItemType item_type;
    public ECurrencySubType sub_type;
    public int rank;
    public string item_name = "";
    public string desc = "";
    public string resource_icon = "";
    public bool visible_inv; // listed in the bag
    public int order;
    public bool consumable;
    public int gacha_key; // drop group; relics must have one
    public int relic_open_time; // seconds of research
    public int init_amount; // held by a new player
    public ECurrencyChargeType charge_type;
    public int charge_amount; // added each day, up to charge_max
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
