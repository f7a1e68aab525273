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

/// <summary>Accounts of providers, the way back to an older account, and the way out.</summary>
public static partial class QelHelper
{
    /// <summary>The player himself ended the last sign-in with an account, or the one that its deletion asks for.</summary>
    public static bool LoginWasCancelled { get; private set; }

    /// <summary>The last sign-in with an account found no room on the disk. The player can mend that.</summary>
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

    /// <summary>Takes over an account by its id and transfer password.</summary>
    /// <returns>Null when they don't belong together.</returns>
    public static async Task<LoginResult?> PasswordLoginAsync(string userid, string password, CancellationToken cancel = default)
    {
        if (tarnLoginInfo is null)
            await FirebaseAuthGuestLoginAsync(cancel);
        var found = await Needed(Api.Migration.MigratePasswordAsync(userid, password));
        return found.Success ? await AdoptAsync(found, cancel) : null;
    }

    /// <summary>With it and the player's id the account can be taken to another device.</summary>
    /// <returns>Whether the server knows it now.</returns>
    public static Task<bool> SetPasswordAsync(string password) => Attempt(nameof(SetPasswordAsync), async () =>
    {
        await Needed(Api.Migration.SetPasswordAsync(password));
        return true;
    });

    /// <summary>Asks the game server for another name of the player who is logged in, to keep on this device.</summary>
    public static async Task RenewCustomTokenAsync(string userid, string password)
    {
        var found = await Needed(Api.Migration.MigratePasswordAsync(userid, password));
        if (found.Success && await TradeAsync(found.OnetimeToken) is { Length: > 0 } token)
            KeepCustomToken(firebaseCustomToken = token);
    }

    /// <summary>Google shows its accounts at the next try, and does not bring this one again.</summary>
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

    /// <summary>This device knows nobody any more.</summary>
    public static void ForgetLogin()
    {
        ApiBase<Api>.SetAuthToken("");
        (firebaseIdToken, firebaseCustomToken, tarnLoginInfo) = ("", "", null);
        DeleteFirebaseCustomToken();
    }

    /// <summary>
    /// A provider's account that has a player brings this device to them. One that is new to the game is tied to the
    /// player who is here.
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
                await FirebaseAuthGuestLoginAsync(cancel); // the platform had let go of the guest already, who could buy nothing any more
            return null;
        }
        var token = tarnLoginInfo!.tarn_AccToken;
        var found = await find(token);
        if (!string.IsNullOrEmpty(found.LinkedUserId))
            return found.LinkedUserId == Player.UID
                ? new LoginResult(null, await LogInAsync(cancel)) // tied already: only this device had forgotten it
                : await AdoptAsync(found, cancel);
        var login = await LogInAsync(cancel);
        var linked = await link(token);
        if (!linked.Success) // who they are changes with the next start
            KeepCustomToken((await Needed(Api.Migration.ExecuteAsync(linked.OnetimeToken, token))).Token);
        return new LoginResult(null, login);
    }

    /// <summary>Makes this device another player's. Until that one is let in, it stays whose it was.</summary>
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

    /// <returns>The lasting name of the player for whom the one-time token stands; empty when it stands for nobody.</returns>
    private static async Task<string> TradeAsync(string onetimeToken) => string.IsNullOrEmpty(onetimeToken) ? ""
        : (await Needed(Api.Migration.ExecuteAsync(onetimeToken, tarnLoginInfo?.tarn_AccToken ?? NoPlatform))).Token;
}
