using System.Text.Json.Nodes;

namespace Emberwatch.Server.Platform;

/// <summary>Validates receipts, so that the game server doesn't have to trust clients.</summary>
internal static class Billing
{
    private const string UnknownProductCode = "2001";
    private const string InvalidReceiptCode = "2002";

    public static JsonNode GetProduct(PlatformCall call) => SimulatedStore.HasProduct(call["productId"])
        ? new JsonObject { ["name"] = call["productId"], ["detail"] = "", ["type"] = 0 }
        : throw new PlatformCallException(UnknownProductCode, "There is no such product.");

    /// <summary>Validates a receipt. Can be repeated for the same receipt.</summary>
    public static JsonNode VerifyReceipt(PlatformCall call)
    {
        var receipt = JsonWebTokens.Verify(call.Db, SimulatedStore.ReceiptPurpose, call["receipt"]);
        if (receipt is null || (string?)receipt["product"] != call["storeId"])
            throw new PlatformCallException(InvalidReceiptCode, "The receipt is invalid or belongs to another product.");
        var payment = call.Db.Query("SELECT id, member, paid, finished IS NOT NULL FROM payments WHERE trade = $1 AND paid IS NOT NULL",
            static row => new JsonObject
            {
                ["payId"] = row.GetInt64(0),
                ["purchaseUserId"] = row.GetInt64(1),
                ["purchaseTime"] = row.GetInt64(2),
                ["confirmed"] = row.GetBoolean(3),
            }, (string?)receipt["trade"]).SingleOrDefault() ?? throw new PlatformCallException(InvalidReceiptCode, "The purchase has not been paid yet.");
        payment["receiptId"] = (string?)receipt["trade"];
        return payment;
    }

    /// <summary>Called when the client has finished a payment. This doesn't prove that the items were granted.</summary>
    public static JsonNode FinishPayment(PlatformCall call)
    {
        call.Db.Execute("UPDATE payments SET finished = $2 WHERE id = $1 AND finished IS NULL", call.GetNumber("payId"), call.Now);
        return true;
    }
}
