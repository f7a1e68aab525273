using System.Globalization;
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
    private const double WarmupSeconds = 10;

    // Held during sign-in: a canceled startup may still be running when the next one begins.
    private static VeyAsyncLock s_turn = new();
    private static Task<bool> s_purchases = Task.FromResult(true);

    /// <summary>Connects to the services and makes sure that an account exists.</summary>
    public static async Task ConnectAsync()
    {
        using var turn = await s_turn.LockAsync();
        await LocalServices.ReadyAsync(); // if the data folder can't be used, asks the player to fix that
        ApiBase<Api>.SetDefaultErrorHandler(new ApiErrorHandler_HVT());
        if (NetSettings.Current.Endpoint.Length > 0)
            await Warmup();
        DevelopmentBuild.LogPlatform();
        await QelHelper.HelperInit(TarnSettings.AppId.ToString(CultureInfo.InvariantCulture));
        if (QelHelper.maintenanceInfo is not { InMaintenance: true })
            s_purchases = SettlePurchases();
    }

    /// <returns>False if the login failed.</returns>
    public static async Task<bool> LogInAsync()
    {
        using var turn = await s_turn.LockAsync();
        QelHelper.tarnLoginInfo = null; // otherwise an earlier login would be mistaken for the result of this one
        var before = GameManager.Instance.LoginType.Value;
        if (before == ELoginType.None || !await AutoLogin())
        {
            // Don't log in as a guest after a mere connection error: that would sign out the Google or Apple account.
            var isKnown = before is ELoginType.Google or ELoginType.Apple && QelHelper.auth!.CurrentUser is { IsAnonymous: false };
            if (!await (isKnown ? ProviderLogin(before) : GuestLogin(isNew: before == ELoginType.None)))
                return false;
        }
        await QelHelper.masterUpdate;
        if (await QelHelper.FinishLeavingAsync())
            GameManager.Notice("outgame_setting_social_account_delete_title", "outgame_setting_social_account_delete_success");
        await LocalServices.TellWhatWasLost();
        if (!await s_purchases) // awaited here: the mail is loaded next and has to contain the purchased items
            GameManager.Notice("ui_popup_error_title", "error_platform");
        return true;
    }

    /// <summary>Locks the sign-in. Must be held by everything that changes the signed-in user.</summary>
    public static Task<VeyAsyncLock.Handler> TakeTurn() => s_turn.LockAsync();

    /// <summary>Logs a guest back in to the platform after a failed sign-in with Google or Apple.</summary>
    /// <returns>Whether the guest is logged in again.</returns>
    public static async Task<bool> BringGuestBack()
    {
        using var turn = await TakeTurn();
        return GameManager.Instance.LoginType.Value == ELoginType.Guest && await QelHelper.FirebaseAuthGuestLoginAsync() is not null;
    }

    internal static void Reload() => (s_turn, s_purchases) = (new VeyAsyncLock(), Task.FromResult(true));

    public static void Remember(QelHelper.LoginResult login)
    {
        Player.UID = IdOf(login);
        Player.TarnID = QelHelper.tarnLoginInfo?.tarn_MemberID ?? "";
        TrackingEventManager.Instance.SendTrackingEventDefault(AFDefaultEventType.af_login);
    }

    private static string IdOf(QelHelper.LoginResult login) =>
        login.MigrateResponse?.LinkedUserId is { Length: > 0 } adopted ? adopted : login.AuthLoginResponse?.UserPublic?.PublicUserId ?? "";

    private static async Task<bool> AutoLogin()
    {
        if (!await QelHelper.AutoLoginByFirebaseAsync())
            return false;
        Remember(new QelHelper.LoginResult(null, await QelHelper.LogInAsync()));
        return true;
    }

    /// <summary>
    /// Logs in with the Google or Apple account that is still signed in, if the platform no longer recognizes this
    /// device.
    /// </summary>
    private static async Task<bool> ProviderLogin(ELoginType type)
    {
        var platform = await (type == ELoginType.Google ? QelHelper.LinkFirebaseGoogleAsync() : QelHelper.LinkFirebaseAppleAsync());
        if (platform.isSuccess)
            Remember(new QelHelper.LoginResult(null, await QelHelper.LogInAsync()));
        return platform.isSuccess;
    }

    private static async Task<bool> GuestLogin(bool isNew)
    {
        var count = TrackingEventManager.Instance;
        if (isNew)
        {
            count.SendTrackingEventDefault(AFDefaultEventType.af_app_opened);
            count.SendTrackingEventNRU(NRUEventTrackingType.NRU_01_frist_loading);
        }
        if (await QelHelper.FirebaseAuthGuestLoginAsync() is not { } login)
            return false;
        await TransferPassword.Ensure(IdOf(login));
        if (isNew)
        {
            count.SendTrackingEventDefault(AFDefaultEventType.af_complete_registration);
            count.SendTrackingEventNRU(NRUEventTrackingType.NRU_02_tarn_login);
        }
        Remember(login);
        var manager = GameManager.Instance;
        (manager.LoginType.Value, manager.GuestId.Value) = (ELoginType.Guest, Player.UID);
        return true;
    }

    /// <summary>
    /// Opens the connection to the game server, with a timeout. Errors are only logged: the next call reports them.
    /// </summary>
    private static async Task Warmup()
    {
        using var patience = new CancellationTokenSource(TimeSpan.FromSeconds(WarmupSeconds));
        try
        {
            await Api.WarmupAsync(patience.Token);
        }
        catch (Exception e)
        {
            Log.Warning("API", $"The game server does not answer yet: {e.Message}");
        }
    }

    /// <summary>Confirms open purchases of earlier runs, unless the platform is under maintenance.</summary>
    /// <returns>False if the platform didn't answer.</returns>
    private static async Task<bool> SettlePurchases()
    {
        try
        {
            var notice = await TarnSdk.Inspection.CheckAsync();
            VeyLogger.Info($"[Tarn-CheckAsync] Success\n{notice}");
            if (!notice.Inspection || notice.Evasion == "Y")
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
