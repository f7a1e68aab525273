using Newtonsoft.Json.Linq;
using Qel.Common.Network;
using Qels.Common.Proto;

namespace Qel.Common;

/// <summary>Shows the shop tables of the server.</summary>
public sealed partial class GrpcClientTest
{
    private readonly List<SampleClientShop> sampleClientShopList = [];
    private readonly List<SampleShopItem> sampleShopItemList = [];

    /// <summary>A row of the server's "shop" table.</summary>
    public sealed class SampleClientShop(JToken row)
    {
        public string ShopId { get; } = GetString(row, "id");
        public string ShopName { get; } = GetString(row, "name");
        public int ShopOrder { get; } = int.Parse(GetString(row, "order"));
        public string ShopIcon { get; } = GetString(row, "thumbnail_asset_id");
        public string ShopType { get; } = GetString(row, "shop_type");
        public string ShopItemId { get; } = GetString(row, "shop_item_id");
        public string ShopLimit { get; } = GetString(row, "limit");
        public string StartTime { get; } = GetString(row, "start_date");
        public string EndTime { get; } = GetString(row, "end_time");
        public string PurchaseType { get; } = GetString(row, "type");
    }

    /// <summary>A row of the server's "shop_item" table: the price and rewards of an item.</summary>
    public sealed class SampleShopItem(JToken row)
    {
        public string ShopId { get; } = GetString(row, "id");
        public string ConsumptionType { get; } = GetString(row, "consumption_type");
        public string ConsumptionAmount { get; } = GetString(row, "consumption_amount");
        public string AndroidProductId { get; } = GetString(row, "android_product_id");
        public string IosProductId { get; } = GetString(row, "ios_product_id");
        public string OneStoreProductId { get; } = GetString(row, "onestore_product_id");
        public string RewardItem { get; } = GetString(row, "item");
        public long PaidDiaAmount { get; } = GetLong(row, "paid_dia_amount");
        public long PaidRubyAmount { get; } = GetLong(row, "paid_ruby_amount");
        public long PaidStoneAmount { get; } = GetLong(row, "paid_stone_amount");
        public long FreeDiaAmount { get; } = GetLong(row, "free_dia_amount");
        public long FreeRubyAmount { get; } = GetLong(row, "free_ruby_amount");
        public long FreeStoneAmount { get; } = GetLong(row, "free_stone_amount");
    }

    public void GetClientShopList() => sampleClientShopList.AddRange(GetRows("shop").Select(static row => new SampleClientShop(row)));

    public void GetShopItemList() => sampleShopItemList.AddRange(GetRows("shop_item").Select(static row => new SampleShopItem(row)));

    public SampleShopItem? GetShopItem(string shopItemId) => sampleShopItemList.Find(item => item.ShopId == shopItemId);

    /// <summary>Opens the shop window and fills its slots with shop entries. Skips entries whose item is unknown.</summary>
    public void OpenShop()
    {
        if (sampleClientShopList.Count == 0)
            return;
        var visibleEntries = sampleClientShopList.Select(entry => (Entry: entry, Item: GetShopItem(entry.ShopItemId))).Where(static it => it.Item is not null).ToList();
        for (var i = 0; i < sampleShopDatas.Length; i++)
        {
            sampleShopDatas[i].Object.SetActive(i < visibleEntries.Count);
            if (i >= visibleEntries.Count)
                continue;
            sampleShopDatas[i].Init();
            sampleShopDatas[i].Set(visibleEntries[i].Entry.ShopItemId, visibleEntries[i].Item!.AndroidProductId);
        }
        tr_shopWindow.SetActive(true);
    }

    public Task TestSetBirthday() => ShowResponse(static async () => (await Api.Shop.RegisterBirthdayAsync(1999, 8)).Response);

    private static IEnumerable<JToken> GetRows(string table) => JObject.Parse(QelHelper.GetMasterDataJson(table))[table] ?? throw new FormatException($"The list {table} has no rows.");

    private static string GetString(JToken row, string key) => row[key] is { Type: not JTokenType.Null } value
        ? value.ToString()
        : throw new FormatException($"A row lacks \"{key}\".");

    private static long GetLong(JToken row, string key) => long.Parse(GetString(row, key));
}

/// <summary>A slot of the sample shop. All slots buy the same test product, whatever they show.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class SampleShopData : Component
{
    public Button button = null!;
    public Text text_shopitemId = null!;

    private string shopItemID = "", productID = "";
    private bool isInit;

    public void Init()
    {
        if (isInit)
            return;
        button.AddClickHandler(static () => Purchase(StoreType.Android).Forget());
        isInit = true;
    }

    public void Set(string shopItemId, string productId)
    {
        (shopItemID, productID) = (shopItemId, productId);
        text_shopitemId.Value = shopItemID;
    }

    public static Task Purchase(StoreType store) =>
        QelHelper.TarnPurchaseAsync(store, GameConfig.GetEnvironmentVariable("EMBERWATCH_HARNESS_ITEM", "ember_hamper"), GameConfig.GetEnvironmentVariable("EMBERWATCH_HARNESS_PRODUCT", "emberwatch.hamper"));
}
