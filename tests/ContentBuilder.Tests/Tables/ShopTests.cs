using System.Text.Json;
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

/// <summary>The products of the game's table, and the store items that only the server knows.</summary>
public class ShopTests
{
    private const int Gold = 100001, Gems = 100002, ResearchPoints = 100041, RaidCoins = 100042;

    public ShopTests() => GameContent.Load();

    [Fact]
    public void Every_product_can_be_bought_and_gives_something()
    {
        using var errors = new ErrorCollector();
        foreach (var product in Table.Product.Values)
        {
            var rowName = $"product {product.key_number}";
            CheckPrice(errors, rowName, product);
            CheckRewards(errors, rowName, product);
        }

        foreach (var package in Table.ItemGroup.Values)
        {
            TableHelpers.CheckRewards(errors, $"item_group {package.key_number}", package.initial_item);
            errors.Require(package is { type: EPackageType.iap_package, func: null }, $"item_group {package.key_number}: only iap_package without func is supported");
        }
    }

    private static void CheckPrice(ErrorCollector errors, string rowName, ProductInfo product)
    {
        if (product.pay_type == EPayType.Currency)
        {
            errors.Require(product.pay_key > 0, $"{rowName}: pay_key is missing");
            errors.Require(product.pay_amount > 0 || product.category == EProductCategory.relic_slot, $"{rowName}: only research slots may be free");
        }
        else
            errors.Require(product.pay_key == 0, $"{rowName}: pay_key is set, but the product isn't paid with a currency");
        if (product.pay_type is EPayType.Free or EPayType.Ad)
            errors.Require(product is { pay_limit: > 0, refresh_type: ERefreshType.Daily }, $"{rowName}: a free product needs a daily limit");
    }

    private static void CheckRewards(ErrorCollector errors, string rowName, ProductInfo product)
    {
        if (product is { category: EProductCategory.Shop_Daily or EProductCategory.Shop_Gem or EProductCategory.Shop_Gold, pay_type: EPayType.Currency })
            errors.Require(product.reward_type == ERewardType.Item, $"{rowName}: this section of the shop can only sell items");
        if (product.category == EProductCategory.Shop_Box)
            errors.Require(product is { reward_type: ERewardType.Gacha, sub_category: >= EProductSubCategory.shop_box_normal and <= EProductSubCategory.shop_box_character },
                $"{rowName}: a loot box needs reward_type Gacha and one of the three sub_category values");
        switch (product.reward_type)
        {
            case ERewardType.Item:
                TableHelpers.CheckRewards(errors, rowName, product.rewards);
                break;
            case ERewardType.Gacha:
                var drops = Table.ItemDrop[product.rewards[0]];
                errors.Require(product.gacha_amount > 0 && drops.Exists(drop => drop.drop_type != "seperate_percent" || drop.percent == 10000), $"{rowName}: the loot box could be empty");
                errors.Require(!TableHelpers.GetItemTypes(product.rewards[0]).Contains(EItemType.Ingame), $"{rowName}: gives items that only exist in battles");
                break;
        }
    }

    /// <summary>
    /// The shop's screens refer to these products by key. Checks their payment type, currency and number of items.
    /// </summary>
    [Theory]
    [InlineData(260201, EPayType.Free, 0, 1), InlineData(260202, EPayType.Ad, 0, 1), InlineData(260203, EPayType.Currency, 100021, 1), InlineData(260204, EPayType.Currency, Gems, 1)]
    [InlineData(260221, EPayType.Ad, 0, 1)]
    [InlineData(260222, EPayType.Currency, 100022, 1), InlineData(260223, EPayType.Currency, Gems, 1)]
    [InlineData(260224, EPayType.Currency, 100022, 10), InlineData(260225, EPayType.Currency, Gems, 10)]
    [InlineData(260241, EPayType.Currency, Gems, 1), InlineData(260242, EPayType.Currency, Gems, 10)]
    [InlineData(263001, EPayType.IAP, 0, 0), InlineData(264001, EPayType.Currency, Gold, 0), InlineData(264002, EPayType.Currency, Gems, 0)]
    [InlineData(264011, EPayType.Ad, 0, 0), InlineData(264012, EPayType.Currency, 100003, 0), InlineData(264021, EPayType.Ad, 0, 0), InlineData(264022, EPayType.Currency, Gems, 0)]
    public void The_products_that_the_shop_screens_refer_to_exist(int key, EPayType pay, int price, int pieces)
    {
        var product = Table.Product[key];
        Assert.Equal((pay, price, pieces), (product.pay_type, product.pay_key, product.gacha_amount));
        if (product.category == EProductCategory.None && pay != EPayType.IAP)
            Assert.True(product is { refresh_type: ERefreshType.Daily, pay_limit: > 0 }, "It needs a daily limit.");
    }

