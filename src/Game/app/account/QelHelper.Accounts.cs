using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto.Api;
using Vey.Engine;
using Vey.Engine.Google;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;
using Vey.Engine.Tarn.Auth.Firebase.Apple;
using Vey.Engine.Tarn.Auth.Firebase.Google;

namespace HVT;

/// <summary>Signing in with Google or Apple, account recovery by password, and logout.</summary>
public static partial class QelHelper
{
    /// <summary>Whether the player canceled the last sign-in with Google or Apple, or the last account deletion.</summary>
    public static bool LoginWasCancelled { get; private set; }

    /// <summary>Whether the last sign-in with Google or Apple failed because the disk is full.</summary>
    public static bool LoginMetFullDisk { get; private set; }

    public static Task<LoginResult?> FirebaseAuthGoogleLoginAsync(CancellationToken cancel = default) => LogInWithProviderAsync("GoogleLogin", LoginByFirebaseGoogleAsync,
        static token => Needed(Api.Migration.MigrateGoogleAsync(new MigrationProviderGoogleInfo { IdToken = token })),
        static token => Needed(Api.Migration.LinkGoogleAsync(new MigrationProviderGoogleInfo { IdToken = token })), cancel);

    public static Task<LoginResult?> FirebaseAuthAppleLoginAsync(CancellationToken cancel = default) => LogInWithProviderAsync("AppleLogin", LoginByFirebaseAppleAsync,
        static token => Needed(Api.Migration.MigrateAppleAsync(new MigrationProviderAppleInfo { IdToken = token })),
        static token => Needed(Api.Migration.LinkAppleAsync(new MigrationProviderAppleInfo { IdToken = token })), cancel);

    public static Task<TarnLoginResult> LoginByFirebaseGoogleAsync() => AskPlatform(static () => TarnSdk.Auth.LoginByFirebaseGoogleAsync());

    public static Task<TarnLoginResult> LinkFirebaseGoogleAsync() => AskPlatform(static () => TarnSdk.Auth.LinkFirebaseGoogleAsync());

    public static Task<TarnLoginResult> LoginByFirebaseAppleAsync() => AskPlatform(static () => TarnSdk.Auth.LoginByFirebaseAppleAsync());

    public static Task<TarnLoginResult> LinkFirebaseAppleAsync() => AskPlatform(static () => TarnSdk.Auth.LinkFirebaseAppleAsync());

    public static Task UnlinkFirebaseGoogleAsync() => Attempt("UnlinkFirebaseGoogle", static () => TarnSdk.Auth.UnlinkFirebaseGoogleAsync());

    public static Task UnlinkFirebaseAppleAsync() => Attempt("UnlinkFirebaseApple", static () => TarnSdk.Auth.UnlinkFirebaseAppleAsync());

    /// <summary>Switches to an existing account, by its player id and transfer password.</summary>
    /// <returns>Null if id and password don't match.</returns>
    public static async Task<LoginResult?> PasswordLoginAsync(string userid, string password, CancellationToken cancel = default)
    {
        if (tarnLoginInfo is null)
            await FirebaseAuthGuestLoginAsync(cancel);
        var found = await Needed(Api.Migration.MigratePasswordAsync(userid, password));
        return found.Success ? await AdoptAsync(found, cancel) : null;
    }

    /// <summary>Sets the transfer password, which opens the account on another device, together with the player id.</summary>
    /// <returns>Whether the server accepted the password.</returns>
    public static Task<bool> SetPasswordAsync(string password) => Attempt(nameof(SetPasswordAsync), async () =>
    {
        await Needed(Api.Migration.SetPasswordAsync(password));
        return true;
    });

    /// <summary>Requests a new custom token for the current player and stores it on this device.</summary>
    public static async Task RenewCustomTokenAsync(string userid, string password)
    {
        var found = await Needed(Api.Migration.MigratePasswordAsync(userid, password));
        if (found.Success && await TradeAsync(found.OnetimeToken) is { Length: > 0 } token)
            KeepCustomToken(firebaseCustomToken = token);
    }

