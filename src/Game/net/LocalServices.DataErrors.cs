using System.Globalization;
using Emberwatch.Server;
using Emberwatch.Server.Persistence;
using Vey.Engine.Tarn;

namespace HVT;

/// <summary>Handles damaged, locked or missing player data, and tells the player about it.</summary>
public static partial class LocalServices
{
    private const string CustomTokenKey = "FirebaseCustomToken";

    private static GameServer? s_serverWithCheckedToken;

    /// <summary>Waits until the services have started. If the data folder can't be used, tells the player why and tries again.</summary>
    public static async Task WaitUntilReadyAsync()
    {
        while (NetSettings.Current.Endpoint.Length == 0)
            try
            {
                var server = await Start();
                if (s_serverWithCheckedToken != server)
                    await RestoreCustomToken(server);
                s_serverWithCheckedToken = server;
                return;
            }
            catch (Exception error) when (GetErrorMessageKey(error) is { } messageKey)
            {
                await ShowMessageAsync(messageKey, "button_common_retry", Storage.Folder);
            }
    }

    /// <summary>
    /// Localization key of the message for a disk error; null for other errors. Its format argument is the data folder.
    /// </summary>
    public static string? GetErrorMessageKey(Exception error) => IsDiskFull(error) ? "ui_popup_error_disk_full" : DiskErrors.Classify(error) switch
    {
        DiskError.None => null,
        DiskError.InUse => "ui_popup_error_already_open",
        _ => "ui_popup_error_folder",
    };

    /// <summary>Tells the player which data was lost. Repeated after each login until the player has confirmed it.</summary>
    public static async Task ReportLostProgressAsync()
    {
        if (s_serverTask is not { IsCompletedSuccessfully: true } || await (await s_serverTask).FindDataLossAsync() is not { } loss)
            return;
        if (loss.BackupTime is { } backupTime)
            await ShowMessageAsync("ui_popup_save_restored", "button_common_ok", backupTime.ToLocalTime().ToString("g", CultureInfo.CurrentUICulture));
        else
            await ShowMessageAsync(loss.IsQuarantined ? "ui_popup_save_lost" : "ui_popup_save_gone", "button_common_ok");
        (await s_serverTask).ClearDataLossAsync().Forget();
    }

    /// <summary>Whether the disk is full, as reported by the system or by one of the services.</summary>
    public static bool IsDiskFull(Exception error) => error.GetBaseException() switch
    {
        DeviceServiceException device => device.Code.ToString() == Emberwatch.Server.GameServer.DiskFullCode,
        TarnApiException platform => platform.ResultCode == Emberwatch.Server.GameServer.DiskFullCode,
        var other => DiskErrors.Classify(other) == DiskError.Full,
    };

    /// <summary>
    /// Creates a new custom token, which signs in the last player, if the old one is missing (lost preferences) or invalid
    /// (services' data from a backup). After a logout, the token is missing on purpose and isn't replaced.
    /// </summary>
    private static async Task RestoreCustomToken(GameServer server)
    {
        var token = Preferences.GetText(CustomTokenKey);
        if (token.Length == 0 && !Preferences.WasEmptyAtStart && !Preferences.Has(CustomTokenKey))
            return;
        if (await server.RepairCustomTokenAsync(token, IdentityClient.Default.CurrentUser?.UserId ?? "", QelHelper.PendingDeletionIds) is not { } newToken)
            return;
        Preferences.SetSecret(CustomTokenKey, newToken);
        Log.Warning("Preferences", "The custom token was missing or invalid; the services created a new one for the last player.");
    }

    private static Task ShowMessageAsync(string messageKey, string buttonKey, string formatArgument = "") => GameBridge.Current.OpenErrorDialogAsync(
        GameBridge.Current.GetLocalizedString("notice_popup_title"),
        string.Format(GameBridge.Current.GetLocalizedString(messageKey), formatArgument),
        GameBridge.Current.GetLocalizedString(buttonKey), null, default);
}
