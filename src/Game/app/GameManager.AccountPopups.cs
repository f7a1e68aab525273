namespace HVT;

/// <summary>Pop-ups for signing in, logging out and deleting the account.</summary>
public sealed partial class GameManager
{
    private void ShowPopup_LinkFail() => ShowNotice("outgame_setting_title", "outgame_setting_social_account_login_failed");

    private void ShowPopup_LogoutFail() => ShowNotice("outgame_setting_title", "outgame_setting_social_account_logout_failed");

    private static void ShowPopup_DeleteFail() => Player.HandleError(EPlayerError._Unknown);

    private void ShowPopup_LinkSuccess() => ShowRestartPopup(ESocialPopupType.SuccessLogin);

    private void ShowPopup_LogoutSuccess() => ShowRestartPopup(ESocialPopupType.SuccessLogout);

    /// <summary>
    /// Asks whether to switch to the player that the Google or Apple account already has, or to continue as the guest.
    /// </summary>
    private void ShowPopup_AlreadyExistLinkedAccount(ELoginType federation)
    {
        var popup = ShowSocialPopup(ESocialPopupType.ConitnueLogin);
        popup.btn_continue.SetListener(() =>
        {
            UiManager.Pop(popup, true);
            QelHelper.SaveCustomToken(QelHelper.firebaseCustomToken);
            LoginType.Value = federation;
            ClearLocalPlayerData();
            Restart();
        });
        popup.btn_no.SetListener(() =>
        {
            UiManager.Pop(popup, true);
            CancelFederationLink().Forget();
        });
    }

    private async Task<bool> ShowPopup_DeleteConfirmation()
    {
        var popup = ShowSocialPopup(ESocialPopupType.DeleteID);
        popup.text_delete_center.Value = LocalizationManager.Format("label_farewell", Player.UID, Player.OutgamePlayer.Level);
        bool? answer = null;
        popup.btn_cancel.SetListener(() => Answer(false));
        popup.btn_idDelete.SetListener(() => Answer(true));
        await Async.Until(() => answer is not null, _cancellation.Token);
        return answer!.Value;

        void Answer(bool delete)
        {
            answer = delete;
            UiManager.Pop(popup, true);
        }
    }

    /// <summary>Confirms that the account was deleted. The only button restarts the game.</summary>
    private void ShowPopup_DeleteSuccess()
    {
        var popup = ShowNotice("outgame_setting_social_account_delete_title", "outgame_setting_social_account_delete_success");
        popup.RequireAnswer();
        popup.buttonOk.SetListener(Restart);
    }

    /// <summary>Shows a dialog whose button restarts the game, unless the game has restarted already.</summary>
    private void ShowRestartPopup(ESocialPopupType type)
    {
        if (!HasEnded)
            ShowSocialPopup(type).btn_ok.SetListener(Restart);
    }

    private static Canvas_SocialPopup ShowSocialPopup(ESocialPopupType type)
    {
        var popup = UiManager.Add<Canvas_SocialPopup>();
        popup.Setup(type);
        return popup;
    }

    internal static Popup_Common ShowNotice(string titleKey, string messageKey)
    {
        var popup = Popup_Common.Open(titleKey, messageKey);
        popup.buttonCancel.Object.SetActive(false);
        return popup;
    }
}