    /// <summary>Signs out of Google, so that the next sign-in shows the account picker.</summary>
    public static Task ForgetGoogleAsync() => Attempt("ForgetGoogle", static async () =>
    {
        await VeyGoogle.LogoutAsync();
        return true;
    });

    public static Task LogoutAsync() => Attempt("Logout", static async () =>
    {
        await TarnSdk.Auth.LogoutByFirebaseAsync();
        VeyLogger.Info("Logout Success");
        return true;
    });

    public static void FirebaseAuthLogout()
    {
        LogoutAsync().Forget();
        ForgetLogin();
    }

    public static void ForgetLogin()
    {
        ApiBase<Api>.SetAuthToken("");
        (firebaseIdToken, firebaseCustomToken, tarnLoginInfo) = ("", "", null);
        DeleteFirebaseCustomToken();
    }

    /// <summary>
    /// Signs in with a Google or Apple account. If the account already has a player, the device switches to that
    /// player. Otherwise, the account is linked to the current player.
    /// </summary>
    private static async Task<LoginResult?> LogInWithProviderAsync(
        string name, Func<Task<TarnLoginResult>> logIn, Func<string, Task<MigrationMigrateResponse>> find,
        Func<string, Task<MigrationLinkResponse>> link, CancellationToken cancel)
    {
        LoginWasCancelled = LoginMetFullDisk = false;
        if (IsCreatedUser())
            await ExecuteAsync(true, cancel);
        TarnLoginResult platform;
        try
        {
            platform = await logIn();
        }
        catch (Exception error) when (LocalServices.IsDiskFull(error))
        {
            (LoginMetFullDisk, platform) = (true, new TarnLoginResult(false, error.GetType().Name, null));
        }
        cancel.ThrowIfCancellationRequested();
        LoginWasCancelled = platform.Error == nameof(VeyCancelException);
        if (!platform.isSuccess)
        {
            Log.Error(Tag, LoginWasCancelled ? "사용자에 의해 취소되었습니다." : $"{name} - {platform.Error}");
            if (!TarnSdk.Auth.IsLogin)
                await FirebaseAuthGuestLoginAsync(cancel); // the attempt logged the guest out of the platform, and purchases need that login
            return null;
        }
        var token = tarnLoginInfo!.tarn_AccToken;
        var found = await find(token);
        if (!string.IsNullOrEmpty(found.LinkedUserId))
            return found.LinkedUserId == Player.UID
                ? new LoginResult(null, await LogInAsync(cancel)) // already linked, but this device had lost that information
                : await AdoptAsync(found, cancel);
        var login = await LogInAsync(cancel);
        var linked = await link(token);
        if (!linked.Success) // the account belongs to another player: switch to that one at the next start
            KeepCustomToken((await Needed(Api.Migration.ExecuteAsync(linked.OnetimeToken, token))).Token);
        return new LoginResult(null, login);
    }

    /// <summary>Switches the device to another player. If the login fails, the current player stays logged in.</summary>
    private static async Task<LoginResult?> AdoptAsync(MigrationMigrateResponse found, CancellationToken cancel)
    {
        if (await TradeAsync(found.OnetimeToken) is not { Length: > 0 } token)
            return null;
        var before = firebaseCustomToken;
        firebaseCustomToken = token;
        try
        {
            var login = await LogInAsync(cancel);
            KeepCustomToken(token);
            return new LoginResult(found, login);
        }
        catch
        {
            firebaseCustomToken = before;
            throw;
        }
    }

    /// <returns>The permanent custom token in exchange for a one-time token; empty if there is none.</returns>
    private static async Task<string> TradeAsync(string onetimeToken) => string.IsNullOrEmpty(onetimeToken) ? ""
        : (await Needed(Api.Migration.ExecuteAsync(onetimeToken, tarnLoginInfo?.tarn_AccToken ?? NoPlatform))).Token;
}
