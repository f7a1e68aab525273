using System.Globalization;
using System.Text.Json.Nodes;
using Emberwatch.Server.Content;

namespace Emberwatch.Server.Platform;

/// <summary>A simulated app store without real payments. Each purchase stays open until the game confirms it.</summary>
internal sealed class Till(ServerOptions options)
{
    public const string Receipt = "receipt";

    private const string Currency = "USD";

    // Error codes that the game handles.
    private const string ExistingPurchasePending = "1";
    private const string ProductUnavailable = "2";
    private const string UnknownBuyer = "7";

    private static readonly Lazy<Dictionary<string, string>> s_prices = new(static () => ContentFiles.Lines("store_prices")
        .Select(static line => line.Split(' ')).ToDictionary(static line => line[0], static line => line[1]));

    public static bool Sells(string product) => s_prices.Value.ContainsKey(product);

    public JsonNode Products(Visit visit) => new JsonArray([.. visit["products"].Split(',').Where(Sells).Select(static id => new JsonObject
    {
        ["id"] = id,
        ["price"] = s_prices.Value[id],
        ["currency"] = Currency,
    })]);

    public JsonNode Open(Visit visit) => new JsonArray([.. visit.Db.Query(
        "SELECT trade, product, member, bought, paid IS NULL FROM payments WHERE payer = $1 AND confirmed IS NULL ORDER BY id",
        static row => (row.GetString(0), row.GetString(1), row.GetInt64(2), row.GetInt64(3), row.GetBoolean(4)), Keys.Hash(visit["account"]))
        .Select(trade => Purchase(visit, trade.Item1, trade.Item2, trade.Item3, trade.Item4, trade.Item5))]);

    public JsonNode Buy(Visit visit)
    {
        var (payer, product) = (Keys.Hash(visit["account"]), visit["product"]);
        if (!Sells(product))
            throw new Refused(ProductUnavailable, "The store does not sell this.");
        if (Members.MemberOf(visit.Db, visit["access_token"]) is not (> 0 and var member))
            throw new Refused(UnknownBuyer, "Nobody is logged in who could get the goods.");
        if (visit.Db.Value<long>("SELECT count(*) FROM payments WHERE payer = $1 AND product = $2 AND confirmed IS NULL", payer, product) > 0)
            throw new Refused(ExistingPurchasePending, "An earlier purchase is still open.");
        var trade = $"EMB.{Guid.NewGuid():N}";
        var later = options.PaysLater?.Invoke(product) ?? false;
        visit.Db.Execute("INSERT INTO payments (payer, trade, product, member, bought, paid) VALUES ($1, $2, $3, $4, $5, $6)",
            payer, trade, product, member, visit.Now, later ? null : visit.Now);
        return Purchase(visit, trade, product, member, visit.Now, later);
    }

    public JsonNode Confirm(Visit visit)
    {
        visit.Db.Execute("UPDATE payments SET confirmed = $3 WHERE payer = $1 AND trade = $2 AND paid IS NOT NULL", Keys.Hash(visit["account"]), visit["transaction"], visit.Now);
        return true;
    }

    private static JsonObject Purchase(Visit visit, string trade, string product, long member, long bought, bool deferred) => new()
    {
        ["product"] = product,
        ["transaction"] = trade,
        ["deferred"] = deferred,
        // Must be identical each time the purchase is returned: no current time or random values.
        ["receipt"] = Signed.Write(visit.Db, Receipt, new JsonObject
        {
            ["trade"] = trade,
            ["product"] = product,
            ["account"] = member.ToString(CultureInfo.InvariantCulture),
            ["time"] = bought,
        }),
    };
}
