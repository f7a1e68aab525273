/*
 * Moves an account to another device by one-time token, password, Apple or Google, and manages the
 * links and the password that make this possible. The calls fall into two groups by their
 * requirements. Listing, setting a password, linking and unlinking act on the current account and
 * are marked with Token and Master. Executing and the Migrate calls are marked with None, as they
 * identify the account by what is in the request. No call here enables the response cache.
 */
using Google.Protobuf.WellKnownTypes;
using Qel.Network;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace Qel.Common.Network;

public sealed partial class Api
{
    /// <summary>Calls that move accounts to other devices or link them to sign-in providers.</summary>
    public static class Migration
    {
        /// <summary>
        /// Passed to ExecuteAsync with each call's log name. It is a literal and not derived from
        /// the class name, so renaming the class leaves it as it is.
        /// </summary>
        public static readonly string ServiceName = "Migration";

        /// <summary>
        /// Sends the shared Empty message, so the request itself names no account; the Token flag
        /// marks the call as needing the player's game auth token.
        /// </summary>
        public static Task<IApiRequest<Empty, MigrationListResponse>> ListAsync(
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                EmptyRequest, static (request, header, deadline, ct) => Instance.GetMigrationClient().ListAsync(request, header, deadline, ct),
                ServiceName, "List", Requirements.Token | Requirements.Master, ct, callOption, errorHandler);

