namespace HVT;

/// <summary>Account actions of the settings screen: sign in, link a provider, log out, delete.</summary>
public sealed partial class GameManager
{
    /// <summary>Preferences that belong to the player, not to the device. Deleted on logout.</summary>
    private static readonly string[] s_playerPreferenceKeys = [PlayerChallenge_Survival.SelectedStepPreferenceKey, PlayerStage.SelectedStagePreferenceKey, "CustomAlerts", "time_diff"];

    public Task<QelHelper.LoginResult?> GoogleLoginAsync() => LogInWithProviderAsync(ELoginType.Google, () => QelHelper.FirebaseAuthGoogleLoginAsync(_cancellation.Token));

    public Task<QelHelper.LoginResult?> AppleLoginAsync() => LogInWithProviderAsync(ELoginType.Apple, () => QelHelper.FirebaseAuthAppleLoginAsync(_cancellation.Token));

    public async Task<QelHelper.LoginResult?> GuestPasswordLogin(string guestId)
    {
        var login = await RunAccountOperationAsync(() => QelHelper.PasswordLoginAsync(guestId, TransferPassword.Current, _cancellation.Token));
        if (login is not null)
        {
            SignIn.StorePlayerIds(login);
            (LoginType.Value, GuestId.Value) = (ELoginType.Guest, guestId);
        }
        return login;
    }

    /// <summary>Links this device's guest account to a Google or Apple account.</summary>
    public async Task LinkFederation(ELoginType federation)
    {
        if (!DeviceProfile.Current.IsMobile || LoginType.Value != ELoginType.Guest || QelHelper.tarnLoginInfo is null || federation is not (ELoginType.Google or ELoginType.Apple))
            return;
        // Make sure that the guest has a transfer password. If the Google or Apple account already belongs to another player, the
        // sign-in below switches to that player, and only the password can log the guest back in.
        if (!await RunAccountOperationAsync(static () => TransferPassword.EnsureExistsAsync(Player.UID)))
        {
            ShowPopup_LinkFail();
            return;
        }
        var guestToken = QelHelper.firebaseCustomToken;
        var login = federation == ELoginType.Google ? await GoogleLoginAsync() : await AppleLoginAsync();
        if (login is null)
        {
            if (QelHelper.WasDiskFullAtLogin)
                ShowNotice("outgame_setting_title", "ui_popup_error_disk_full");
            else if (!QelHelper.WasLoginCanceled)
                ShowPopup_LinkFail();
        }
        else if (login.MigrateResponse is null)
            ShowPopup_LinkSuccess();
        else
        {
            // Store the guest's token until the player decides whether to switch accounts: if the game is closed now,
            // it restarts as the guest.
            QelHelper.SaveCustomToken(guestToken);
            LoginType.Value = ELoginType.Guest;
            if (!HasEnded)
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
        await QelHelper.SignOutOfGoogleAsync();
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
        Player.EndSession(); // stop background work first: it must not write to an account that is being logged out
        await RunAccountOperationAsync(static async () =>
        {
            await QelHelper.LogoutAsync();
            return true;
        });
        ClearStoredAccount();
        return true;
    }

    /// <summary>Deletes the account data stored on this device. The next start creates a new guest account.</summary>
    internal void ClearStoredAccount()
    {
        QelHelper.ClearLogin();
        TransferPassword.Delete();
        ClearLocalPlayerData();
        LoginType.Value = ELoginType.None;
        GuestId.Value = "";
        IsFirstLogin.Value = true;
        ShownGuidePageCount.Value = 0;
    }

    public async Task DeleteAccount()
    {
        if (!await ShowPopup_DeleteConfirmation())
            return;
        var isDeleted = await RunAccountOperationAsync(static () => QelHelper.FirebaseAuthLeave(0)) && await LogoutInternal();
        if (HasEnded)
            return; // the game has restarted meanwhile: don't show the result of the deletion in the new session
        if (isDeleted)
            ShowPopup_DeleteSuccess();
        else if (QelHelper.PendingDeletionIds.Contains(Player.UID))
            await ShowErrorAndRestart("error_start"); // a later login finishes the deletion
        else if (!QelHelper.WasLoginCanceled)
            ShowPopup_DeleteFail();
    }

    private async Task<QelHelper.LoginResult?> LogInWithProviderAsync(ELoginType type, Func<Task<QelHelper.LoginResult?>> logIn)
    {
        if (!DeviceProfile.Current.IsMobile)
            return null;
        // Hold the save lock while logging in: a save could otherwise end up in the new player's account.
        var login = await RunAccountOperationAsync(() => Player.DbContext.RunExclusive(async () =>
        {
            var login = await logIn();
            if (login?.MigrateResponse is not null)
                Player.DbContext.Database.Close();
            return login;
        }));
        if (login is null)
            return null;
        SignIn.StorePlayerIds(login);
        LoginType.Value = type;
        return login;
    }

    /// <summary>Deletes the previous player's interrupted battle, notifications and UI preferences.</summary>
    private static void ClearLocalPlayerData()
    {
        IngamePlayer.Data.RemoveData();
        NotificationManager_HVT.Instance.Clear();
        foreach (var key in s_playerPreferenceKeys)
            Preferences.Delete(key);
        AlertManager.Clear();
    }

    /// <summary>Blocks input and other sign-ins while an operation runs. Returns default if the operation fails.</summary>
    private async Task<T?> RunAccountOperationAsync<T>(Func<Task<T?>> operation)
    {
        try
        {
            using var inputBlock = BlockInput();
            using var signInLock = await SignIn.LockAsync();
            return await operation();
        }
        catch (Exception error) when (!HasEnded)
        {
            Log.Error("GameManager", error);
            return default;
        }
    }
}
