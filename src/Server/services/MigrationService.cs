/*
 * Lets a player reach an existing account from another device in two steps. First a password or a
 * linked platform account identifies the user, and the reply carries that user's public id and a
 * short-lived one-time token. Execute then exchanges this token for a custom token. Linking an
 * account that already belongs to someone else leads into the same second step instead of moving
 * the link. Links are rows of the links table, while the password is stored as salt and hash in
 * users.
 */
using Emberwatch.Server.Accounts;
using Emberwatch.Server.Calls;
using Google.Protobuf.WellKnownTypes;
using Grpc.Core;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Services;

/// <summary>Moves accounts to other devices, by password or by a linked Apple or Google account.</summary>
internal sealed class MigrationService(IPlatform platform) : Migration.MigrationBase
{
    private readonly Passwords _passwords = new();

    public override Task<MigrationListResponse> List(Empty request, ServerCallContext context)
    {
        var call = context.GetCall();
        var linked = call.Db.Query("SELECT provider FROM links WHERE user = $1", static row => (ProviderType)row.GetInt32(0), call.User);
        // SQL count skips nulls, so the password count is 1 when a hash is set and 0 after Unlink
        // has cleared it.
        return Task.FromResult(new MigrationListResponse
        {
            Apple = linked.Contains(ProviderType.Apple),
            Google = linked.Contains(ProviderType.Google),
            Password = call.Db.Value<long>("SELECT count(password_hash) FROM users WHERE id = $1", call.User) > 0,
        });
    }

    public override Task<MigrationSetPasswordResponse> SetPassword(MigrationSetPasswordRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        // Refused before Passwords.Set is reached, so an earlier password stays in place.
        if (request.Password.Length == 0)
            throw new CallException(ErrorCode.PasswordInvalid, CallException.TitleAction);
        Passwords.Set(call.Db, call.User, request.Password);
        return Task.FromResult(new MigrationSetPasswordResponse());
    }

    public override Task<MigrationMigrateResponse> MigratePassword(MigrationMigratePasswordRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        var user = Users.FindByPublicId(call.Db, request.UserId);
        // Checks the password against the user found by public id, not against the caller, who is
        // usually still playing as a different user on the new device.
        if (!_passwords.Check(call.Db, user, request.Password, call.Now))
            throw new CallException(ErrorCode.PasswordMigrationFailed, CallException.TitleAction);
        return Task.FromResult(CreateMigrateResponse(call, user));
    }

    /// <summary>
    /// The account lookup throws if the token yields no account, so an unlinked account is the case
    /// that gives user 0. The reply then has Success set but no user id and no one-time token.
    /// </summary>
    public override Task<MigrationMigrateResponse> MigrateApple(MigrationMigrateAppleRequest request, ServerCallContext context) =>
        Task.FromResult(CreateMigrateResponse(context.GetCall(), FindLinkedUser(context.GetCall(), ProviderType.Apple, GetLinkedAccount(ProviderType.Apple, request.Info?.IdToken))));

    public override Task<MigrationMigrateResponse> MigrateGoogle(MigrationMigrateGoogleRequest request, ServerCallContext context) =>
        Task.FromResult(CreateMigrateResponse(context.GetCall(), FindLinkedUser(context.GetCall(), ProviderType.Google, GetLinkedAccount(ProviderType.Google, request.Info?.IdToken))));

    public override Task<MigrationLinkResponse> LinkApple(MigrationLinkAppleRequest request, ServerCallContext context) =>
        Task.FromResult(LinkAccount(context.GetCall(), ProviderType.Apple, GetLinkedAccount(ProviderType.Apple, request.Info?.IdToken)));

    public override Task<MigrationLinkResponse> LinkGoogle(MigrationLinkGoogleRequest request, ServerCallContext context) =>
        Task.FromResult(LinkAccount(context.GetCall(), ProviderType.Google, GetLinkedAccount(ProviderType.Google, request.Info?.IdToken)));

