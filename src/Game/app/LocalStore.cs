using System.Globalization;

namespace HVT;

/// <summary>The store of a machine that has none: its shelf has the game's own prices, and the till takes no real money.</summary>
public static class LocalStore
{
    private const string Currency = "USD";

    private static Dictionary<string, StoreProduct>? s_shelf;

    /// <summary>Those it knows, in the order of the ids.</summary>
    public static StoreProduct[] Find(string[] productIds)
    {
        s_shelf ??= (ResourceManager.LoadAsset<string>("store_prices") ?? "").Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries)
            .Select(static line => line.Split(' '))
            .ToDictionary(static line => line[0], static line => new StoreProduct(new StoreProductDefinition(line[0], StoreProductType.Consumable), decimal.Parse(line[1], CultureInfo.InvariantCulture), Currency));
        return [.. productIds.Where(s_shelf.ContainsKey).Select(id => s_shelf[id])];
    }
}