        /// <summary>
        /// Both strings must be non-null, or the message setter throws. They are adjacent and of
        /// the same type, so the compiler won't notice if they are swapped.
        /// </summary>
        public static Task<IApiRequest<MigrationExecuteRequest, MigrationExecuteResponse>> ExecuteAsync(
            string onetimeToken, string tarnIDToken,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            ExecuteAsync(new MigrationExecuteRequest
            {
                OnetimeToken = onetimeToken,
                TarnIDToken = tarnIDToken,
            }, ct, callOption, errorHandler);

        /// <summary>
        /// Carries None although it changes which account is used, because the one-time token in
        /// the request stands for the account. Without Cache, a repeated call has no cached
        /// response to rely on.
        /// </summary>
        public static Task<IApiRequest<MigrationExecuteRequest, MigrationExecuteResponse>> ExecuteAsync(
            MigrationExecuteRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetMigrationClient().ExecuteAsync(request, header, deadline, ct),
                ServiceName, "Execute", Requirements.None, ct, callOption, errorHandler);

        /// <summary>
        /// Stores the password that MigratePasswordAsync later takes together with a user id. The
        /// string is copied into the message as given, with no length or format check, and null
        /// throws.
        /// </summary>
        public static Task<IApiRequest<MigrationSetPasswordRequest, MigrationSetPasswordResponse>> SetPasswordAsync(
            string password,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            SetPasswordAsync(new MigrationSetPasswordRequest { Password = password }, ct, callOption, errorHandler);

        /// <summary>
        /// Needs the token because the request holds only a password and no user id, so it can't
        /// say by itself whose password is set.
        /// </summary>
        public static Task<IApiRequest<MigrationSetPasswordRequest, MigrationSetPasswordResponse>> SetPasswordAsync(
            MigrationSetPasswordRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetMigrationClient().SetPasswordAsync(request, header, deadline, ct),
                ServiceName, "SetPassword", Requirements.Token | Requirements.Master, ct, callOption, errorHandler);

        /// <summary>
        /// The user id is needed here and not in SetPasswordAsync, as this call isn't marked with a
        /// token that would tell the account.
        /// </summary>
        public static Task<IApiRequest<MigrationMigratePasswordRequest, MigrationMigrateResponse>> MigratePasswordAsync(
            string userId, string password,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            MigratePasswordAsync(new MigrationMigratePasswordRequest
            {
                UserId = userId,
                Password = password,
            }, ct, callOption, errorHandler);

        /// <summary>
        /// Returns the same response type as the Apple and Google migrations, so a caller can
        /// handle the result of all three in one place. ExecuteAsync has a response type of its
        /// own.
        /// </summary>
        public static Task<IApiRequest<MigrationMigratePasswordRequest, MigrationMigrateResponse>> MigratePasswordAsync(
            MigrationMigratePasswordRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetMigrationClient().MigratePasswordAsync(request, header, deadline, ct),
                ServiceName, "MigratePassword", Requirements.None, ct, callOption, errorHandler);

        /// <summary>
        /// A null info is accepted, because protobuf fields that hold a message may be null: the
        /// request is then sent with Info unset. A bare null literal doesn't compile, as it fits
        /// both overloads; name the argument or cast it.
        /// </summary>
        public static Task<IApiRequest<MigrationLinkAppleRequest, MigrationLinkResponse>> LinkAppleAsync(
            MigrationProviderAppleInfo? info,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            LinkAppleAsync(new MigrationLinkAppleRequest { Info = info }, ct, callOption, errorHandler);

        /// <summary>
        /// Attaches the provider to the current account, hence Token and Master. MigrateAppleAsync
        /// takes the same info but carries None. Keep the two apart when changing requirements.
        /// </summary>
        public static Task<IApiRequest<MigrationLinkAppleRequest, MigrationLinkResponse>> LinkAppleAsync(
            MigrationLinkAppleRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetMigrationClient().LinkAppleAsync(request, header, deadline, ct),
                ServiceName, "LinkApple", Requirements.Token | Requirements.Master, ct, callOption, errorHandler);

        /// <summary>
        /// Takes the same info type as LinkAppleAsync but wraps it in another message, so the two
        /// request overloads can't be mixed up by accident. Info is held by reference and not
        /// cloned, so don't change it while the call is pending.
        /// </summary>
        public static Task<IApiRequest<MigrationMigrateAppleRequest, MigrationMigrateResponse>> MigrateAppleAsync(
            MigrationProviderAppleInfo? info,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            MigrateAppleAsync(new MigrationMigrateAppleRequest { Info = info }, ct, callOption, errorHandler);

        /// <summary>
        /// The Apple info in the request has to identify the account, since no flag is set that
        /// marks the call as needing a token.
        /// </summary>
        public static Task<IApiRequest<MigrationMigrateAppleRequest, MigrationMigrateResponse>> MigrateAppleAsync(
            MigrationMigrateAppleRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetMigrationClient().MigrateAppleAsync(request, header, deadline, ct),
                ServiceName, "MigrateApple", Requirements.None, ct, callOption, errorHandler);

        /// <summary>
        /// Follows the rules of LinkAppleAsync for a null info. The response type is shared by both
        /// providers, so their results can be handled alike.
        /// </summary>
        public static Task<IApiRequest<MigrationLinkGoogleRequest, MigrationLinkResponse>> LinkGoogleAsync(
            MigrationProviderGoogleInfo? info,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            LinkGoogleAsync(new MigrationLinkGoogleRequest { Info = info }, ct, callOption, errorHandler);

        public static Task<IApiRequest<MigrationLinkGoogleRequest, MigrationLinkResponse>> LinkGoogleAsync(
            MigrationLinkGoogleRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetMigrationClient().LinkGoogleAsync(request, header, deadline, ct),
                ServiceName, "LinkGoogle", Requirements.Token | Requirements.Master, ct, callOption, errorHandler);

        /// <summary>
        /// As with Apple, a null info leaves the field unset and doesn't throw, so a caller that
        /// requires sign-in data must check for it first.
        /// </summary>
        public static Task<IApiRequest<MigrationMigrateGoogleRequest, MigrationMigrateResponse>> MigrateGoogleAsync(
            MigrationProviderGoogleInfo? info,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            MigrateGoogleAsync(new MigrationMigrateGoogleRequest { Info = info }, ct, callOption, errorHandler);

        /// <summary>
        /// None matches the other Migrate calls. Marking this one with Token would declare a need
        /// for a game auth token on a device that may not have an account yet.
        /// </summary>
        public static Task<IApiRequest<MigrationMigrateGoogleRequest, MigrationMigrateResponse>> MigrateGoogleAsync(
            MigrationMigrateGoogleRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetMigrationClient().MigrateGoogleAsync(request, header, deadline, ct),
                ServiceName, "MigrateGoogle", Requirements.None, ct, callOption, errorHandler);

        /// <summary>
        /// One call serves all providers: the enum value selects which link to remove, whereas
        /// linking has a separate message for each provider.
        /// </summary>
        public static Task<IApiRequest<MigrationUnlinkRequest, MigrationUnlinkResponse>> UnlinkAsync(
            ProviderType providerType,
            CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) =>
            UnlinkAsync(new MigrationUnlinkRequest { ProviderType = providerType }, ct, callOption, errorHandler);

        /// <summary>
        /// The request holds only the provider type, so the account has to come from the token, as
        /// in SetPasswordAsync.
        /// </summary>
        public static Task<IApiRequest<MigrationUnlinkRequest, MigrationUnlinkResponse>> UnlinkAsync(
            MigrationUnlinkRequest request, CancellationToken ct = default, ApiCallOption? callOption = null, IApiErrorHandler? errorHandler = null) => Call(
                request, static (request, header, deadline, ct) => Instance.GetMigrationClient().UnlinkAsync(request, header, deadline, ct),
                ServiceName, "Unlink", Requirements.Token | Requirements.Master, ct, callOption, errorHandler);
    }
}
