namespace Vey.Engine.Iap;

/// <summary>Receives purchases from the store and leaves them open there until their items were granted.</summary>
public abstract class VeyIapCallback : VeyIapInit
{
    /// <summary>Products delivered in this run whose purchase isn't confirmed yet.</summary>
    protected readonly HashSet<string> pendingPurchaseProducts = [];

    protected (string ProductId, TaskCompletionSource<StoreProduct> Source)? purchaseSource;

    public override StoreProcessingResult ProcessPurchase(StoreProduct product)
    {
        VeyLogger.Debug($"[Iap] ProcessPurchase, product: {product.Id}");
        pendingPurchaseProducts.Add(product.Id);
        // Open purchases of earlier runs also arrive here. They must not complete the current purchase.
        if (purchaseSource is { } waiting && waiting.ProductId == product.Id)
        {
            if (product.IsDeferred)
                waiting.Source.TrySetException(new VeyIapPurchaseException(StorePurchaseFailure.Unknown, "The payment is still outstanding."));
            else
                waiting.Source.TrySetResult(product);
        }
        if (product.IsDeferred)
            VeyLogger.Info($"Process Purchase of {product.Id} is deferred");
        return StoreProcessingResult.Pending;
    }

    public override void OnPurchaseFailed(string productId, StorePurchaseFailure reason, string? message)
    {
        VeyLogger.Warn($"[Iap] OnPurchaseFailed, product: {productId}, reason: {reason}" + (message is null ? "" : $", message: {message}"));
        var error = VeyIapUtil.BuildPurchaseException(reason, message);
        if (error is VeyCancelException && !IsHeld(productId))
            VeyIapPendingProduct.Remove(ModuleName, productId);
        if (purchaseSource is { } waiting && (waiting.ProductId == productId || productId.Length == 0))
            waiting.Source.TrySetException(error);
    }

    /// <summary>Whether the store has delivered a purchase of this product that isn't confirmed yet.</summary>
    protected bool IsHeld(string productId) => StoreController?.Find(productId) is { HasReceipt: true } && pendingPurchaseProducts.Contains(productId);
}