    /// <summary>
    /// Completes the move to another device: exchanges a one-time token for a custom token. The custom tokens of the player's
    /// other devices stay valid.
    /// </summary>
    public override Task<MigrationExecuteResponse> Execute(MigrationExecuteRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        // Accepts tokens of the one-time kind, as issued by CreateOneTimeToken; a custom token
        // can't be exchanged here. Deleted users are refused even if their token is still found.
        var (user, deleted) = Tokens.FindUser(call.Db, request.OnetimeToken, TokenKind.OneTime, call.Now);
        if (user == 0 || deleted)
            throw new CallException(ErrorCode.Unauthenticated, CallException.TitleAction);
        // Derived instead of random, so that a retry returns the same token.
        var token = Tokens.Derive(request.OnetimeToken, "custom token");
        // A retry adds the same token a second time, so Add has to accept a token that is already
        // stored.
        Tokens.Add(call.Db, token, TokenKind.Custom, user);
        return Task.FromResult(new MigrationExecuteResponse { Token = token });
    }

    public override Task<MigrationUnlinkResponse> Unlink(MigrationUnlinkRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        // The password has no row in links, so it is cleared in users instead. Unlinking something
        // that isn't linked changes nothing and still succeeds.
        if (request.ProviderType == ProviderType.Password)
            call.Db.Execute("UPDATE users SET password_salt = NULL, password_hash = NULL WHERE id = $1", call.User);
        else
            call.Db.Execute("DELETE FROM links WHERE user = $1 AND provider = $2", call.User, (int)request.ProviderType);
        return Task.FromResult(new MigrationUnlinkResponse());
    }

    /// <summary>
    /// A missing token is looked up as an empty string, so that it takes the same path as one
    /// without an account: null from the platform becomes Unauthenticated.
    /// </summary>
    private string GetLinkedAccount(ProviderType provider, string? accessToken) =>
        platform.FindLinkedAccount(accessToken ?? "", provider) ?? throw new CallException(ErrorCode.Unauthenticated, CallException.TitleAction);

    /// <summary>
    /// Returns 0 if the account isn't linked; the callers rely on 0 not being a user id.
    /// </summary>
    private static long FindLinkedUser(Call call, ProviderType provider, string account) =>
        call.Db.Value<long>("SELECT user FROM links WHERE provider = $1 AND account = $2", (int)provider, account);

    /// <summary>
    /// Tells the client which user the account is linked to. If there is none, the client links its current user.
    /// </summary>
    private static MigrationMigrateResponse CreateMigrateResponse(Call call, long user) => user == 0
        ? new MigrationMigrateResponse { Success = true }
        : new MigrationMigrateResponse { Success = true, LinkedUserId = Users.GetPublicIds(call.Db, user).PublicUserId, OnetimeToken = CreateOneTimeToken(call, user) };

    /// <summary>
    /// Has three outcomes. If another user owns the account, the link stays theirs, and the reply
    /// leaves Success unset and offers a one-time token to switch to that user. If the caller owns
    /// it already, nothing is written, so a retry succeeds. If nobody owns it, it is linked to the
    /// caller.
    /// </summary>
    private static MigrationLinkResponse LinkAccount(Call call, ProviderType provider, string account)
    {
        var owner = FindLinkedUser(call, provider, account);
        if (owner != 0 && owner != call.User)
            return new MigrationLinkResponse { LinkedUserId = Users.GetPublicIds(call.Db, owner).PublicUserId, OnetimeToken = CreateOneTimeToken(call, owner) };
        if (owner == 0)
        {
            // Drops the caller's earlier account of this provider first, so a user has one account
            // per provider. Without this, the old account would still lead to the user.
            call.Db.Execute("DELETE FROM links WHERE user = $1 AND provider = $2", call.User, (int)provider);
            call.Db.Execute("INSERT INTO links (provider, account, user) VALUES ($1, $2, $3)", (int)provider, account, call.User);
        }
        return new MigrationLinkResponse { Success = true, LinkedUserId = Users.GetPublicIds(call.Db, call.User).PublicUserId };
    }

    private static string CreateOneTimeToken(Call call, long user)
    {
        var token = Tokens.New();
        // Expires after ten minutes in milliseconds, the unit of call.Now. Execute has to be
        // called within that time.
        Tokens.Add(call.Db, token, TokenKind.OneTime, user, call.Now + 10 * Tokens.MillisecondsPerMinute);
        return token;
    }
}
