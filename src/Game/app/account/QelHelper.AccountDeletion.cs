using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;
using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace HVT;

/// <summary>
/// Account deletion: first at the platform service, which logs the player out, then at the game server. In between, the
/// deletion is recorded on disk, so that a later start can finish it.
/// </summary>
public static partial class QelHelper
{
    private const string PendingDeletionsKey = "LeavingAccount";

    // Days until an unfinished deletion is dropped, because its session token expires 30 days after the login.
    private const int MaxPendingDeletionDays = 29;

    /// <summary>Public ids of the players whose deletion isn't finished at the game server.</summary>
    public static IEnumerable<string> PendingDeletionIds => PendingDeletions.Select(static deletion => deletion.Id);

    // One line per unfinished deletion: player id, day and session token. Incomplete lines are ignored.
    private static List<PendingAccountDeletion> PendingDeletions
    {
        get => [.. Preferences.GetText(PendingDeletionsKey).Split('\n').Select(static line => line.Split(' ')).Where(static words => words.Length == 3)
            .Select(static words => new PendingAccountDeletion(words[0], int.Parse(words[1]), words[2]))];
        set
        {
            if (value.Count == 0)
                Preferences.Delete(PendingDeletionsKey);
            else
                Preferences.SetSecret(PendingDeletionsKey, string.Join('\n', value.Select(static deletion => $"{deletion.Id} {deletion.Day} {deletion.SessionToken}")));
        }
    }

    private static int Today => DateOnly.FromDateTime(ServerTime.UtcNow).DayNumber;

    /// <summary>Deletes the account at the platform service and at the game server.</summary>
    /// <param name="day">Days until the platform service deletes the account.</param>
    public static async Task<bool> FirebaseAuthLeave(int day, CancellationToken cancel = default)
    {
        if (IsCreatedUser() || tarnLoginInfo is not { } platformLogin)
        {
            Log.Error(Tag, "삭제할 계정정보가 없습니다.");
            return false;
        }
        if (await LeaveByFirebaseAsync(day) is null)
            return false;
        var deletion = new PendingAccountDeletion(Player.UID, Today, ApiBase<Api>.GetAuthToken() ?? "");
        // Write the pending deletion and the logout to disk together. If the game closed between the two, the player would still
        // be logged in at the next start, and the deletion would be dropped.
        PendingDeletions = [.. PendingDeletions.Where(old => old.Id != deletion.Id), deletion];
        Player.EndSession();
        GameManager.Instance.ClearStoredAccount();
        Preferences.Flush();
        ApiBase<Api>.SetAuthToken(deletion.SessionToken);
        await RequireResponseAsync(Api.Auth.DeleteAsync(platformLogin.tarn_AccToken, "", cancel));
        PendingDeletions = [.. PendingDeletions.Where(other => other != deletion)];
        return true;
    }

    /// <summary>
    /// Finishes interrupted account deletions, but keeps the account of the current player. Call this after the login.
    /// </summary>
    /// <returns>Whether an account was deleted.</returns>
    public static async Task<bool> FinishAccountDeletionsAsync()
    {
        if (!Preferences.Has(PendingDeletionsKey))
            return false;
        var (isDeleted, unfinished) = (false, new List<PendingAccountDeletion>());
        foreach (var deletion in PendingDeletions.Where(static deletion => deletion.Id != Player.UID && Today - deletion.Day <= MaxPendingDeletionDays))
            if (await DeleteAsync(deletion.SessionToken))
                isDeleted = true;
            else
                unfinished.Add(deletion);
        PendingDeletions = unfinished;
        return isDeleted;
    }

    /// <summary>Deletes the account of a session token. No other call may run meanwhile: it would be sent with that token.</summary>
    private static async Task<bool> DeleteAsync(string sessionToken)
    {
        var previousToken = ApiBase<Api>.GetAuthToken();
        ApiBase<Api>.SetAuthToken(sessionToken);
        try
        {
            var call = await Api.Auth.DeleteAsync(NoPlatformToken, "", callOption: new ApiCallOption(disableApiErrorHandler: true));
            return call.Response is not null
                || call.Error?.Code == ((int)ErrorCode.Unauthenticated).ToString(); // an earlier request has deleted it already
        }
        finally
        {
            ApiBase<Api>.SetAuthToken(previousToken);
        }
    }

    public static async Task<TarnAuthFirebaseLeaveResult?> LeaveByFirebaseAsync(int day)
    {
        WasLoginCanceled = false;
        try
        {
            var left = await TarnSdk.Auth.LeaveByFirebaseAsync(day);
            VeyLogger.Info("LeaveByFirebase Success");
            return left;
        }
        catch (Exception error)
        {
            WasLoginCanceled = error is VeyCancelException;
            VeyLogger.Error("LeaveByFirebase - " + error.Message);
            return null;
        }
    }

    /// <param name="Id">The player's public id.</param>
    /// <param name="Day">Day number of the deletion.</param>
    /// <param name="SessionToken">Session token for the game server.</param>
    private sealed record PendingAccountDeletion(string Id, int Day, string SessionToken);
}
