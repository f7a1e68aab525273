namespace HVT;

public enum EProductCategory
{
    None = 0,
    Shop_Special = 1,
    Shop_Box = 2,
    Shop_Daily = 3,
    Shop_Gem = 4,
    Shop_Gold = 5,
    Boss_Shop = 6,
    relic_slot = 7,
}

public enum EProductSubCategory
{
    None = 0,
    shop_box_normal = 1,
    shop_box_epic = 2,
    shop_box_character = 3,
    shop_gem_first = 4,
}

public enum EBannerType
{
    None = 0,
    New = 1,
    Best = 2,
    Hot = 3,
}

public enum ERefreshType
{
    None = 0,
    Daily = 1,
}

public enum EPayType
{
    Free = 0,
    IAP = 1,
    Currency = 2,
    Ad = 3,
}

public enum ERewardType
{
    None = 0,
    Package = 1,
    Gacha = 2,
    Item = 3,
}

public sealed class ProductInfo : TableInfo<int>
{
    public int key_number;
    public EProductCategory category;
    public EProductSubCategory sub_category;
    public int group; // above 0 = products with the same group share one slot in the shop
    public int banner;
    public string banner_text = ""; // displayed as is, not a localization key
    public string background = ""; // sprite name within the atlas "shop"
    public string resource = "";
    public string name = "";
    public int pay_limit; // max. number of purchases; 0 = no limit
    public ERefreshType? refresh_type;
    public EPayType pay_type;
    public string shop_item_id = ""; // key of the in-app purchase in the master file shop_item
    public int pay_key;
    public int pay_amount;
    public ERewardType reward_type;
    public int gacha_amount; // number of rolls on the drop group
    public int[] rewards = []; // depends on reward_type: item keys, one drop group (Gacha) or one item group (Package)
    public int order;
    public int gacha_rate; // weight for the random selection of daily offers

    public override int Key => key_number;

    public string Name_Localized => LocalizationManager.GetLocalizedString(name);
    public EBannerType BannerType => (EBannerType)banner;

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("name", name);
        var first = rewards.Length > 0 ? rewards[0] : 0;
        if (reward_type == ERewardType.Item)
        {
            foreach (var item in rewards)
                CheckKeyExist(Table.Item.ContainsKey(item), "rewards", item);
        }
        else if (reward_type == ERewardType.Gacha)
            CheckKeyExist(Table.ItemDrop.ContainsKey(first), "gachaKey", first);
        if (category == EProductCategory.Shop_Box)
        {
            Assert(reward_type == ERewardType.Gacha, GetLogText("reward_type", reward_type, "보급품 상자는 Gacha타입이어야 합니다."));
            CheckNumberPositive("gachaKey", first);
        }
    }
}
