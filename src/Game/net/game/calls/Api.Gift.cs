/*
 * Lists the player's gifts, claims them by id and lists the history of claims. Every call here is
 * marked as needing the token and the master version, but only claiming also enables the response
 * cache, since it is the one that changes what the player owns. Its optional request id travels
 * through both overloads and Call into ApiRequest.RequestId.
 */
using Google.Protobuf.WellKnownTypes;
using Qel.Network;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace Qel.Common.Network;

public sealed partial class Api
{
    /// <summary>Calls that list and claim gifts, which the player receives as mail.</summary>
    public static class Gift
    {
        public static readonly string ServiceName = "Gift";

        /// <summary>
        /// Both arguments are value types, so unlike the calls that take strings, this one can't
        /// fail on null while the message is built.
        /// </summary>
        public static Task<IApiRequest<GiftListRequest, GiftListResponse>> ListAsync(
            GiftSortType sortType, bool desc,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            ListAsync(new GiftListRequest { SortType = sortType, Desc = desc }, ct, callOption, errorHandler);

        public static Task<IApiRequest<GiftListRequest, GiftListResponse>> ListAsync(
            GiftListRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetGiftClient().ListAsync(request, header, deadline, ct),
                ServiceName, "List", Requirements.Token | Requirements.Master, ct, callOption, errorHandler);

        /// <summary>
        /// Copies the ids into the request at once, in order and with duplicates, so several gifts
        /// can be claimed in one call. A null sequence or a null id throws.
        /// </summary>
        public static Task<IApiRequest<GiftReceiveRequest, GiftReceiveResponse>> ReceiveAsync(
            IEnumerable<string> giftIds,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null, string? requestIdForResponseCache = null) =>
            ReceiveAsync(new GiftReceiveRequest { GiftIds = { giftIds } }, ct, callOption, errorHandler, requestIdForResponseCache);

        /// <summary>
        /// To repeat a claim whose outcome is unknown, pass the request id of the first attempt:
        /// the server recognizes retries by it. A different id makes the repeat look like a new
        /// claim.
        /// </summary>
        public static Task<IApiRequest<GiftReceiveRequest, GiftReceiveResponse>> ReceiveAsync(
            GiftReceiveRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null, string? requestIdForResponseCache = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetGiftClient().ReceiveAsync(request, header, deadline, ct),
                ServiceName, "Receive", Requirements.Token | Requirements.Master | Requirements.Cache, ct, callOption, errorHandler, requestIdForResponseCache);

        public static Task<IApiRequest<Empty, GiftHistoryListResponse>> ListHistoryAsync(
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                EmptyRequest, static (request, header, deadline, ct) => Instance.GetGiftClient().ListHistoryAsync(request, header, deadline, ct),
                ServiceName, "ListHistory", Requirements.Token | Requirements.Master, ct, callOption, errorHandler);
    }
}
