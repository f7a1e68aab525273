/*
 * Connects the error handling to the game's own dialogs and texts. QelApiErrorHandlerBase
 * overrides the maintenance and update dialogs with localized texts and makes the basic operations
 * abstract again. ApiErrorHandler_HVT implements them through GameBridge and NetSettings. The
 * inherited handlers decide when a dialog opens and what follows it.
 */
using Qel.Common.Network;
using Qel.Network;

namespace HVT;

/// <summary>Fills the error dialogs with localized texts. Derived classes show the dialogs.</summary>
public abstract class QelApiErrorHandlerBase : ApiErrorHandler
{
    /// <summary>
    /// Abstract again although the base class has a default, so that each concrete handler must
    /// supply its own.
    /// </summary>
    protected abstract override string StoreUrl { get; }

    protected abstract override Task<bool> OpenErrorDialogAsync(
        string title, string errorMessage, string okText, string? cancelTextOrNull, CancellationToken ct);

    protected abstract override void MoveTitle();

    // Not cached, because the player may change the language.
    protected static string Text(string key) => GameBridge.Current.GetLocalizedString(key);

    /// <summary>
    /// Shows the localized text and ignores the message in the error.
    /// </summary>
    protected override Task OpenInMaintenanceErrorDialogAsync(IApiError error, CancellationToken ct) =>
        OpenBackToTitleErrorDialogAsync(Text("outgame_lobby_maintenance_title"), Text("outgame_lobby_maintenance_desc"), ct);

    protected override Task OpenInFunctionMaintenanceErrorDialogAsync(CancellationToken ct) => OpenErrorDialogAsync(
        Text("outgame_lobby_maintenance_title"), Text("outgame_lobby_maintenance_desc"), Text("button_common_ok"), null, ct);

    protected override Task OpenUpdateAppDialogAsync(CancellationToken ct) => OpenErrorDialogAsync(
        Text("outgame_store_update_title"), Text("outgame_store_update_desc"), Text("outgame_store_update_button"), null, ct);
}

/// <summary>The default error handler of all calls, set at startup.</summary>
public sealed class ApiErrorHandler_HVT : QelApiErrorHandlerBase
{
    /// <summary>
    /// Read each time a dialog opens, so a change of language shows in the next one.
    /// </summary>
    protected override string ErrorDialogTitle => Text("notice_popup_title");
    protected override string ErrorDialogRetryButtonText => Text("button_common_retry");
    protected override string ErrorDialogBackToTitleButtonText => Text("button_common_restart");
    protected override string ErrorDialogCloseButtonText => Text("button_common_no");
    protected override string StoreUrl => NetSettings.Current.StoreUrl;

    /// <summary>
    /// The result matters for retry dialogs: false leads to the title, true repeats the call.
    /// </summary>
    protected override Task<bool> OpenErrorDialogAsync(
        string title, string errorMessage, string okText, string? cancelTextOrNull, CancellationToken ct) =>
        GameBridge.Current.OpenErrorDialogAsync(title, errorMessage, okText, cancelTextOrNull, ct);

    protected override void MoveTitle() => GameBridge.Current.Restart();
}
