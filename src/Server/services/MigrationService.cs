using Emberwatch.Server.Accounts;
using Emberwatch.Server.Calls;
using Google.Protobuf.WellKnownTypes;
using Grpc.Core;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Services;

internal sealed class MigrationService(IPlatform platform) : Migration.MigrationBase
{
    private readonly Passwords _passwords = new();

    public override Task<MigrationListResponse> List(Empty request, ServerCallContext context)
    {
        var call = context.Call();
        var linked = call.Db.Query("SELECT provider FROM links WHERE user = $1", static row => (ProviderType)row.GetInt32(0), call.User);
        return Task.FromResult(new MigrationListResponse
        {
            Apple = linked.Contains(ProviderType.Apple),
            Google = linked.Contains(ProviderType.Google),
            Password = call.Db.Value<long>("SELECT count(password_hash) FROM users WHERE id = $1", call.User) > 0,
        });
    }

    public override Task<MigrationSetPasswordResponse> SetPassword(MigrationSetPasswordRequest request, ServerCallContext context)
    {
        var call = context.Call();
        if (request.Password.Length == 0)
            throw new Refusal(ErrorCode.PasswordInvalid, Refusal.Title);
        Passwords.Set(call.Db, call.User, request.Password);
        return Task.FromResult(new MigrationSetPasswordResponse());
    }

    public override Task<MigrationMigrateResponse> MigratePassword(MigrationMigratePasswordRequest request, ServerCallContext context)
    {
        var call = context.Call();
        var user = Users.ByPublicId(call.Db, request.UserId);
        if (!_passwords.Check(call.Db, user, request.Password, call.Now))
            throw new Refusal(ErrorCode.PasswordMigrationFailed, Refusal.Title);
        return Task.FromResult(Adoption(call, user));
    }

    public override Task<MigrationMigrateResponse> MigrateApple(MigrationMigrateAppleRequest request, ServerCallContext context) =>
        Task.FromResult(Adoption(context.Call(), Linked(context.Call(), ProviderType.Apple, Account(ProviderType.Apple, request.Info?.IdToken))));

    public override Task<MigrationMigrateResponse> MigrateGoogle(MigrationMigrateGoogleRequest request, ServerCallContext context) =>
        Task.FromResult(Adoption(context.Call(), Linked(context.Call(), ProviderType.Google, Account(ProviderType.Google, request.Info?.IdToken))));

    public override Task<MigrationLinkResponse> LinkApple(MigrationLinkAppleRequest request, ServerCallContext context) =>
        Task.FromResult(Link(context.Call(), ProviderType.Apple, Account(ProviderType.Apple, request.Info?.IdToken)));

    public override Task<MigrationLinkResponse> LinkGoogle(MigrationLinkGoogleRequest request, ServerCallContext context) =>
        Task.FromResult(Link(context.Call(), ProviderType.Google, Account(ProviderType.Google, request.Info?.IdToken)));

    /// <summary>
    /// Exchanges a one-time token for a custom token. The player's other custom tokens stay valid: other devices may use them.
    /// </summary>
    public override Task<MigrationExecuteResponse> Execute(MigrationExecuteRequest request, ServerCallContext context)
    {
        var call = context.Call();
        var (user, deleted) = Tokens.Find(call.Db, request.OnetimeToken, TokenKind.OneTime, call.Now);
        if (user == 0 || deleted)
            throw new Refusal(ErrorCode.Unauthenticated, Refusal.Title);
        // Derived instead of random, so that a retry returns the same token.
        var token = Tokens.DerivedFrom(request.OnetimeToken, "custom token");
        Tokens.Add(call.Db, token, TokenKind.Custom, user);
        return Task.FromResult(new MigrationExecuteResponse { Token = token });
    }

    public override Task<MigrationUnlinkResponse> Unlink(MigrationUnlinkRequest request, ServerCallContext context)
    {
        var call = context.Call();
        if (request.ProviderType == ProviderType.Password)
            call.Db.Execute("UPDATE users SET password_salt = NULL, password_hash = NULL WHERE id = $1", call.User);
        else
            call.Db.Execute("DELETE FROM links WHERE user = $1 AND provider = $2", call.User, (int)request.ProviderType);
        return Task.FromResult(new MigrationUnlinkResponse());
    }

    private string Account(ProviderType provider, string? accessToken) =>
        platform.LinkedAccount(accessToken ?? "", provider) ?? throw new Refusal(ErrorCode.Unauthenticated, Refusal.Title);

    private static long Linked(Call call, ProviderType provider, string account) =>
        call.Db.Value<long>("SELECT user FROM links WHERE provider = $1 AND account = $2", (int)provider, account);

    /// <summary>Also succeeds if no user is linked: the client then links its current user.</summary>
    private static MigrationMigrateResponse Adoption(Call call, long user) => user == 0
        ? new MigrationMigrateResponse { Success = true }
        : new MigrationMigrateResponse { Success = true, LinkedUserId = Users.Public(call.Db, user).PublicUserId, OnetimeToken = OneTime(call, user) };

    private static MigrationLinkResponse Link(Call call, ProviderType provider, string account)
    {
        var owner = Linked(call, provider, account);
        if (owner != 0 && owner != call.User)
            return new MigrationLinkResponse { LinkedUserId = Users.Public(call.Db, owner).PublicUserId, OnetimeToken = OneTime(call, owner) };
        if (owner == 0)
        {
            call.Db.Execute("DELETE FROM links WHERE user = $1 AND provider = $2", call.User, (int)provider);
            call.Db.Execute("INSERT INTO links (provider, account, user) VALUES ($1, $2, $3)", (int)provider, account, call.User);
        }
        return new MigrationLinkResponse { Success = true, LinkedUserId = Users.Public(call.Db, call.User).PublicUserId };
    }

    private static string OneTime(Call call, long user)
    {
        var token = Tokens.New();
        Tokens.Add(call.Db, token, TokenKind.OneTime, user, call.Now + 10 * Tokens.Minutes);
        return token;
    }
}
