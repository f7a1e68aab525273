using System.Globalization;

namespace HVT;

/// <summary>Something that costs money, as the store offers it.</summary>
public sealed record StoreProduct(string Id, decimal LocalizedPrice, string LocalizedPriceText, string IsoCurrencyCode);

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
            .ToDictionary(static line => line[0], static line => new StoreProduct(line[0], decimal.Parse(line[1], CultureInfo.InvariantCulture), "$" + line[1], Currency));
        return [.. productIds.Where(s_shelf.ContainsKey).Select(id => s_shelf[id])];
    }
}
