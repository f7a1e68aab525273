using Newtonsoft.Json.Linq;
using Qels.Common.Proto.Transaction;

namespace HVT;

/// <summary>An item in the catalog of in-app purchases.</summary>
public sealed class MasterShopItem
{
    public required string ShopId { get; init; }
    public required string ConsumptionType { get; init; }
    public required string ConsumptionAmount { get; init; }
    public required string AndroidProductId { get; init; }
    public required string IosProductId { get; init; }
    public required string OneStoreProductId { get; init; }

    /// <summary>The rewards, as a string that <see cref="StringItemConverter"/> can parse.</summary>
    public required string RewardItem { get; init; }
    public long PaidDiaAmount { get; init; }
    public long PaidRubyAmount { get; init; }
    public long PaidStoneAmount { get; init; }
    public long FreeDiaAmount { get; init; }
    public long FreeRubyAmount { get; init; }
    public long FreeStoneAmount { get; init; }

    /// <summary>The store's data of the product, including its price. Null if the store doesn't offer it.</summary>
    public StoreProduct? Product { get; set; }
}

/// <summary>
/// The catalog of in-app purchases. The items come from the game server's master file, the prices from the store.
/// </summary>
public static class QelShop
{
    private const string FileName = "shop_item";

    public static readonly List<MasterShopItem> masterShopItemList = [];

    public static MasterShopItem? Find(string shopId) => masterShopItemList.Find(item => item.ShopId == shopId);

    /// <summary>Loads the catalog of in-app purchases. The prices are missing if the store doesn't respond.</summary>
    public static async Task LoadQelShopItemList()
    {
        masterShopItemList.Clear();
        if (JObject.Parse(QelHelper.GetMasterDataJson(FileName))[FileName] is not JArray rows)
            throw new FormatException($"The master file {FileName} has no list \"{FileName}\".");
        for (var i = 0; i < rows.Count; i++)
            masterShopItemList.Add(ParseItem(rows[i], i + 1));
        var products = await QelHelper.GetProductsAsync([.. masterShopItemList.Select(static item => item.AndroidProductId)]) ?? [];
        foreach (var item in masterShopItemList)
            item.Product = Array.Find(products, product => product.Id == item.AndroidProductId);
    }

    public static bool ValidateShopReward(MasterShopItem item) =>
        string.IsNullOrEmpty(item.RewardItem) || item.RewardItem == UserGift.HiddenItem || StringItemConverter.TryConvert(item.RewardItem, out _);

    private static MasterShopItem ParseItem(JToken row, int rowNumber)
    {
        return new MasterShopItem
        {
            ShopId = Text("id"),
            ConsumptionType = Text("consumption_type"),
            ConsumptionAmount = Text("consumption_amount"),
            AndroidProductId = Text("android_product_id"),
            IosProductId = Text("ios_product_id"),
            OneStoreProductId = Text("onestore_product_id"),
            RewardItem = Text("item"),
            PaidDiaAmount = Number("paid_dia_amount"),
            PaidRubyAmount = Number("paid_ruby_amount"),
            PaidStoneAmount = Number("paid_stone_amount"),
            FreeDiaAmount = Number("free_dia_amount"),
            FreeRubyAmount = Number("free_ruby_amount"),
            FreeStoneAmount = Number("free_stone_amount"),
        };

        string Text(string field) => (row[field] as JValue)?.ToString() ?? throw CreateError(field, "is missing");

        long Number(string field) => long.TryParse(Text(field), out var number) ? number : throw CreateError(field, "is not a whole number");

        FormatException CreateError(string field, string problem) => new($"The master file {FileName}, row {rowNumber}: {field} {problem}.");
    }
}
