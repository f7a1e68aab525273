using Vey.Engine.Tarn.Purchase;

namespace Qel.InAppPurchasing;

/// <summary>How a purchase in the store ended. It succeeded exactly when the platform has verified it.</summary>
public sealed class InAppPurchaseResult(string productId, TarnPurchaseResult? purchaseInfo, string error)
{
    public string ProductId { get; set; } = productId;

    public TarnPurchaseResult? tarnPurchaseInfo { get; set; } = purchaseInfo;

    /// <summary>Why it failed; empty after a success.</summary>
    public string Error { get; set; } = error;

    public bool IsSuccess => tarnPurchaseInfo is not null;
}
