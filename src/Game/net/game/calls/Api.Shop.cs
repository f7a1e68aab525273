/*
 * Registers, completes and cancels store purchases, and registers the player's birthday. The three
 * purchase calls enable the response cache and accept a request id, which passes through both
 * overloads and Call into ApiRequest.RequestId, so that the server can recognize a retry and not
 * execute it twice. Registering a birthday needs the token and master version too, but has no
 * cache and no request id.
 */
using Qel.Network;
using Qels.Common.Proto.Api;

namespace Qel.Common.Network;

public sealed partial class Api
{
    /// <summary>Calls for store purchases with real money.</summary>
    public static class Shop
    {
        /// <summary>
        /// Shared by all calls of this class; the log name passed next to it tells them apart.
        /// </summary>
        public static readonly string ServiceName = "Shop";

        /// <summary>
        /// The first five parameters are strings in a row, so a swapped pair compiles; use named
        /// arguments. None of the strings may be null. The price goes unscaled into
        /// LocalizedPricePermyriad, so the caller has to convert it: in ten-thousandths, as the
        /// field name says, 4.99 is passed as 49900.
        /// </summary>
        public static Task<IApiRequest<ShopPurchaseRequest, ShopPurchaseResponse>> PurchaseAsync(
            string productId, string transactionId, string tarnAppId, string receipt, string payId, int tarnId, string currencyCode, long price,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null, string? requestIdForResponseCache = null) =>
            PurchaseAsync(new ShopPurchaseRequest
            {
                ProductId = productId,
                TransactionId = transactionId,
                TarnAppId = tarnAppId,
                Receipt = receipt,
                PayId = payId,
                TarnId = tarnId,
                CurrencyCode = currencyCode,
                LocalizedPricePermyriad = price,
            }, ct, callOption, errorHandler, requestIdForResponseCache);

        /// <summary>
        /// Keep the request id of an attempt until its outcome is known. Repeating a purchase with
        /// the same id lets the server return its cached response, while a new id makes it a
        /// separate purchase call.
        /// </summary>
        public static Task<IApiRequest<ShopPurchaseRequest, ShopPurchaseResponse>> PurchaseAsync(
            ShopPurchaseRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null, string? requestIdForResponseCache = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetShopClient().PurchaseAsync(request, header, deadline, ct),
                ServiceName, "Purchase", Requirements.Token | Requirements.Master | Requirements.Cache, ct, callOption, errorHandler, requestIdForResponseCache);

        /// <summary>
        /// Takes no transaction id, unlike PurchaseAsync and CancelPurchaseTransactionAsync. Its
        /// price parameter is named after its unit but follows the same rule as the price of
        /// PurchaseAsync: it is copied without conversion.
        /// </summary>
        public static Task<IApiRequest<ShopRegisterPurchaseTransactionRequest, ShopRegisterPurchaseTransactionResponse>> RegisterPurchaseTransactionAsync(
            int storeType, string shopItemId, string currencyCode, long pricePermyriad,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null, string? requestIdForResponseCache = null) =>
            RegisterPurchaseTransactionAsync(new ShopRegisterPurchaseTransactionRequest
            {
                StoreType = storeType,
                ShopItemId = shopItemId,
                CurrencyCode = currencyCode,
                LocalizedPricePermyriad = pricePermyriad,
            }, ct, callOption, errorHandler, requestIdForResponseCache);

        /// <summary>
        /// Registering creates state on the server, so it is cached like the purchase itself. Use a
        /// separate request id for each operation, since an id stands for one call and its retries.
        /// </summary>
        public static Task<IApiRequest<ShopRegisterPurchaseTransactionRequest, ShopRegisterPurchaseTransactionResponse>> RegisterPurchaseTransactionAsync(
            ShopRegisterPurchaseTransactionRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null, string? requestIdForResponseCache = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetShopClient().RegisterPurchaseTransactionAsync(request, header, deadline, ct),
                ServiceName, "RegisterPurchaseTransaction", Requirements.Token | Requirements.Master | Requirements.Cache, ct, callOption, errorHandler, requestIdForResponseCache);

        /// <summary>
        /// The store type and item id are the same kind of values that were registered, and the
        /// transaction id tells which transaction to cancel. The store type is a plain int that
        /// isn't checked here.
        /// </summary>
        public static Task<IApiRequest<ShopCancelPurchaseTransactionRequest, ShopCancelPurchaseTransactionResponse>> CancelPurchaseTransactionAsync(
            int storeType, string shopItemId, string transactionId,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null, string? requestIdForResponseCache = null) =>
            CancelPurchaseTransactionAsync(new ShopCancelPurchaseTransactionRequest
            {
                StoreType = storeType,
                ShopItemId = shopItemId,
                TransactionId = transactionId,
            }, ct, callOption, errorHandler, requestIdForResponseCache);

        /// <summary>
        /// Leaving out the request id compiles, as it defaults to null. A caller that wants to
        /// repeat the cancellation itself and have it recognized must supply one both times.
        /// </summary>
        public static Task<IApiRequest<ShopCancelPurchaseTransactionRequest, ShopCancelPurchaseTransactionResponse>> CancelPurchaseTransactionAsync(
            ShopCancelPurchaseTransactionRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null, string? requestIdForResponseCache = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetShopClient().CancelPurchaseTransactionAsync(request, header, deadline, ct),
                ServiceName, "CancelPurchaseTransaction", Requirements.Token | Requirements.Master | Requirements.Cache, ct, callOption, errorHandler, requestIdForResponseCache);

        /// <summary>
        /// Sends the year and month only; there is no day. Both are ints that are copied as given,
        /// with no range check, so validate the player's input before the call.
        /// </summary>
        public static Task<IApiRequest<ShopRegisterBirthdayRequest, ShopRegisterBirthdayResponse>> RegisterBirthdayAsync(
            int year, int month,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            RegisterBirthdayAsync(new ShopRegisterBirthdayRequest { Year = year, Month = month }, ct, callOption, errorHandler);

        /// <summary>
        /// Without Cache, EnableResponseCache is false, so sending this again is not answered from
        /// a cached response.
        /// </summary>
        public static Task<IApiRequest<ShopRegisterBirthdayRequest, ShopRegisterBirthdayResponse>> RegisterBirthdayAsync(
            ShopRegisterBirthdayRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetShopClient().RegisterBirthdayAsync(request, header, deadline, ct),
                ServiceName, "RegisterBirthday", Requirements.Token | Requirements.Master, ct, callOption, errorHandler);
    }
}