    [Fact]
    public void Every_section_of_the_shop_has_enough_products()
    {
        using var errors = new ErrorCollector();
        List<ProductInfo> GetProducts(EProductCategory category) => [.. Table.Product.Values.Where(product => product.category == category)];

        var daily = GetProducts(EProductCategory.Shop_Daily);
        errors.Require(daily.Count(ware => ware.gacha_rate > 0) >= 5 && daily.Exists(ware => ware.group > 0), "daily shop: needs at least five random products and a fixed one");
        errors.Require(daily.TrueForAll(ware => ware.refresh_type == ERefreshType.Daily && ware.group > 0 != ware.gacha_rate > 0),
            "daily shop: each product must be either fixed or random, and renewed daily");
        errors.Require(GetProducts(EProductCategory.Shop_Gem).Select(ware => ware.sub_category == EProductSubCategory.shop_gem_first).Distinct().Count() == 2, "gem shop: needs first-purchase offers and regular ones");
        errors.Require(GetProducts(EProductCategory.Shop_Gold).Count > 0, "gold shop: no products");

        var raid = GetProducts(EProductCategory.Boss_Shop);
        errors.Require(raid.Count >= Table.Const.boss_raid_shop_item_count
            && raid.TrueForAll(ware => ware is { pay_key: RaidCoins, gacha_rate: > 0, rewards.Length: 1 }),
            "raid shop: too few products, or one that doesn't cost raid coins");
        var researchSlots = GetProducts(EProductCategory.relic_slot);
        errors.Require(researchSlots.Count >= Table.Const.relic_slot_size
            && researchSlots[0].pay_amount == 0
            && researchSlots.TrueForAll(table => table is { pay_type: EPayType.Currency, pay_limit: 1 }),
            "research slots: the first must be free, and each can only be bought once");

        foreach (var (key, goods) in (ReadOnlySpan<(int, int)>)[(264001, ResearchPoints), (264002, ResearchPoints), (264021, 100003), (264022, 100003)])
            errors.Require(Table.Item[Table.Product[key].rewards[0]].item_key_number == goods, $"product {key}: doesn't give currency {goods}");
        foreach (var key in (int[])[260001, 260002, 260003, 260012, 260013])
            errors.Require(Table.Product[key] is { pay_type: EPayType.IAP, reward_type: ERewardType.Package, category: EProductCategory.Shop_Special, banner_text.Length: > 0 } offer
                && Emberwatch.Engine.Assets.HasSprite("shop." + offer.background),
                $"product {key}: must be a package with a banner text and an existing background");
    }

    [Fact]
    public void The_store_and_the_table_have_the_same_products()
    {
        using var errors = new ErrorCollector();
        using var json = JsonDocument.Parse(File.ReadAllText(Path.Combine(GameContent.Folder, "master", "shop_item.json")));
        var storeItems = json.RootElement.GetProperty("shop_item").EnumerateArray().ToList();
        foreach (var item in storeItems)
        {
            var (id, content) = (item.GetProperty("id").ToString(), item.GetProperty("item").ToString());
            var gems = item.GetProperty("paid_dia_amount").GetInt32();
            if (content == "hidden")
                errors.Require(gems == 0, $"shop_item {id}: a hidden item must not contain gems");
            else if (errors.Require(content.StartsWith("package_", StringComparison.Ordinal) && Table.ItemGroup.TryGetValue(int.Parse(content["package_".Length..]), out _),
                $"shop_item {id}: the package doesn't exist"))
                errors.Require(gems == Table.ItemGroup[int.Parse(content["package_".Length..])].initial_item
                    .Select(key => Table.Item[key]).Where(entry => entry.item_key_number == Gems).Sum(entry => entry.item_amount),
                    $"shop_item {id}: the package contains another number of gems");
        }

        var storeProducts = Table.Product.Values.Where(product => product.pay_type == EPayType.IAP).ToList();
        errors.Require(storeProducts.Select(product => product.shop_item_id).ToHashSet().SetEquals(storeItems.Select(item => item.GetProperty("id").ToString())), "the product table and the store have different products");
        errors.Require(storeProducts.TrueForAll(product => product.pay_limit > 0), "store products need a purchase limit");
        errors.Require(storeItems.Select(item => item.GetProperty("android_product_id").ToString()).Distinct().Count() == storeItems.Count, "shop_item: duplicate android_product_id");
    }
}
