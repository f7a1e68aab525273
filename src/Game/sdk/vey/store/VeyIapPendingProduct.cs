namespace Vey.Engine.Iap;

/// <summary>Records of purchases that were started but not completed. They are kept across restarts.</summary>
public static class VeyIapPendingProduct
{
    private const string IapPendingProducts = "vey_iap_pending_products";

    private static Dictionary<string, ProductInfo>? _pendingProducts;

    public sealed class ProductInfo
    {
        public string ProductId { get; set; } = "";
        public StoreProductType ProductType { get; set; }
        public string? Payload { get; set; }
    }

    public static Dictionary<string, ProductInfo> PendingProducts
    {
        get => _pendingProducts ??= VeyDataCacheManager.GetString(IapPendingProducts) is { Length: > 0 } json ? json.FromJson<Dictionary<string, ProductInfo>>() : [];
        set
        {
            _pendingProducts = value;
            VeyDataCacheManager.PutString(IapPendingProducts, value.ToJson());
            // The record must be on disk before the player pays.
            Preferences.Flush();
        }
    }

    public static Dictionary<string, ProductInfo> GetAll() => PendingProducts;

    public static ProductInfo? Get(string moduleName, string productId) => PendingProducts.GetValueOrDefault(MakeProductId(moduleName, productId));

    public static void SetPayload(string moduleName, string productId, StoreProductType type, string? payload)
    {
        var pendingProducts = PendingProducts;
        var key = MakeProductId(moduleName, productId);
        if (!pendingProducts.TryGetValue(key, out var record))
            pendingProducts[key] = record = new ProductInfo { ProductId = productId, ProductType = type };
        record.Payload = payload;
        PendingProducts = pendingProducts;
    }

    public static void Remove(string moduleName, string productId)
    {
        if (PendingProducts.Remove(MakeProductId(moduleName, productId)))
            PendingProducts = PendingProducts;
    }

    public static HashSet<StoreProductDefinition> GetAllProductDefinitions(string moduleName) => PendingProducts
        .Where(record => record.Key.StartsWith(moduleName + ".", StringComparison.Ordinal))
        .Select(static record => new StoreProductDefinition(record.Value.ProductId, record.Value.ProductType)).ToSet();

    internal static void Reload() => _pendingProducts = null;

    private static string MakeProductId(string moduleName, string productId) => $"{moduleName}.{productId}";
}
