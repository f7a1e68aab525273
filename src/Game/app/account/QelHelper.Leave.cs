using System.Globalization;
using Emberwatch.Engine;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;
using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace HVT;

/// <summary>
/// Deletes the account: at the platform first, which signs the player out, then at the game server. A note on the disk
/// stands between both, so that whatever comes in between, the next try or the next start goes on.
/// </summary>
public static partial class QelHelper
{
    private const string LeavingKey = "LeavingAccount";

    /// <summary>Opens the account at the game server, which has still to delete it; empty when nothing is left to do.</summary>
    private static string LeavingToken => Preferences.GetText(LeavingKey).Split(' ')[0];

    /// <summary>The game server has not done its part yet.</summary>
    public static bool IsHalfDeleted => LeavingToken.Length > 0;

    /// <summary>Deletes the account everywhere.</summary>
    /// <param name="day">Days until the platform does so.</param>
    public static async Task<bool> FirebaseAuthLeave(int day, CancellationToken cancel = default)
    {
        var token = ApiBase<Api>.GetAuthToken();
        if (!IsHalfDeleted || LeavingToken != token)
        {
            if (IsCreatedUser() || tarnLoginInfo is null)
            {
                Log.Error(Tag, "삭제할 계정정보가 없습니다.");
                return false;
            }
            if (await LeaveByFirebaseAsync(day) is null)
                return false;
            Preferences.SetSecret(LeavingKey, $"{token} {firebaseCustomToken}");
            Preferences.Flush();
        }
        await Needed(Api.Auth.DeleteAsync(tarnLoginInfo?.tarn_AccToken ?? NoPlatform, "", cancel));
        Preferences.Delete(LeavingKey);
        DeleteFirebaseCustomToken();
        return true;
    }

    /// <summary>
    /// Goes on with a deletion that stopped half way. Nobody plays this account any more, even if the game server refuses
    /// once again and the next start has to ask anew.
    /// </summary>
    /// <returns>Whether it is deleted now.</returns>
    public static async Task<bool> FinishLeavingAsync()
    {
        if (!IsHalfDeleted)
            return false;
        var token = LeavingToken;
        if (Preferences.GetText(LeavingKey) == $"{token} {Preferences.GetText(CustomTokenKey)}") // else somebody else plays here by now
            GameManager.Instance.ForgetAccount();
        ApiBase<Api>.SetAuthToken(token);
        var call = await Api.Auth.DeleteAsync(NoPlatform, "", callOption: new ApiCallOption(disableApiErrorHandler: true));
        ApiBase<Api>.SetAuthToken("");
        var isUnknown = call.Error?.Code == ((int)ErrorCode.Unauthenticated).ToString(CultureInfo.InvariantCulture); // only the answer was lost
        if (call.Response is null && !isUnknown)
            return false;
        Preferences.Delete(LeavingKey);
        return true;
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
}
