namespace Emberwatch.Server.Content;

/// <summary>An item in the store: a row of the master file "shop_item".</summary>
internal sealed record StoreItem(
    string Id, string Android_product_id, string Ios_product_id, string Onestore_product_id, string Item,
    long Paid_dia_amount, long Paid_ruby_amount, long Paid_stone_amount, long Free_dia_amount, long Free_ruby_amount, long Free_stone_amount)
{
    private static readonly Lazy<StoreItem[]> s_all = new(static () => ContentFiles.ParseRows<StoreItem>(ContentFiles.ReadMasterFile("shop_item"), "shop_item"));

    public static StoreItem[] All => s_all.Value;

    private static readonly Lazy<Dictionary<string, string>> s_nameKeys = new(static () => ContentFiles.ReadTable<Product>("product")
        .Where(static product => !string.IsNullOrEmpty(product.Shop_item_id))
        .DistinctBy(static product => product.Shop_item_id)
        .ToDictionary(static product => product.Shop_item_id!, static product => product.Name));

    /// <summary>Localization key of the item's name.</summary>
    public string Name => s_nameKeys.Value.GetValueOrDefault(Id, Id);

    public static StoreItem? FindById(string id) => Array.Find(All, item => item.Id == id);

    public static StoreItem? FindByProduct(string productId) => Array.Find(All, item => item.HasProductId(productId));

    public bool HasProductId(string productId) => Android_product_id == productId || Ios_product_id == productId || Onestore_product_id == productId;

    private sealed record Product(string Name, string? Shop_item_id);
}
