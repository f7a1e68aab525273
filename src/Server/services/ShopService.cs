using Emberwatch.Server.Calls;
using Emberwatch.Server.Content;
using Grpc.Core;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Server.Services;

/// <summary>Store purchases. Items are sent to the player's mailbox, so they arrive even if the response is lost.</summary>
internal sealed class ShopService(PurchaseDelivery purchaseDelivery) : Shop.ShopBase
{
    public override Task<ShopRegisterPurchaseTransactionResponse> RegisterPurchaseTransaction(
        ShopRegisterPurchaseTransactionRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        if (StoreItem.FindById(request.ShopItemId) is not { } item)
            throw new CallException(ErrorCode.InvalidArgument, CallException.TitleAction);
        var id = Guid.NewGuid().ToString("N");
        call.Db.Execute("INSERT INTO purchases (id, user, shop_item, currency, price, registered) VALUES ($1, $2, $3, $4, $5, $6)",
            id, call.User, item.Id, request.CurrencyCode, request.LocalizedPricePermyriad, call.Now);
        return Task.FromResult(new ShopRegisterPurchaseTransactionResponse { TransactionId = id });
    }

    public override Task<ShopCancelPurchaseTransactionResponse> CancelPurchaseTransaction(
        ShopCancelPurchaseTransactionRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        call.Db.Execute("UPDATE purchases SET cancelled = $3 WHERE id = $1 AND user = $2", request.TransactionId, call.User, call.Now);
        return Task.FromResult(new ShopCancelPurchaseTransactionResponse());
    }

    /// <summary>Grants a purchase. The player has already paid, so this only fails if the receipt is invalid.</summary>
    public override Task<ShopPurchaseResponse> Purchase(ShopPurchaseRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        var registeredItemId = call.Db.Value<string>("SELECT shop_item FROM purchases WHERE id = $1 AND user = $2", request.TransactionId, call.User);
        var item = FindPurchasedItem(registeredItemId, request.ProductId);
        var isSent = purchaseDelivery.Deliver(call, item, new Payment(request.Receipt, request.PayId, request.ProductId), request.TransactionId);
        return Task.FromResult(Wallet.Load(call).WriteChangesTo(new ShopPurchaseResponse { Item = isSent ? item.Item : UserGift.AlreadySentItem }));
    }

    public override Task<ShopRecoverPurchaseResponse> RecoverPurchase(ShopRecoverPurchaseRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        var item = FindPurchasedItem(null, request.ProductId);
        purchaseDelivery.Deliver(call, item, new Payment(request.Receipt, request.PayId, request.ProductId), transaction: "");
        return Task.FromResult(Wallet.Load(call).WriteChangesTo(new ShopRecoverPurchaseResponse { Item = item.Item }));
    }

    /// <summary>Always fails: nothing in the store is sold for the server's currencies.</summary>
    public override Task<ShopConsumeResponse> Consume(ShopConsumeRequest request, ServerCallContext context) =>
        throw new CallException(ErrorCode.InvalidArgument, CallException.TitleAction);

    public override Task<ShopRegisterBirthdayResponse> RegisterBirthday(ShopRegisterBirthdayRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        if (request.Year < 1900 || request.Month is < 1 or > 12)
            throw new CallException(ErrorCode.InvalidBirthday, CallException.TitleAction);
        call.Db.Execute("UPDATE users SET birth_year = $2, birth_month = $3 WHERE id = $1", call.User, request.Year, request.Month);
        return Task.FromResult(new ShopRegisterBirthdayResponse());
    }

    /// <summary>
    /// Returns the item that the game registered before the payment. If none was registered, or its product id differs, returns
    /// the item of the paid product.
    /// </summary>
    private static StoreItem FindPurchasedItem(string? registeredItemId, string productId) =>
        registeredItemId is not null && StoreItem.FindById(registeredItemId) is { } item && item.HasProductId(productId) ? item
        : StoreItem.FindByProduct(productId) ?? throw new CallException(ErrorCode.PurchaseRecoverFailed, CallException.TitleAction);
}
