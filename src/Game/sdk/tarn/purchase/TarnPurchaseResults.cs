/*
 * Carries the data of a purchase between the platform service, TarnPurchaseInternal and the game.
 * TarnProductResult and TarnVerifyResult are filled from the service's JSON by the property names
 * given here, so those names must match the response. TarnPurchaseResult is what the game
 * receives, built from a verification and the store's product.
 */
using Newtonsoft.Json;

namespace Vey.Engine.Tarn.Purchase;

public sealed class TarnProductResult : VeyBaseResult
{
    [JsonProperty("name")] public string? Name { get; set; }
    [JsonProperty("detail")] public string? Detail { get; set; }
    /// <summary>
    /// PurchaseAsync casts this number to StoreProductType, so the service's numbering and that
    /// enum must agree.
    /// </summary>
    [JsonProperty("type")] public int Type { get; set; }
}

public sealed class TarnVerifyResult : VeyBaseResult
{
    [JsonProperty("receiptId")] public string ReceiptId { get; set; } = "";
    [JsonProperty("payId")] public long PayId { get; set; }
    [JsonProperty("purchaseTime")] public long PurchaseTime { get; set; }
    [JsonProperty("purchaseUserId")] public long? PurchaseUserId { get; set; }

    /// <summary>Whether the platform service has already confirmed this purchase.</summary>
    [JsonProperty("confirmed")] public bool Confirmed { get; set; }
}

/// <summary>A purchase that the platform service has verified.</summary>
public sealed class TarnPurchaseResult : VeyBaseResult
{
    /// <summary>
    /// Payment data comes from the verification, while IsNew and UserPayload come from the store's
    /// product. Confirmed isn't copied, since callers build a result only for unconfirmed
    /// purchases.
    /// </summary>
    internal TarnPurchaseResult(TarnVerifyResult verified, Iap.VeyIapProduct product)
    {
        (PayId, ReceiptId, PurchaseUserId, PurchaseTime) = (verified.PayId, verified.ReceiptId, verified.PurchaseUserId, verified.PurchaseTime);
        (IsNew, UserPayload) = (product.New, product.Payload);
    }

    /// <summary>
    /// Pass this to ConfirmPendingPurchaseAsync once the items are granted.
    /// </summary>
    public long PayId { get; }
    public string ReceiptId { get; }
    public bool IsNew { get; }
    public long? PurchaseUserId { get; }
    public long PurchaseTime { get; }
    public string? UserPayload { get; }
}

/// <summary>Thrown if the platform service doesn't offer the product.</summary>
public sealed class TarnInvalidProductException : TarnApiException
{
    internal TarnInvalidProductException(TarnApiException cause, string productId) : base(cause) => ProductId = productId;

    public string ProductId { get; }
}
