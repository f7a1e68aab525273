using System.Globalization;
using Emberwatch.Server;
using Emberwatch.Server.Persistence;
using Vey.Engine.Tarn;

namespace HVT;

/// <summary>Whatever happens to the player's folder, nobody gets an empty account without a word.</summary>
public static partial class LocalServices
{
    private const string KeyOfAccount = "FirebaseCustomToken";

    private static GameServer? s_looked;
    private static bool s_warns;

    /// <summary>
    /// Ends when the services stand, without holding up the frames until then. A folder that refuses is put before the
    /// player, who can mend it and try again.
    /// </summary>
    public static async Task ReadyAsync()
    {
        while (NetSettings.Current.Endpoint.Length == 0)
            try
            {
                var server = await Start();
                if (s_looked != server)
                    await FindAccount(server);
                s_looked = server;
                return;
            }
            catch (Exception error) when (SentenceFor(error) is { } sentence)
            {
                await Tell(sentence, "button_common_retry", Storage.Folder);
            }
    }

    /// <summary>What the player can do about his disk, which may need the name of his folder; null when it is not to blame.</summary>
    public static string? SentenceFor(Exception error) => IsDiskFull(error) ? "ui_popup_error_disk_full" : DiskTrouble.Of(error) switch
    {
        DiskFault.None => null,
        DiskFault.InUse => "ui_popup_error_already_open",
        _ => "ui_popup_error_folder",
    };

    /// <summary>After a login, when the player sees what is left. Until he has read it, each login says it again.</summary>
    public static async Task TellWhatWasLost()
    {
        if (s_server is not { IsCompletedSuccessfully: true } || await (await s_server).FindLoss() is not { } loss)
            return;
        if (loss.From is { } from)
            await Tell("ui_popup_save_restored", "button_common_ok", from.ToLocalTime().ToString("g", CultureInfo.CurrentUICulture));
        else
            await Tell(loss.IsKept ? "ui_popup_save_lost" : "ui_popup_save_gone", "button_common_ok");
        (await s_server).ForgetLoss().Forget();
    }

    /// <summary>There was no room to write, for the game itself or for the outside services.</summary>
    public static bool IsDiskFull(Exception error) => error.GetBaseException() switch
    {
        DeviceServiceException device => device.Code.ToString(CultureInfo.InvariantCulture) == Emberwatch.Server.GameServer.DiskFull,
        TarnApiException platform => platform.ResultCode == Emberwatch.Server.GameServer.DiskFull,
        var other => DiskTrouble.Of(other) == DiskFault.Full,
    };

    /// <summary>While he can still mend it: with the game's end all would be gone.</summary>
    private static async Task WarnUnsaved()
    {
        if (s_warns)
            return;
        s_warns = true;
        try
        {
            await Tell("ui_popup_error_folder", "button_common_retry", Storage.Folder);
        }
        finally
        {
            s_warns = false;
        }
    }

    /// <summary>
    /// Whose account this start is for. The key to it lies among the settings. With those gone, or with services that come
    /// from a backup and don't know the key, they still know who played here. A player who logged out left settings without
    /// a key, and wants none.
    /// </summary>
    private static async Task FindAccount(GameServer server)
    {
        var key = Preferences.GetText(KeyOfAccount);
        if (key.Length == 0 && !Preferences.BeganEmpty && !Preferences.Has(KeyOfAccount))
            return;
        if (await server.MendToken(key, IdentityClient.Default.CurrentUser?.UserId ?? "", QelHelper.Leavers) is not { } mended)
            return;
        Preferences.SetSecret(KeyOfAccount, mended);
        Log.Warning("Preferences", "The key to the account was lost; the services made one for who played here.");
    }

    private static Task Tell(string text, string button, string detail = "") => NetShell.Current.OpenErrorDialogAsync(
        NetShell.Current.GetLocalizedString("notice_popup_title"),
        string.Format(CultureInfo.InvariantCulture, NetShell.Current.GetLocalizedString(text), detail),
        NetShell.Current.GetLocalizedString(button), null, default);
}
