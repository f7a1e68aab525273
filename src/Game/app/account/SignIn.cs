using Qel.Common.Network;
using Qel.Network;
using Vey.Engine;
using Vey.Engine.Tarn;

namespace HVT;

/// <summary>
/// Sign-in at startup: connects to the services, finds or creates the account, and logs in. Needs no input from the
/// player, even if the device has lost either the sign-in or the custom token.
/// </summary>
public static class SignIn
{
    private const double WarmupTimeoutSeconds = 10;

    // Held during a sign-in, because the sign-in of a canceled startup may still be running when the next startup begins.
    private static VeyAsyncLock s_signInLock = new();
    private static Task<bool> s_purchaseConfirmationTask = Task.FromResult(true);

    /// <summary>Connects to the services and makes sure that an account exists.</summary>
    public static async Task ConnectAsync()
    {
        using var signInLock = await s_signInLock.LockAsync();
        await LocalServices.WaitUntilReadyAsync(); // if the data folder can't be used, shows an error and lets the player retry
        ApiBase<Api>.SetDefaultErrorHandler(new ApiErrorHandler_HVT());
        if (NetSettings.Current.Endpoint.Length > 0)
            await WarmUpConnectionAsync();
        DevelopmentBuild.EnablePlatformLog();
        await QelHelper.HelperInit(TarnSettings.AppId.ToString());
        if (QelHelper.maintenanceInfo is not { InMaintenance: true })
            s_purchaseConfirmationTask = ConfirmPendingPurchasesAsync();
    }

    /// <returns>False if the login failed.</returns>
    public static async Task<bool> LogInAsync()
    {
        using var signInLock = await s_signInLock.LockAsync();
        QelHelper.tarnLoginInfo = null; // clear the previous login: if the new one fails, the player isn't logged in
        var loginType = GameManager.Instance.LoginType.Value;
        if (loginType == ELoginType.None || !await AutoLogin())
        {
            // If the player uses a Google or Apple account, don't fall back to a guest login: that would sign out the account.
            var hasProviderAccount = loginType is ELoginType.Google or ELoginType.Apple && QelHelper.auth!.CurrentUser is { IsAnonymous: false };
            if (!await (hasProviderAccount ? LogInWithProviderAsync(loginType) : LogInAsGuestAsync(isNew: loginType == ELoginType.None)))
                return false;
        }
        await QelHelper.masterFileDownloadTask;
        if (await QelHelper.FinishAccountDeletionsAsync())
            GameManager.ShowNotice("outgame_setting_social_account_delete_title", "outgame_setting_social_account_delete_success");
        await LocalServices.ReportLostProgressAsync();
        if (!await s_purchaseConfirmationTask) // awaited here: the mail is loaded next and has to contain the purchased items
            GameManager.ShowNotice("ui_popup_error_title", "error_platform");
        return true;
    }

    /// <summary>Acquires the sign-in lock. All code that changes the signed-in user must hold this lock.</summary>
    public static Task<VeyAsyncLock.Handler> LockAsync() => s_signInLock.LockAsync();

    /// <summary>Logs a guest back in to the platform service after a failed sign-in with Google or Apple.</summary>
    /// <returns>Whether the guest is logged in again.</returns>
    public static async Task<bool> RestoreGuestLoginAsync()
    {
        using var signInLock = await LockAsync();
        return GameManager.Instance.LoginType.Value == ELoginType.Guest && await QelHelper.FirebaseAuthGuestLoginAsync() is not null;
    }

    internal static void Reload() => (s_signInLock, s_purchaseConfirmationTask) = (new VeyAsyncLock(), Task.FromResult(true));

    public static void StorePlayerIds(QelHelper.LoginResult login)
    {
        Player.UID = GetPlayerId(login);
        Player.TarnID = QelHelper.tarnLoginInfo?.tarn_MemberID ?? "";
        TrackingEventManager.Instance.SendTrackingEventDefault(AFDefaultEventType.af_login);
    }

    private static string GetPlayerId(QelHelper.LoginResult login) =>
        login.MigrateResponse?.LinkedUserId is { Length: > 0 } linkedPlayerId ? linkedPlayerId : login.AuthLoginResponse?.UserPublic?.PublicUserId ?? "";

    private static async Task<bool> AutoLogin()
    {
        if (!await QelHelper.AutoLoginByFirebaseAsync())
            return false;
        StorePlayerIds(new QelHelper.LoginResult(null, await QelHelper.LogInAsync()));
        return true;
    }

    /// <summary>
    /// Logs in with the Google or Apple account that is still signed in, if the platform service no longer recognizes this
    /// device.
    /// </summary>
    private static async Task<bool> LogInWithProviderAsync(ELoginType type)
    {
        var platformLogin = await (type == ELoginType.Google ? QelHelper.LinkFirebaseGoogleAsync() : QelHelper.LinkFirebaseAppleAsync());
        if (platformLogin.isSuccess)
            StorePlayerIds(new QelHelper.LoginResult(null, await QelHelper.LogInAsync()));
        return platformLogin.isSuccess;
    }

    private static async Task<bool> LogInAsGuestAsync(bool isNew)
    {
        var tracking = TrackingEventManager.Instance;
        if (isNew)
        {
            tracking.SendTrackingEventDefault(AFDefaultEventType.af_app_opened);
            tracking.SendTrackingEventNRU(NRUEventTrackingType.NRU_01_frist_loading);
        }
        if (await QelHelper.FirebaseAuthGuestLoginAsync() is not { } login)
            return false;
        await TransferPassword.EnsureExistsAsync(GetPlayerId(login));
        if (isNew)
        {
            tracking.SendTrackingEventDefault(AFDefaultEventType.af_complete_registration);
            tracking.SendTrackingEventNRU(NRUEventTrackingType.NRU_02_tarn_login);
        }
        StorePlayerIds(login);
        var manager = GameManager.Instance;
        (manager.LoginType.Value, manager.GuestId.Value) = (ELoginType.Guest, Player.UID);
        return true;
    }

    /// <summary>
    /// Opens the connection to the game server, with a timeout. Errors are only logged: the next call reports them.
    /// </summary>
    private static async Task WarmUpConnectionAsync()
    {
        using var timeout = new CancellationTokenSource(TimeSpan.FromSeconds(WarmupTimeoutSeconds));
        try
        {
            await Api.WarmupAsync(timeout.Token);
        }
        catch (Exception e)
        {
            Log.Warning("API", $"The game server does not answer yet: {e.Message}");
        }
    }

    /// <summary>Confirms the pending purchases of earlier sessions, unless the platform service is under maintenance.</summary>
    /// <returns>False if the platform service didn't answer.</returns>
    private static async Task<bool> ConfirmPendingPurchasesAsync()
    {
        try
        {
            var maintenance = await TarnSdk.Inspection.CheckAsync();
            VeyLogger.Info($"[Tarn-CheckAsync] Success\n{maintenance}");
            if (!maintenance.Inspection || maintenance.Evasion == "Y")
                await QelHelper.ConfirmPendingPurchaseAsync();
            return true;
        }
        catch (Exception error)
        {
            VeyLogger.Error($"[Tarn-CheckAsync][{error.GetType().Name}]\n{error.Message}");
            return false;
        }
    }
}
