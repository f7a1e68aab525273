using System.Globalization;
using Qel.Common.Network;
using Qel.Network;
using Vey.Engine;
using Vey.Engine.Tarn;

namespace HVT;

/// <summary>
/// The way in at the start: connection, account, login. A player without an account gets one and notices nothing; whoever
/// had one comes back to it, also when this device has lost half of what it knew.
/// </summary>
public static class SignIn
{
    private const double WarmupSeconds = 10;

    // A start-up that was given up may still be at work: the next one goes on from where it ends.
    private static VeyAsyncLock s_turn = new();
    private static Task<bool> s_purchases = Task.FromResult(true);

    /// <summary>Finds the services, and makes sure that there is an account.</summary>
    public static async Task ConnectAsync()
    {
        using var turn = await s_turn.LockAsync();
        await LocalServices.ReadyAsync(); // asks the player to mend a folder that refuses
        ApiBase<Api>.SetDefaultErrorHandler(new ApiErrorHandler_HVT());
        if (NetSettings.Current.Endpoint.Length > 0)
            await Warmup();
        DevelopmentBuild.LogPlatform();
        await QelHelper.HelperInit(TarnSettings.AppId.ToString(CultureInfo.InvariantCulture));
        if (QelHelper.maintenanceInfo is not { InMaintenance: true })
            s_purchases = SettlePurchases();
    }

    /// <returns>False when nobody was let in.</returns>
    public static async Task<bool> LogInAsync()
    {
        using var turn = await s_turn.LockAsync();
        QelHelper.tarnLoginInfo = null; // that of an earlier login would pass for this one's
        var before = GameManager.Instance.LoginType.Value;
        if (before == ELoginType.None || !await AutoLogin())
        {
            // A guest's sign-up would sign out whoever came with an account, and a lost connection is no reason for that.
            var isKnown = before is ELoginType.Google or ELoginType.Apple && QelHelper.auth!.CurrentUser is { IsAnonymous: false };
            if (!await (isKnown ? ProviderLogin(before) : GuestLogin(isNew: before == ELoginType.None)))
                return false;
        }
        await QelHelper.masterUpdate;
        if (await QelHelper.FinishLeavingAsync())
            GameManager.Notice("outgame_setting_social_account_delete_title", "outgame_setting_social_account_delete_success");
        await LocalServices.TellWhatWasLost();
        if (!await s_purchases) // else their goods are in the mail by now, which is read next
            GameManager.Notice("ui_popup_error_title", "error_platform");
        return true;
    }

    /// <summary>For whoever else changes who is signed in: a start-up waits until that has ended.</summary>
    public static Task<VeyAsyncLock.Handler> TakeTurn() => s_turn.LockAsync();

    /// <summary>For a guest whom the platform has let go of, and who could not return to it at once.</summary>
    /// <returns>Whether it knows him again.</returns>
    public static async Task<bool> BringGuestBack()
    {
        using var turn = await TakeTurn();
        return GameManager.Instance.LoginType.Value == ELoginType.Guest && await QelHelper.FirebaseAuthGuestLoginAsync() is not null;
    }

    internal static void Reload() => (s_turn, s_purchases) = (new VeyAsyncLock(), Task.FromResult(true));

    /// <summary>Notes whose game this is.</summary>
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

    /// <summary>The platform does not know this device any more, but the sign-in service still does.</summary>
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

    /// <summary>A server that does not answer must not hold the title for ever: the next call will say what is wrong.</summary>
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

    /// <summary>Closes what an earlier run had paid for, unless the platform is shut. Nobody waits for it but the mail.</summary>
    /// <returns>False when the platform did not say whether it is open.</returns>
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
