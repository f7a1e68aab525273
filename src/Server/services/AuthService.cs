using Emberwatch.Server.Accounts;
using Emberwatch.Server.Calls;
using Grpc.Core;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Services;

internal sealed class AuthService(IPlatform platform, PurchaseDelivery purchaseDelivery) : Auth.AuthBase
{
    private const long SessionLifetime = 30 * Tokens.MillisecondsPerDay;

    public override Task<AuthCreateResponse> Create(AuthCreateRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        var token = Tokens.New();
        Tokens.Add(call.Db, token, TokenKind.Custom, Users.Create(call.Db, call.Now));
        return Task.FromResult(new AuthCreateResponse { FirebaseCustomToken = token });
    }

    public override Task<AuthLoginResponse> Login(AuthLoginRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        var signInUserId = request.FirebaseIDToken.Length > 0 ? platform.VerifyIdToken(request.FirebaseIDToken) : null;
        if (signInUserId is null && request.FirebaseIDToken.Length > 0)
            throw new CallException(ErrorCode.Unauthenticated, CallException.TitleAction);

        var user = FindOrCreateUser(call, request.FirebaseCustomToken, signInUserId);
        purchaseDelivery.LinkPlatformMember(call, user, request.TarnIDToken);
        call.Db.Execute("UPDATE users SET last_login = $2 WHERE id = $1", user, call.Now);
        call.Db.Execute("INSERT OR REPLACE INTO logins (user) VALUES ($1)", user);
        if (signInUserId is not null)
        {
            // Link the signed-in user to this account only, so that a later login without a custom token finds it again.
            call.Db.Execute("UPDATE users SET sign_in = NULL WHERE sign_in = $1 AND id <> $2", signInUserId, user);
            call.Db.Execute("UPDATE users SET sign_in = $1 WHERE id = $2", signInUserId, user);
        }
        Users.CleanUp(call.Db, call.Now);
        var token = Tokens.New();
        Tokens.Add(call.Db, token, TokenKind.Auth, user, call.Now + SessionLifetime);
        var (year, month) = call.Db.Query("SELECT birth_year, birth_month FROM users WHERE id = $1",
            static row => (row.GetInt32(0), row.GetInt32(1)), user).Single();
        return Task.FromResult(new AuthLoginResponse
        {
            GameAuthToken = token,
            UserPublic = Users.GetPublicIds(call.Db, user),
            BirthYear = year,
            BirthMonth = month,
        });
    }

    /// <summary>
    /// Finds the user by custom token or, without a token, by sign-in. Creates the user if there is none. Clients send the same
    /// custom token at every login, so a token whose user is lost or deleted is assigned to the new user.
    /// </summary>
    private static long FindOrCreateUser(Call call, string customToken, string? signInUserId)
    {
        if (customToken.Length > 0)
        {
            var (user, deleted) = Tokens.FindUser(call.Db, customToken, TokenKind.Custom, call.Now);
            if (user != 0 && !deleted)
                return user;
            if (!deleted)
                call.Db.RecordDataLoss(null, isQuarantined: false);
            Tokens.Add(call.Db, customToken, TokenKind.Custom, user = Users.Create(call.Db, call.Now));
            return user;
        }
        if (signInUserId is null)
            throw new CallException(ErrorCode.Unauthenticated, CallException.TitleAction);
        return call.Db.Value<long>("SELECT id FROM users WHERE sign_in = $1", signInUserId) is > 0 and var existingUser
            ? existingUser
            : Users.Create(call.Db, call.Now, signInUserId);
    }

    public override Task<AuthDeleteResponse> Delete(AuthDeleteRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        Users.Delete(call.Db, call.User, call.Now);
        return Task.FromResult(new AuthDeleteResponse());
    }
}
