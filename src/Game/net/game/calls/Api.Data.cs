/*
 * Saves and loads player data by category, and reads and updates the balances of dia, ruby and
 * stone. Arguments are copied into a protobuf message, which Call puts in an ApiRequest together
 * with flags made from the requirements. Saves, category loads and both money updates enable the
 * response cache, so that the server can answer a retry without executing it twice. They take no
 * request id from the caller, so RequestId starts as null on their ApiRequest.
 */
using Google.Protobuf.WellKnownTypes;
using Qel.Network;
using Qels.Common.Proto.Api;

namespace Qel.Common.Network;

public sealed partial class Api
{
    /// <summary>Calls that save and load the player's data and premium currencies.</summary>
    public static class Data
    {
        /// <summary>
        /// Goes to ExecuteAsync beside the log name. The lambda of each call, and not this string,
        /// selects the client and the remote method.
        /// </summary>
        public static readonly string ServiceName = "Data";

        /// <summary>
        /// The collection initializer adds the whole sequence to the repeated field, so a lazy
        /// sequence is enumerated here, before the call is queued. Adding to the source list
        /// afterwards doesn't change the request, but the elements are held by reference, so
        /// changing one before it is serialized does. A null sequence or a null element throws; an
        /// empty sequence gives a request with no entries.
        /// </summary>
        public static Task<IApiRequest<SaveRequest, SaveResponse>> SaveAsync(
            IEnumerable<SaveRequestData> saveRequestDatas,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            SaveAsync(new SaveRequest { SaveRequestDatas = { saveRequestDatas } }, ct, callOption, errorHandler);

        /// <summary>
        /// With all three flags combined, each HasFlag test in Call is true, so the ApiRequest
        /// requires the token and the master version and enables the response cache. Dropping Cache
        /// here would leave the server unable to recognize a retried save.
        /// </summary>
        public static Task<IApiRequest<SaveRequest, SaveResponse>> SaveAsync(
            SaveRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetDataClient().SaveAsync(request, header, deadline, ct),
                ServiceName, "Save", Requirements.Token | Requirements.Master | Requirements.Cache, ct, callOption, errorHandler);

        /// <summary>
        /// Loads by one pair of categories; LoadMainCategoryAsync takes several main categories and
        /// no subcategory. Neither string may be null.
        /// </summary>
        public static Task<IApiRequest<LoadRequest, LoadResponse>> LoadAsync(
            string mainCategory, string subCategory,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            LoadAsync(new LoadRequest { MainCategory = mainCategory, SubCategory = subCategory }, ct, callOption, errorHandler);

        public static Task<IApiRequest<LoadRequest, LoadResponse>> LoadAsync(
            LoadRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetDataClient().LoadAsync(request, header, deadline, ct),
                ServiceName, "Load", Requirements.Token | Requirements.Master | Requirements.Cache, ct, callOption, errorHandler);

        /// <summary>
        /// The field is repeated in spite of its singular name. Order and duplicates are kept: "a",
        /// "b", "a" is sent as three entries.
        /// </summary>
        public static Task<IApiRequest<LoadMainCategoryRequest, LoadMainCategoryResponse>> LoadMainCategoryAsync(
            IEnumerable<string> mainCategory,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            LoadMainCategoryAsync(new LoadMainCategoryRequest { MainCategory = { mainCategory } }, ct, callOption, errorHandler);

        public static Task<IApiRequest<LoadMainCategoryRequest, LoadMainCategoryResponse>> LoadMainCategoryAsync(
            LoadMainCategoryRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetDataClient().LoadMainCategoryAsync(request, header, deadline, ct),
                ServiceName, "LoadMainCategory", Requirements.Token | Requirements.Master | Requirements.Cache, ct, callOption, errorHandler);

        /// <summary>
        /// The amounts are three adjacent longs, so swapping two of them still compiles; named
        /// arguments prevent that. They are copied as given, with no check of sign or range, and
        /// description must not be null.
        /// </summary>
        public static Task<IApiRequest<UpdateFreeMoneyRequest, UpdateFreeMoneyResponse>> UpdateFreeMoneyAsync(
            long freeDiaAmount, long freeRubyAmount, long freeStoneAmount, string description,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            UpdateFreeMoneyAsync(new UpdateFreeMoneyRequest
            {
                FreeDiaAmount = freeDiaAmount,
                FreeRubyAmount = freeRubyAmount,
                FreeStoneAmount = freeStoneAmount,
                Description = description,
            }, ct, callOption, errorHandler);

        /// <summary>
        /// The name passed for logging is "ReceiveFreeMoney", which differs from the method's, so
        /// look for that one when tracing this call.
        /// </summary>
        public static Task<IApiRequest<UpdateFreeMoneyRequest, UpdateFreeMoneyResponse>> UpdateFreeMoneyAsync(
            UpdateFreeMoneyRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetDataClient().UpdateFreeMoneyAsync(request, header, deadline, ct),
                ServiceName, "ReceiveFreeMoney", Requirements.Token | Requirements.Master | Requirements.Cache, ct, callOption, errorHandler);

        /// <summary>
        /// Differs from UpdateFreeMoneyAsync in its message type and remote method, although the
        /// parameters have the same types and order. Picking the wrong one of the two therefore
        /// compiles without a warning.
        /// </summary>
        public static Task<IApiRequest<UpdateMoneyRequest, UpdateMoneyResponse>> UpdateMoneyAsync(
            long diaAmount, long rubyAmount, long stoneAmount, string description,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            UpdateMoneyAsync(new UpdateMoneyRequest
            {
                DiaAmount = diaAmount,
                RubyAmount = rubyAmount,
                StoneAmount = stoneAmount,
                Description = description,
            }, ct, callOption, errorHandler);

        public static Task<IApiRequest<UpdateMoneyRequest, UpdateMoneyResponse>> UpdateMoneyAsync(
            UpdateMoneyRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetDataClient().UpdateMoneyAsync(request, header, deadline, ct),
                ServiceName, "UpdateMoney", Requirements.Token | Requirements.Master | Requirements.Cache, ct, callOption, errorHandler);

        /// <summary>
        /// Has no overload that takes a request, as there are no fields to fill. The shared Empty
        /// instance is sent instead of a new one for each call.
        /// </summary>
        public static Task<IApiRequest<Empty, LoadMoneyResponse>> LoadMoneyAsync(
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                EmptyRequest, static (request, header, deadline, ct) => Instance.GetDataClient().LoadMoneyAsync(request, header, deadline, ct),
                ServiceName, "LoadMoney", Requirements.None, ct, callOption, errorHandler);
    }
}
