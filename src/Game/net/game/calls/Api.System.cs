/*
 * Wraps the remote calls of the System service as static methods. Each method passes its request,
 * the service and method names, and the call's requirements to the shared Call helper, together
 * with a lambda that runs the call on the client from Instance. Cancellation token, options and
 * error handler are handed through unchanged. Inside Api, the simple name System means this nested
 * class, so the .NET namespace needs global:: there.
 */
using Google.Protobuf.WellKnownTypes;
using Qel.Network;
using Qels.Common.Proto.Api;

namespace Qel.Common.Network;

public sealed partial class Api
{
    /// <summary>Calls that get the server's status: maintenance, app store review and server time.</summary>
    public static class System
    {
        public static readonly string ServiceName = "System";

        /// <summary>
        /// Builds the request message from the two tokens and leaves the rest to the other
        /// overload.
        /// </summary>
        public static Task<IApiRequest<SystemCheckRequest, SystemCheckResponse>> CheckAsync(
            string firebaseIDToken, string firebaseCustomToken,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            CheckAsync(new SystemCheckRequest
            {
                FirebaseIDToken = firebaseIDToken,
                FirebaseCustomToken = firebaseCustomToken,
            }, ct, callOption, errorHandler);

        /// <summary>
        /// The tokens travel in the request body, and the call itself declares no requirements. The
        /// lambda is static, so it captures nothing and gets the client from Instance each time it
        /// runs.
        /// </summary>
        public static Task<IApiRequest<SystemCheckRequest, SystemCheckResponse>> CheckAsync(
            SystemCheckRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetSystemClient().CheckAsync(request, header, deadline, ct),
                ServiceName, "Check", Requirements.None, ct, callOption, errorHandler);

        public static Task<IApiRequest<Empty, Empty>> GetMetadataAsync(
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                EmptyRequest, static (request, header, deadline, ct) => Instance.GetSystemClient().GetMetadataAsync(request, header, deadline, ct),
                ServiceName, "GetMetadata", Requirements.Master, ct, callOption, errorHandler);

        /// <summary>
        /// The two requirements are flags joined with |, so the call declares both, while
        /// GetMetadataAsync declares only Master.
        /// </summary>
        public static Task<IApiRequest<Empty, Empty>> CheckAppAsync(
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                EmptyRequest, static (request, header, deadline, ct) => Instance.GetSystemClient().CheckAppAsync(request, header, deadline, ct),
                ServiceName, "CheckApp", Requirements.Token | Requirements.Master, ct, callOption, errorHandler);

        public static Task<IApiRequest<Empty, GetServerTimeResponse>> GetServerTimeAsync(
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                EmptyRequest, static (request, header, deadline, ct) => Instance.GetSystemClient().GetServerTimeAsync(request, header, deadline, ct),
                ServiceName, "GetServerTime", Requirements.None, ct, callOption, errorHandler);
    }
}
