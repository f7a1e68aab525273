namespace Vey.Engine.Iap;

/// <summary>Receives purchases from the store. Each purchase stays pending in the store until its items are granted.</summary>
public abstract class VeyIapCallback : VeyIapInit
{
    /// <summary>Products delivered since the game started whose purchase isn't confirmed yet.</summary>
    protected readonly HashSet<string> pendingPurchaseProducts = [];

    protected (string ProductId, TaskCompletionSource<StoreProduct> Source)? purchaseSource;

    public override PurchaseProcessingResult ProcessPurchase(StoreProduct product)
    {
        VeyLogger.Debug($"[Iap] ProcessPurchase, product: {product.Id}");
        pendingPurchaseProducts.Add(product.Id);
        // The store also delivers pending purchases here, which must not complete the current purchase.
        if (purchaseSource is { } awaitedPurchase && awaitedPurchase.ProductId == product.Id)
        {
            if (product.IsDeferred)
                awaitedPurchase.Source.TrySetException(new VeyIapPurchaseException(StorePurchaseFailure.Unknown, "The payment is still outstanding."));
            else
                awaitedPurchase.Source.TrySetResult(product);
        }
        if (product.IsDeferred)
            VeyLogger.Info($"Process Purchase of {product.Id} is deferred");
        return PurchaseProcessingResult.Pending;
    }

    public override void OnPurchaseFailed(string productId, StorePurchaseFailure reason, string? message)
    {
        VeyLogger.Warn($"[Iap] OnPurchaseFailed, product: {productId}, reason: {reason}" + (message is null ? "" : $", message: {message}"));
        var error = VeyIapUtil.BuildPurchaseException(reason, message);
        if (error is VeyCancelException && !HasPendingPurchase(productId))
            VeyIapPendingProduct.Remove(ModuleName, productId);
        if (purchaseSource is { } awaitedPurchase && (awaitedPurchase.ProductId == productId || productId.Length == 0))
            awaitedPurchase.Source.TrySetException(error);
    }

    /// <summary>Whether the store has delivered a purchase of this product that still has to be confirmed.</summary>
    protected bool HasPendingPurchase(string productId) => StoreController?.Find(productId) is { HasReceipt: true } && pendingPurchaseProducts.Contains(productId);
}
