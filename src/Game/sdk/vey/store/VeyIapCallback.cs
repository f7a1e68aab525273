namespace Vey.Engine.Iap;

/// <summary>Hears from the store what was bought, and leaves it open there until the goods are handed over.</summary>
public abstract class VeyIapCallback : VeyIapInit
{
    /// <summary>Delivered since the program started, and not confirmed since.</summary>
    protected readonly HashSet<string> pendingPurchaseProducts = [];

    protected (string ProductId, TaskCompletionSource<StoreProduct> Source)? purchaseSource;

    public override StoreProcessingResult ProcessPurchase(StoreProduct product)
    {
        VeyLogger.Debug($"[Iap] ProcessPurchase, product: {product.Id}");
        pendingPurchaseProducts.Add(product.Id);
        // Purchases of earlier runs arrive here too, and are not what the player is waiting for.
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

    /// <summary>The store holds a purchase of it open, and said so in this run.</summary>
    protected bool IsHeld(string productId) => StoreController?.Find(productId) is { HasReceipt: true } && pendingPurchaseProducts.Contains(productId);
}
