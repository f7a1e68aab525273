using Vey.Engine.Tarn.Purchase;

namespace Qel.InAppPurchasing;

/// <summary>Result of a store purchase. It was successful if the platform service has verified it.</summary>
public sealed class InAppPurchaseResult(string productId, TarnPurchaseResult? purchaseInfo, string error)
{
    public string ProductId { get; set; } = productId;

    public TarnPurchaseResult? tarnPurchaseInfo { get; set; } = purchaseInfo;

    /// <summary>Reason for the failure; empty on success.</summary>
    public string Error { get; set; } = error;

    public bool IsSuccess => tarnPurchaseInfo is not null;
}
