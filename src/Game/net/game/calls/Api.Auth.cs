/*
 * Creates, logs in and deletes accounts through the remote Auth service. The overloads that take
 * fields build a protobuf message and pass it to the overload that takes a request. That one gives
 * Call a lambda that picks the client method, along with a log name and the requirements. Call
 * wraps these in an ApiRequest and returns the task of ExecuteAsync. Only deletion is marked as
 * needing the game auth token.
 */
using Qel.Network;
using Qels.Common.Proto.Api;

namespace Qel.Common.Network;

public sealed partial class Api
{
    public static class Auth
    {
        public static readonly string ServiceName = "Auth";

        /// <summary>
        /// A null UID throws in the setter of the message, because protobuf string fields reject
        /// null, so Call isn't reached.
        /// </summary>
        public static Task<IApiRequest<AuthCreateRequest, AuthCreateResponse>> CreateAsync(
            string firebaseUID,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            CreateAsync(new AuthCreateRequest { FirebaseUID = firebaseUID }, ct, callOption, errorHandler);

        /// <summary>
        /// The static lambda captures nothing: its request, header, deadline and ct hide the outer
        /// parameters and are the ones given when it is invoked. The client is also looked up at
        /// that moment, and not here.
        /// </summary>
        public static Task<IApiRequest<AuthCreateRequest, AuthCreateResponse>> CreateAsync(
            AuthCreateRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetAuthClient().CreateAsync(request, header, deadline, ct),
                ServiceName, "Create", Requirements.None, ct, callOption, errorHandler);

        /// <summary>
        /// Each of the three tokens must be non-null, so one that the caller lacks has to be passed
        /// as an empty string.
        /// </summary>
        public static Task<IApiRequest<AuthLoginRequest, AuthLoginResponse>> LoginAsync(
            string firebaseIDToken, string firebaseCustomToken, string tarnIDToken,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            LoginAsync(new AuthLoginRequest
            {
                FirebaseIDToken = firebaseIDToken,
                FirebaseCustomToken = firebaseCustomToken,
                TarnIDToken = tarnIDToken,
            }, ct, callOption, errorHandler);

        public static Task<IApiRequest<AuthLoginRequest, AuthLoginResponse>> LoginAsync(
            AuthLoginRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetAuthClient().LoginAsync(request, header, deadline, ct),
                ServiceName, "Login", Requirements.None, ct, callOption, errorHandler);

        public static Task<IApiRequest<AuthDeleteRequest, AuthDeleteResponse>> DeleteAsync(
            string tarnAccessToken, string tarnCode,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            DeleteAsync(new AuthDeleteRequest { TarnAccessToken = tarnAccessToken, TarnCode = tarnCode }, ct, callOption, errorHandler);

        public static Task<IApiRequest<AuthDeleteRequest, AuthDeleteResponse>> DeleteAsync(
            AuthDeleteRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetAuthClient().DeleteAsync(request, header, deadline, ct),
                ServiceName, "Delete", Requirements.Token, ct, callOption, errorHandler);
    }
}
