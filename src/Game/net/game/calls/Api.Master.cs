/*
 * Fetches the list of master files with a single call that has no input and sends the shared Empty
 * message.
 */
using Google.Protobuf.WellKnownTypes;
using Qel.Network;
using Qels.Common.Proto.Api;

namespace Qel.Common.Network;

public sealed partial class Api
{
    /// <summary>Calls that list the master files: tables that the server delivers.</summary>
    public static class Master
    {
        public static readonly string ServiceName = "Master";

        /// <summary>
        /// Requirements.None leaves RequiredMasterVersion false, so the call that supplies the
        /// master data doesn't itself depend on a master version.
        /// </summary>
        public static Task<IApiRequest<Empty, MasterGetResponse>> GetAsync(
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                EmptyRequest, static (request, header, deadline, ct) => Instance.GetMasterClient().GetAsync(request, header, deadline, ct),
                ServiceName, "Get", Requirements.None, ct, callOption, errorHandler);
    }
}
