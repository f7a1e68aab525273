using System.Text.Json.Nodes;

namespace Emberwatch.Server.Platform;

/// <summary>Validates receipts, so that the game server doesn't have to trust clients.</summary>
internal static class Billing
{
    private const string UnknownProduct = "2001";
    private const string FalseReceipt = "2002";

    public static JsonNode Product(Visit visit) => Till.Sells(visit["productId"])
        ? new JsonObject { ["name"] = visit["productId"], ["detail"] = "", ["type"] = 0 }
        : throw new Refused(UnknownProduct, "There is no such product.");

    /// <summary>Validates a receipt. Can be repeated for the same receipt.</summary>
    public static JsonNode Verify(Visit visit)
    {
        var receipt = Signed.Read(visit.Db, Till.Receipt, visit["receipt"]);
        if (receipt is null || (string?)receipt["product"] != visit["storeId"])
            throw new Refused(FalseReceipt, "The receipt is no receipt for this.");
        var payment = visit.Db.Query("SELECT id, member, paid, finished IS NOT NULL FROM payments WHERE trade = $1 AND paid IS NOT NULL",
            static row => new JsonObject
            {
                ["payId"] = row.GetInt64(0),
                ["purchaseUserId"] = row.GetInt64(1),
                ["purchaseTime"] = row.GetInt64(2),
                ["confirmed"] = row.GetBoolean(3),
            }, (string?)receipt["trade"]).SingleOrDefault() ?? throw new Refused(FalseReceipt, "Nobody has paid yet.");
        payment["receiptId"] = (string?)receipt["trade"];
        return payment;
    }

    /// <summary>The client reports that it has finished a payment. This doesn't prove that the items were granted.</summary>
    public static JsonNode Finish(Visit visit)
    {
        visit.Db.Execute("UPDATE payments SET finished = $2 WHERE id = $1 AND finished IS NULL", visit.Number("payId"), visit.Now);
        return true;
    }
}
