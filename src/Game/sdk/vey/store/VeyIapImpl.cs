namespace Vey.Engine.Iap;

public sealed class VeyIapImpl : VeyIapCallback
{
    /// <summary>Buys a product. If it has a pending purchase with the same payload, returns that purchase instead.</summary>
    public async Task<VeyIapProduct> PurchaseAsync(StoreProductDefinition definition, string userId, string? payload)
    {
        await InitializeWithDefinitionAsync([definition]);
        var id = definition.Id;
        VeyLogger.Info($"[Iap] PurchaseAsync, {id}");
        var previousRecord = VeyIapPendingProduct.Get(ModuleName, id);
        var previousPayload = previousRecord?.Payload;
        try
        {
            SetFraudUserId(userId, shouldHash: false);
            VeyLogger.Debug($"[Iap] InitiatePurchase, product: {id}, payload: {payload}");
            var source = new TaskCompletionSource<StoreProduct>();
            purchaseSource = (id, source);
            // Saved before the player is charged, so that the next start finds the purchase even if the game ends now.
            VeyIapPendingProduct.SetPayload(ModuleName, id, definition.Type, payload);
            StoreController!.InitiatePurchase(id);
            var product = await source.Task;
            VeyLogger.Info($"New Purchase: {product}");
            return new VeyIapProduct(product, @new: true, payload);
        }
        catch (VeyIapPurchasePendingException)
        {
            VeyLogger.Info($"[Iap] Already purchase product, {id}");
            if (previousRecord is null || !HasPendingPurchase(id))
                throw;
            return previousPayload == payload
                ? new VeyIapProduct(StoreController!.Find(id)!, @new: false, previousPayload)
                : throw new VeyIapPurchasePendingException(StorePurchaseFailure.DuplicateTransaction, "pending purchase have different user payload.");
        }
        finally
        {
            purchaseSource = null;
        }
    }

    /// <returns>False if there is no such purchase, or if the store can't be reached.</returns>
    public async Task<bool> ConfirmPendingPurchaseAsync(StoreProduct product)
    {
        await InitializeWithDefinitionAsync([product.Definition]);
        var id = product.Id;
        VeyLogger.Debug($"[Iap] ConfirmPendingPurchase, productId: {id}");
        var missing = VeyIapPendingProduct.Get(ModuleName, id) is null ? "pending product"
            : StoreController!.Find(id) is not { HasReceipt: true } ? "store product"
            : !pendingPurchaseProducts.Contains(id) ? "pending purchase product" : null;
        if (missing is not null)
        {
            VeyLogger.Warn($"[Iap] can not find {missing}, product: {id}");
            return false;
        }
        try
        {
            await StoreController!.ConfirmPendingPurchaseAsync(product);
        }
        catch (DeviceServiceException error)
        {
            // Keep the record, because the purchase is still pending in the store. The next start confirms it.
            VeyLogger.Warn($"[Iap] the store did not confirm, product: {id}, {error.Message}");
            return false;
        }
        VeyIapPendingProduct.Remove(ModuleName, id);
        pendingPurchaseProducts.Remove(id);
        VeyLogger.Info($"Confirm pending purchase finish: product: {id}");
        return true;
    }

    public async Task<List<VeyIapProduct>> GetPendingProductsAsync(IReadOnlyCollection<StoreProductDefinition> definitions)
    {
        await InitializeWithDefinitionAsync(definitions);
        var pending = new List<VeyIapProduct>();
        foreach (var product in StoreController?.Products ?? [])
            if (HasPendingPurchase(product.Id) && VeyIapPendingProduct.Get(ModuleName, product.Id) is { } record)
                pending.Add(new VeyIapProduct(product, @new: false, record.Payload));
        if (pending.Count > 0)
            VeyLogger.Info($"[Iap] Retry products: {pending.Select(static it => it.Product.Id).ToJsonArray()}");
        return pending;
    }

    /// <summary>Returns the products in the order of the request. Unknown products are skipped.</summary>
    public async Task<List<StoreProduct>> GetProductsAsync(IReadOnlyCollection<StoreProductDefinition> definitions)
    {
        await InitializeWithDefinitionAsync(definitions);
        return [.. definitions.Select(product => StoreController?.Find(product.Id)).OfType<StoreProduct>()];
    }

    public async Task<bool> IsSubscribedAsync(StoreProductDefinition definition)
    {
        await InitializeWithDefinitionAsync([definition]);
        VeyLogger.Info($"[Iap] IsSubscribed: {definition.Id}");
        if (!HasPendingPurchase(definition.Id))
            return false;
        try
        {
            return VeyIapUtil.ReadReceipt(StoreController!.Find(definition.Id)!.Receipt!).Value<bool>("subscribed");
        }
        catch (Exception error) when (error is FormatException or Newtonsoft.Json.JsonException)
        {
            VeyLogger.Error($"[Iap] SubscriptionInfo error, {error.Message}");
            return false;
        }
    }

    /// <summary>Restores purchases. The store delivers them like new purchases.</summary>
    public async Task<bool> RestoreAsync(IReadOnlyCollection<StoreProductDefinition> definitions)
    {
        await InitializeWithDefinitionAsync(definitions);
        VeyLogger.Info("[Iap] RestoreAsync");
        if (StoreController is null)
            return false;
        var (restored, message) = await StoreController.RestoreTransactionsAsync();
        VeyLogger.Debug($"[Iap] OnRestore: {restored}, message: {message}");
        return restored;
    }

    public void SetFraudUserId(string? userId, bool shouldHash)
    {
        if (!string.IsNullOrEmpty(userId) && StoreController is not null)
            StoreController.AccountId = shouldHash ? VeyIapUtil.HashString(userId) : userId;
    }
}
