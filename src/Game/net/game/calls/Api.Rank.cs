/*
 * Reads and updates rankings and grades, which are kept by season: the season string goes into
 * every request. The overloads that take fields fill a message and forward to those that take a
 * request, which pass Call the matching client method. All calls carry Requirements.None, so the
 * three flags on their ApiRequest are false and RequestId is null.
 */
using Qel.Network;
using Qels.Common.Proto.Api;

namespace Qel.Common.Network;

public sealed partial class Api
{
    /// <summary>
    /// The message types have no Rank prefix, unlike GiftListRequest and its like, so a plain
    /// ListRequest or UpdateRequest here means the ranking one.
    /// </summary>
    public static class Rank
    {
        public static readonly string ServiceName = "Rank";

        /// <summary>
        /// Narrows the list by season and grade. Both must be non-null, as the message setters
        /// throw on null.
        /// </summary>
        public static Task<IApiRequest<ListRequest, ListResponse>> ListAsync(
            string season, string grade,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            ListAsync(new ListRequest { Season = season, Grade = grade }, ct, callOption, errorHandler);

        public static Task<IApiRequest<ListRequest, ListResponse>> ListAsync(
            ListRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetRankClient().ListAsync(request, header, deadline, ct),
                ServiceName, "List", Requirements.None, ct, callOption, errorHandler);

        /// <summary>
        /// The add type is a plain int that is copied without a check, so an undefined value
        /// compiles and is sent. Season and profile must be non-null; the profile is passed on as
        /// an opaque string.
        /// </summary>
        public static Task<IApiRequest<UpdateRequest, UpdateResponse>> UpdateAsync(
            string season, int addType, long score, string profile, bool useTicket,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            UpdateAsync(new UpdateRequest
            {
                Season = season,
                AddType = addType,
                Score = score,
                Profile = profile,
                UseTicket = useTicket,
            }, ct, callOption, errorHandler);

        public static Task<IApiRequest<UpdateRequest, UpdateResponse>> UpdateAsync(
            UpdateRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetRankClient().UpdateAsync(request, header, deadline, ct),
                ServiceName, "Update", Requirements.None, ct, callOption, errorHandler);

        /// <summary>
        /// Takes only the season, so the caller doesn't state whose grade is wanted. Grades are
        /// strings here, as in ListAsync and UpdateGradeAsync.
        /// </summary>
        public static Task<IApiRequest<GetGradeRequest, GetGradeResponse>> GetGradeAsync(
            string season,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            GetGradeAsync(new GetGradeRequest { Season = season }, ct, callOption, errorHandler);

        public static Task<IApiRequest<GetGradeRequest, GetGradeResponse>> GetGradeAsync(
            GetGradeRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetRankClient().GetGradeAsync(request, header, deadline, ct),
                ServiceName, "GetGrade", Requirements.None, ct, callOption, errorHandler);

        /// <summary>
        /// Has the same parameter types and order as ListAsync, season first and then grade, but it
        /// writes. Swapping the strings compiles and sends each in the other's field.
        /// </summary>
        public static Task<IApiRequest<UpdateGradeRequest, UpdateGradeResponse>> UpdateGradeAsync(
            string season, string grade,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            UpdateGradeAsync(new UpdateGradeRequest { Season = season, Grade = grade }, ct, callOption, errorHandler);

        /// <summary>
        /// "UpdateGrade" is this call's log name, separate from the "Update" of the score call, so
        /// that the two can be told apart under the same service name.
        /// </summary>
        public static Task<IApiRequest<UpdateGradeRequest, UpdateGradeResponse>> UpdateGradeAsync(
            UpdateGradeRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetRankClient().UpdateGradeAsync(request, header, deadline, ct),
                ServiceName, "UpdateGrade", Requirements.None, ct, callOption, errorHandler);
    }
}
