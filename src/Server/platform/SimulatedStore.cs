using System.Globalization;
using System.Text.Json.Nodes;
using Emberwatch.Server.Content;

namespace Emberwatch.Server.Platform;

/// <summary>A simulated app store without real payments. Each purchase stays pending until the game confirms it.</summary>
internal sealed class SimulatedStore(ServerOptions options)
{
    public const string ReceiptPurpose = "receipt";

    private const string Currency = "USD";

    // Error codes that the game handles.
    private const string ExistingPurchasePending = "1";
    private const string ProductUnavailable = "2";
    private const string UnknownBuyer = "7";

    private static readonly Lazy<Dictionary<string, string>> s_prices = new(static () => ContentFiles.ReadLines("store_prices")
        .Select(static line => line.Split(' ')).ToDictionary(static line => line[0], static line => line[1]));

    public static bool HasProduct(string product) => s_prices.Value.ContainsKey(product);

    public JsonNode GetProducts(PlatformCall call) => new JsonArray([.. call["products"].Split(',').Where(HasProduct).Select(static id => new JsonObject
    {
        ["id"] = id,
        ["price"] = s_prices.Value[id],
        ["currency"] = Currency,
    })]);

    public JsonNode GetPendingPurchases(PlatformCall call) => new JsonArray([.. call.Db.Query(
        "SELECT trade, product, member, bought, paid IS NULL FROM payments WHERE payer = $1 AND confirmed IS NULL ORDER BY id",
        static row => (Id: row.GetString(0), Product: row.GetString(1), Member: row.GetInt64(2), Bought: row.GetInt64(3), IsDeferred: row.GetBoolean(4)), PlatformTokens.Hash(call["account"]))
        .Select(payment => CreatePurchaseResponse(call, payment.Id, payment.Product, payment.Member, payment.Bought, payment.IsDeferred))]);

    public JsonNode Buy(PlatformCall call)
    {
        var (payer, product) = (PlatformTokens.Hash(call["account"]), call["product"]);
        if (!HasProduct(product))
            throw new PlatformCallException(ProductUnavailable, "The store has no such product.");
        if (PlatformMembers.FindMember(call.Db, call["access_token"]) is not (> 0 and var member))
            throw new PlatformCallException(UnknownBuyer, "The access token is invalid: log in before buying.");
        if (call.Db.Value<long>("SELECT count(*) FROM payments WHERE payer = $1 AND product = $2 AND confirmed IS NULL", payer, product) > 0)
            throw new PlatformCallException(ExistingPurchasePending, "An earlier purchase of this product is still pending.");
        var transactionId = $"EMB.{Guid.NewGuid():N}";
        var isDeferred = options.IsPaymentDeferred?.Invoke(product) ?? false;
        call.Db.Execute("INSERT INTO payments (payer, trade, product, member, bought, paid) VALUES ($1, $2, $3, $4, $5, $6)",
            payer, transactionId, product, member, call.Now, isDeferred ? null : call.Now);
        return CreatePurchaseResponse(call, transactionId, product, member, call.Now, isDeferred);
    }

    public JsonNode ConfirmPurchase(PlatformCall call)
    {
        call.Db.Execute("UPDATE payments SET confirmed = $3 WHERE payer = $1 AND trade = $2 AND paid IS NOT NULL", PlatformTokens.Hash(call["account"]), call["transaction"], call.Now);
        return true;
    }

    private static JsonObject CreatePurchaseResponse(PlatformCall call, string transactionId, string product, long member, long bought, bool deferred) => new()
    {
        ["product"] = product,
        ["transaction"] = transactionId,
        ["deferred"] = deferred,
        // The receipt must be identical each time the purchase is returned: don't include the current time or random values.
        ["receipt"] = JsonWebTokens.Create(call.Db, ReceiptPurpose, new JsonObject
        {
            ["trade"] = transactionId,
            ["product"] = product,
            ["account"] = member.ToString(CultureInfo.InvariantCulture),
            ["time"] = bought,
        }),
    };
}
