using Bramwick.Sounds;
using Emberwatch.Engine;

namespace HVT;

public sealed partial class GameManager
{
    private const string UnknownError = "알수 없는 오류가 발생하였습니다. ";

    /// <summary>The save could not be read. Until the next start-up nothing is written.</summary>
    public static bool CriticalError { get; internal set; }

    /// <summary>How the last advert ended.</summary>
    public VideoAdResultType curAdErrorType { get; set; }

    /// <summary>Ends the game, or leads back to its title, once the player has read why. One such dialog is enough.</summary>
    public static async Task HandleCriticalError(string code, bool quit)
    {
        if (CriticalError)
            return;
        CriticalError = true;
        await OpenErrorDialogAsync("Error", UnknownError + code, LocalizationManager.GetLocalizedString("button_common_ok"), null, default);
        if (quit)
            Instance.Quit();
        else
            Instance.Restart();
    }

    /// <summary>False only when the player chose the cancel button, which is there only with a text.</summary>
    public static Task<bool> OpenErrorDialogAsync(string title, string errorMessage, string okText, string? cancelTextOrNull, CancellationToken ct) =>
        NetShell.Current.OpenErrorDialogAsync(title, errorMessage, okText, cancelTextOrNull, ct);

    /// <summary>Covers the screen while something must not be disturbed.</summary>
    public void SetUserInputBlock(bool block) => NetShell.Current.SetUserInputBlock(block);

    /// <summary>What it costs not to wait so long.</summary>
    public static ItemData GetSkipCost(int second) =>
        new(CurrencyKey.Gem, second == 0 ? 0 : Table.Const.skip_cost_amount * (second / Table.Const.skip_cost_time + 1));

    /// <param name="callBack">Hears whether the advert was watched to its end.</param>
    public void RequestAds(string adType, Action<bool>? callBack)
    {
        SoundManager.Instance.AllPause();
        AdsManager.Instance.RequestAds(result =>
        {
            SoundManager.Instance.AllResume();
            curAdErrorType = result;
            if (result == VideoAdResultType.Success)
                QuestProgress.Add(EQuestConditionType.watch_ad);
            callBack?.Invoke(result == VideoAdResultType.Success);
        });
    }

    /// <summary>The start-up can't go on, so there is no way but out.</summary>
    private void ShowUnexpectedErrorPopup(string errorCode)
    {
        var popup = UiManager.AddPopup<Popup_Common>();
        popup.SetTitleText(LocalizationManager.GetLocalizedString("ui_popup_error_title"));
        popup.SetMessageText(errorCode);
        popup.EnableBg(false);
        popup.EnableBackButton(false);
        popup.buttonClose.Object.SetActive(false);
        popup.buttonCancel.Object.SetActive(false);
        popup.buttonOk.SetListener(Quit);
    }
}
