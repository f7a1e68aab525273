/*
 * Asks the remote Health service about the service named in the request, with no requirements set,
 * so the call is not marked as needing a token or master version.
 */
using Qel.Network;
using Qels.Common.Proto.Api;

namespace Qel.Common.Network;

public sealed partial class Api
{
    public static class Health
    {
        public static readonly string ServiceName = "Health";

        /// <summary>
        /// The name is put in the request unchanged; null throws here, before anything is queued.
        /// </summary>
        public static Task<IApiRequest<HealthCheckRequest, HealthCheckResponse>> CheckAsync(
            string service,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            CheckAsync(new HealthCheckRequest { Service = service }, ct, callOption, errorHandler);

        public static Task<IApiRequest<HealthCheckRequest, HealthCheckResponse>> CheckAsync(
            HealthCheckRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetHealthClient().CheckAsync(request, header, deadline, ct),
                ServiceName, "Check", Requirements.None, ct, callOption, errorHandler);
    }
}
