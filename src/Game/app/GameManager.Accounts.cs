namespace HVT;

/// <summary>What the settings do with the player's account: sign in, tie it to a provider, leave it, delete it.</summary>
public sealed partial class GameManager
{
    /// <summary>What a logout takes along, beside the account itself.</summary>
    private static readonly string[] s_ownKeys = [PlayerChallenge_Survival.ChoicePreference, PlayerStage.ChoicePreference, "CustomAlerts", "time_diff"];

    public Task<QelHelper.LoginResult?> GoogleLoginAsync() => ProviderLogin(ELoginType.Google, () => QelHelper.FirebaseAuthGoogleLoginAsync(_life.Token));

    public Task<QelHelper.LoginResult?> AppleLoginAsync() => ProviderLogin(ELoginType.Apple, () => QelHelper.FirebaseAuthAppleLoginAsync(_life.Token));

    public async Task<QelHelper.LoginResult?> GuestPasswordLogin(string guestId)
    {
        var login = await Covered(() => QelHelper.PasswordLoginAsync(guestId, TransferPassword.Current, _life.Token));
        if (login is not null)
        {
            SignIn.Remember(login);
            (LoginType.Value, GuestId.Value) = (ELoginType.Guest, guestId);
        }
        return login;
    }

    /// <summary>Ties the guest of this device to an account of a provider.</summary>
    public async Task LinkFederation(ELoginType federation)
    {
        if (!DeviceProfile.Current.IsMobile || LoginType.Value != ELoginType.Guest || QelHelper.tarnLoginInfo is null || federation is not (ELoginType.Google or ELoginType.Apple))
            return;
        // The account may have a player already, and then this guest needs a way back.
        if (!await Covered(static () => TransferPassword.Ensure(Player.UID)))
        {
            ShowPopup_LinkFail();
            return;
        }
        var guest = QelHelper.firebaseCustomToken;
        var login = federation == ELoginType.Google ? await GoogleLoginAsync() : await AppleLoginAsync();
        if (login is null)
        {
            if (QelHelper.LoginMetFullDisk)
                Notice("outgame_setting_title", "ui_popup_error_disk_full");
            else if (!QelHelper.LoginWasCancelled)
                ShowPopup_LinkFail();
        }
        else if (login.MigrateResponse is null)
            ShowPopup_LinkSuccess();
        else
        {
            // Who closes the game instead of choosing is still the guest when he opens it again.
            QelHelper.KeepCustomToken(guest);
            LoginType.Value = ELoginType.Guest;
            if (!IsOver)
                ShowPopup_AlreadyExistLinkedAccount(federation);
        }
    }

    /// <summary>Back to the guest, whose account is still there.</summary>
    public async Task CancelFederationLink()
    {
        if (await GuestPasswordLogin(GuestId.Value) is null)
        {
            await HandleCriticalError("Guest account data recovery failed.", quit: true);
            return;
        }
        Player.DbContext.Database.Reopen();
        await QelHelper.ForgetGoogleAsync();
    }

    public async Task Logout()
    {
        if (await LogoutInternal())
            ShowPopup_LogoutSuccess();
        else
            ShowPopup_LogoutFail();
    }

    /// <summary>Leaves nothing of the player on this device.</summary>
    public async Task<bool> LogoutInternal()
    {
        Player.Leave(); // what still runs would write into an account that is closed, or no longer this device's
        await Covered(static async () =>
        {
            await QelHelper.LogoutAsync();
            return true;
        });
        ForgetAccount();
        return true;
    }

    /// <summary>The next start begins with a new guest.</summary>
    internal void ForgetAccount()
    {
        QelHelper.ForgetLogin();
        TransferPassword.Forget();
        ForgetRun();
        LoginType.Value = ELoginType.None;
        GuestId.Value = "";
        IsFirstLogin.Value = true;
        Lessons.Value = 0;
    }

    public async Task DeleteAccount()
    {
        if (!await ShowPopup_DeleteConfirmation())
            return;
        var isGone = await Covered(static () => QelHelper.FirebaseAuthLeave(0)) && await LogoutInternal();
        if (IsOver)
            return; // the next game has begun, and goes on with it if need be
        if (isGone)
            ShowPopup_DeleteSuccess();
        else if (QelHelper.Leavers.Contains(Player.UID))
            await TellAndRestart("error_start"); // a later start goes on with it
        else if (!QelHelper.LoginWasCancelled)
            ShowPopup_DeleteFail();
    }

    private async Task<QelHelper.LoginResult?> ProviderLogin(ELoginType type, Func<Task<QelHelper.LoginResult?>> logIn)
    {
        if (!DeviceProfile.Current.IsMobile)
            return null;
        // Nothing is saved meanwhile: the device may be another player's when the save arrives.
        var login = await Covered(() => Player.DbContext.TakeTurn(async () =>
        {
            var login = await logIn();
            if (login?.MigrateResponse is not null)
                Player.DbContext.Database.Close();
            return login;
        }));
        if (login is null)
            return null;
        SignIn.Remember(login);
        LoginType.Value = type;
        return login;
    }

    /// <summary>A fight that was left, reminders, and what screens remembered belong to the player who did it.</summary>
    private static void ForgetRun()
    {
        IngamePlayer.Data.RemoveData();
        NotificationManager_HVT.Instance.Clear();
        foreach (var key in s_ownKeys)
            Preferences.Delete(key);
        AlertManager.Forget();
    }

    /// <summary>Nobody touches anything meanwhile. What goes wrong counts as no result.</summary>
    private async Task<T?> Covered<T>(Func<Task<T?>> work)
    {
        try
        {
            using var cover = Cover();
            using var turn = await SignIn.TakeTurn();
            return await work();
        }
        catch (Exception error) when (!IsOver)
        {
            Log.Error("GameManager", error);
            return default;
        }
    }
}
