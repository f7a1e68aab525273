using System.Globalization;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;
using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace HVT;

/// <summary>
/// Account deletion: first at the platform, which logs the player out, then at the game server. In between, a note is
/// kept on disk, so that a later start can finish an interrupted deletion.
/// </summary>
public static partial class QelHelper
{
    private const string LeavingKey = "LeavingAccount";

    // Days until a note is dropped. The session in it expires 30 days after the login.
    private const int NoteDays = 29;

    /// <summary>Public ids of the players whose deletion isn't finished at the game server.</summary>
    public static IEnumerable<string> Leavers => Notes.Select(static note => note.Id);

    // One line per note: id, day and session. Incomplete lines are ignored.
    private static List<LeavingNote> Notes
    {
        get => [.. Preferences.GetText(LeavingKey).Split('\n').Select(static line => line.Split(' ')).Where(static words => words.Length == 3)
            .Select(static words => new LeavingNote(words[0], int.Parse(words[1], CultureInfo.InvariantCulture), words[2]))];
        set
        {
            if (value.Count == 0)
                Preferences.Delete(LeavingKey);
            else
                Preferences.SetSecret(LeavingKey, string.Join('\n', value.Select(static note => string.Create(CultureInfo.InvariantCulture, $"{note.Id} {note.Day} {note.Session}"))));
        }
    }

    private static int Today => DateOnly.FromDateTime(ServerTime.UtcNow).DayNumber;

    /// <summary>Deletes the account at the platform and at the game server.</summary>
    /// <param name="day">Days until the platform deletes it.</param>
    public static async Task<bool> FirebaseAuthLeave(int day, CancellationToken cancel = default)
    {
        if (IsCreatedUser() || tarnLoginInfo is not { } platform)
        {
            Log.Error(Tag, "삭제할 계정정보가 없습니다.");
            return false;
        }
        if (await LeaveByFirebaseAsync(day) is null)
            return false;
        var note = new LeavingNote(Player.UID, Today, ApiBase<Api>.GetAuthToken() ?? "");
        // Flush the note and the logout together: a player with a note must not be logged in on this device.
        Notes = [.. Notes.Where(old => old.Id != note.Id), note];
        Player.Leave();
        GameManager.Instance.ForgetAccount();
        Preferences.Flush();
        ApiBase<Api>.SetAuthToken(note.Session);
        await Needed(Api.Auth.DeleteAsync(platform.tarn_AccToken, "", cancel));
        Notes = [.. Notes.Where(other => other != note)];
        return true;
    }

    /// <summary>Finishes interrupted deletions. Call this after a login: players who log in again keep their account.</summary>
    /// <returns>Whether an account was deleted.</returns>
    public static async Task<bool> FinishLeavingAsync()
    {
        if (!Preferences.Has(LeavingKey))
            return false;
        var (isGone, waiting) = (false, new List<LeavingNote>());
        foreach (var note in Notes.Where(static note => note.Id != Player.UID && Today - note.Day <= NoteDays))
            if (await DeleteAsync(note.Session))
                isGone = true;
            else
                waiting.Add(note);
        Notes = waiting;
        return isGone;
    }

    /// <summary>
    /// Deletes the account of a session token. Replaces the client's token meanwhile, so no other call may run.
    /// </summary>
    private static async Task<bool> DeleteAsync(string session)
    {
        var own = ApiBase<Api>.GetAuthToken();
        ApiBase<Api>.SetAuthToken(session);
        try
        {
            var call = await Api.Auth.DeleteAsync(NoPlatform, "", callOption: new ApiCallOption(disableApiErrorHandler: true));
            return call.Response is not null
                || call.Error?.Code == ((int)ErrorCode.Unauthenticated).ToString(CultureInfo.InvariantCulture); // deleted already: only the response was lost
        }
        finally
        {
            ApiBase<Api>.SetAuthToken(own);
        }
    }

    public static async Task<TarnAuthFirebaseLeaveResult?> LeaveByFirebaseAsync(int day)
    {
        LoginWasCancelled = false;
        try
        {
            var left = await TarnSdk.Auth.LeaveByFirebaseAsync(day);
            VeyLogger.Info("LeaveByFirebase Success");
            return left;
        }
        catch (Exception error)
        {
            LoginWasCancelled = error is VeyCancelException;
            VeyLogger.Error("LeaveByFirebase - " + error.Message);
            return null;
        }
    }

    /// <param name="Id">The player's public id.</param>
    /// <param name="Day">Day number of the deletion.</param>
    /// <param name="Session">Session token for the game server.</param>
    private sealed record LeavingNote(string Id, int Day, string Session);
}
