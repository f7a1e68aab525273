namespace HVT;

/// <summary>Account actions of the settings screen: sign in, link a provider, log out, delete.</summary>
public sealed partial class GameManager
{
    /// <summary>Preferences that belong to the player and are deleted on logout.</summary>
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

    /// <summary>Links this device's guest account to a Google or Apple account.</summary>
    public async Task LinkFederation(ELoginType federation)
    {
        if (!DeviceProfile.Current.IsMobile || LoginType.Value != ELoginType.Guest || QelHelper.tarnLoginInfo is null || federation is not (ELoginType.Google or ELoginType.Apple))
            return;
        // Create the transfer password first: it brings back the guest if the player declines to switch accounts.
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
            // Store the guest's token until the player has chosen: if the game is closed now, it restarts as the guest.
            QelHelper.KeepCustomToken(guest);
            LoginType.Value = ELoginType.Guest;
            if (!IsOver)
                ShowPopup_AlreadyExistLinkedAccount(federation);
        }
    }

    /// <summary>Logs the guest back in after the player declined to switch accounts.</summary>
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

    /// <summary>Logs out and clears everything that this device stores about the player.</summary>
    public async Task<bool> LogoutInternal()
    {
        Player.Leave(); // first, because background work must not write to an account that is being closed
        await Covered(static async () =>
        {
            await QelHelper.LogoutAsync();
            return true;
        });
        ForgetAccount();
        return true;
    }

    /// <summary>Clears the login. The next start creates a new guest.</summary>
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
            return; // the game has restarted; its login finishes the deletion if necessary
        if (isGone)
            ShowPopup_DeleteSuccess();
        else if (QelHelper.Leavers.Contains(Player.UID))
            await TellAndRestart("error_start"); // a later login finishes the deletion
        else if (!QelHelper.LoginWasCancelled)
            ShowPopup_DeleteFail();
    }

    private async Task<QelHelper.LoginResult?> ProviderLogin(ELoginType type, Func<Task<QelHelper.LoginResult?>> logIn)
    {
        if (!DeviceProfile.Current.IsMobile)
            return null;
        // Hold the save lock while logging in: a save could otherwise end up in the new player's account.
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

    /// <summary>Deletes the previous player's interrupted battle, notifications and UI preferences.</summary>
    private static void ForgetRun()
    {
        IngamePlayer.Data.RemoveData();
        NotificationManager_HVT.Instance.Clear();
        foreach (var key in s_ownKeys)
            Preferences.Delete(key);
        AlertManager.Forget();
    }

    /// <summary>Blocks input and other sign-ins while an operation runs. Returns default if it fails.</summary>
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
