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
    public static bool WasLoginCanceled { get; private set; }

    /// <summary>Whether the last sign-in with Google or Apple failed because the disk is full.</summary>
    public static bool WasDiskFullAtLogin { get; private set; }

    public static Task<LoginResult?> FirebaseAuthGoogleLoginAsync(CancellationToken cancel = default) => LogInWithProviderAsync("GoogleLogin", LoginByFirebaseGoogleAsync,
        static token => RequireResponseAsync(Api.Migration.MigrateGoogleAsync(new MigrationProviderGoogleInfo { IdToken = token })),
        static token => RequireResponseAsync(Api.Migration.LinkGoogleAsync(new MigrationProviderGoogleInfo { IdToken = token })), cancel);

    public static Task<LoginResult?> FirebaseAuthAppleLoginAsync(CancellationToken cancel = default) => LogInWithProviderAsync("AppleLogin", LoginByFirebaseAppleAsync,
        static token => RequireResponseAsync(Api.Migration.MigrateAppleAsync(new MigrationProviderAppleInfo { IdToken = token })),
        static token => RequireResponseAsync(Api.Migration.LinkAppleAsync(new MigrationProviderAppleInfo { IdToken = token })), cancel);

    public static Task<TarnLoginResult> LoginByFirebaseGoogleAsync() => LogInToPlatformAsync(static () => TarnSdk.Auth.LoginByFirebaseGoogleAsync());

    public static Task<TarnLoginResult> LinkFirebaseGoogleAsync() => LogInToPlatformAsync(static () => TarnSdk.Auth.LinkFirebaseGoogleAsync());

    public static Task<TarnLoginResult> LoginByFirebaseAppleAsync() => LogInToPlatformAsync(static () => TarnSdk.Auth.LoginByFirebaseAppleAsync());

    public static Task<TarnLoginResult> LinkFirebaseAppleAsync() => LogInToPlatformAsync(static () => TarnSdk.Auth.LinkFirebaseAppleAsync());

    public static Task UnlinkFirebaseGoogleAsync() => TryCallAsync("UnlinkFirebaseGoogle", static () => TarnSdk.Auth.UnlinkFirebaseGoogleAsync());

    public static Task UnlinkFirebaseAppleAsync() => TryCallAsync("UnlinkFirebaseApple", static () => TarnSdk.Auth.UnlinkFirebaseAppleAsync());

    /// <summary>Switches to an existing account, by its player id and transfer password.</summary>
    /// <returns>Null if id and password don't match.</returns>
    public static async Task<LoginResult?> PasswordLoginAsync(string userid, string password, CancellationToken cancel = default)
    {
        if (tarnLoginInfo is null)
            await FirebaseAuthGuestLoginAsync(cancel);
        var migration = await RequireResponseAsync(Api.Migration.MigratePasswordAsync(userid, password));
        return migration.Success ? await SwitchPlayerAsync(migration, cancel) : null;
    }

    /// <summary>Sets the transfer password, which opens the account on another device, together with the player id.</summary>
    /// <returns>Whether the server accepted the password.</returns>
    public static Task<bool> SetPasswordAsync(string password) => TryCallAsync(nameof(SetPasswordAsync), async () =>
    {
        await RequireResponseAsync(Api.Migration.SetPasswordAsync(password));
        return true;
    });

    /// <summary>Requests a new custom token for the current player and stores it on this device.</summary>
    public static async Task RenewCustomTokenAsync(string userid, string password)
    {
        var migration = await RequireResponseAsync(Api.Migration.MigratePasswordAsync(userid, password));
        if (migration.Success && await ExchangeTokenAsync(migration.OnetimeToken) is { Length: > 0 } token)
            SaveCustomToken(firebaseCustomToken = token);
    }

    /// <summary>Signs out of Google, so that the next sign-in shows the account picker.</summary>
    public static Task SignOutOfGoogleAsync() => TryCallAsync("GoogleLogout", static async () =>
    {
        await VeyGoogle.LogoutAsync();
        return true;
    });

    public static Task LogoutAsync() => TryCallAsync("Logout", static async () =>
    {
        await TarnSdk.Auth.LogoutByFirebaseAsync();
        VeyLogger.Info("Logout Success");
        return true;
    });

    public static void FirebaseAuthLogout()
    {
        LogoutAsync().Forget();
        ClearLogin();
    }

    public static void ClearLogin()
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
        string name, Func<Task<TarnLoginResult>> logIn, Func<string, Task<MigrationMigrateResponse>> migrate,
        Func<string, Task<MigrationLinkResponse>> link, CancellationToken cancel)
    {
        WasLoginCanceled = WasDiskFullAtLogin = false;
        if (IsCreatedUser())
            await ExecuteAsync(true, cancel);
        TarnLoginResult platformLogin;
        try
        {
            platformLogin = await logIn();
        }
        catch (Exception error) when (LocalServices.IsDiskFull(error))
        {
            (WasDiskFullAtLogin, platformLogin) = (true, new TarnLoginResult(false, error.GetType().Name, null));
        }
        cancel.ThrowIfCancellationRequested();
        WasLoginCanceled = platformLogin.Error == nameof(VeyCancelException);
        if (!platformLogin.isSuccess)
        {
            Log.Error(Tag, WasLoginCanceled ? "사용자에 의해 취소되었습니다." : $"{name} - {platformLogin.Error}");
            // The failed sign-in may have logged the guest out of the platform service, but purchases need that login.
            if (!TarnSdk.Auth.IsLogin)
                await FirebaseAuthGuestLoginAsync(cancel);
            return null;
        }
        var token = tarnLoginInfo!.tarn_AccToken;
        var migration = await migrate(token);
        if (!string.IsNullOrEmpty(migration.LinkedUserId))
            return migration.LinkedUserId == Player.UID
                ? new LoginResult(null, await LogInAsync(cancel)) // the account is already linked to the current player
                : await SwitchPlayerAsync(migration, cancel);
        var login = await LogInAsync(cancel);
        var linkResponse = await link(token);
        if (!linkResponse.Success) // Google or Apple account of another player: switch to that player at the next start
            SaveCustomToken((await RequireResponseAsync(Api.Migration.ExecuteAsync(linkResponse.OnetimeToken, token))).Token);
        return new LoginResult(null, login);
    }

    /// <summary>Switches the device to another player. If the login fails, the current player stays logged in.</summary>
    private static async Task<LoginResult?> SwitchPlayerAsync(MigrationMigrateResponse migration, CancellationToken cancel)
    {
        if (await ExchangeTokenAsync(migration.OnetimeToken) is not { Length: > 0 } token)
            return null;
        var previousToken = firebaseCustomToken;
        firebaseCustomToken = token;
        try
        {
            var login = await LogInAsync(cancel);
            SaveCustomToken(token);
            return new LoginResult(migration, login);
        }
        catch
        {
            firebaseCustomToken = previousToken;
            throw;
        }
    }

    /// <returns>The permanent custom token in exchange for a one-time token; empty if there is none.</returns>
    private static async Task<string> ExchangeTokenAsync(string onetimeToken) => string.IsNullOrEmpty(onetimeToken) ? ""
        : (await RequireResponseAsync(Api.Migration.ExecuteAsync(onetimeToken, tarnLoginInfo?.tarn_AccToken ?? NoPlatformToken))).Token;
}
