using Qel.Network;
using Qels.Common.Proto.Api;
using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace HVT;

/// <summary>
/// Manages the player's accounts at the sign-in service, the platform service and the game server. Each of the three has its own
/// player id.
/// </summary>
public static partial class QelHelper
{
    private const string Tag = "QelHelper";
    private const string CustomTokenKey = "FirebaseCustomToken";

    public static bool isInitialized;

    /// <summary>Client of the sign-in service.</summary>
    public static IdentityClient? auth;

    public static int tarnAppId;

    /// <summary>App id, sent with every call to the game server.</summary>
    public static string? serverRequestAppId;

    /// <summary>The current platform login; null if not logged in.</summary>
    public static TarnLoginInfo? tarnLoginInfo;

    /// <summary>Temporary id token of the signed-in user.</summary>
    public static string firebaseIdToken = "";

    /// <summary>
    /// Permanent token of the account at the game server. If the token is lost, only the id token still identifies the account.
    /// </summary>
    public static string firebaseCustomToken = "";

    /// <summary>Last known maintenance status of the server; null before the first check.</summary>
    public static MaintenanceInfo? maintenanceInfo;

    /// <summary>The download of the master files. Most calls to the game server, such as loading the save, need its result.</summary>
    public static Task masterFileDownloadTask = Task.CompletedTask;
    public static int setBirthYear, setBirthMonth;

    /// <param name="MigrateResponse">Set if the device has switched to an existing player.</param>
    public sealed record LoginResult(MigrationMigrateResponse? MigrateResponse, AuthLoginResponse? AuthLoginResponse);

    public sealed class TarnLoginInfo(TarnAuthFirebaseLoginResult login)
    {
        public string tarn_AccToken { get; } = login.AccessToken;
        public TarnAuthMemberResult tarn_Member { get; } = login.Member;
        public string tarn_MemberID { get; } = login.Member.MemberId.ToString();
        public string tarn_RegNation { get; } = login.Member.RegNation ?? "";
        public bool tarn_Guest { get; } = login.Member.IsGuestLogin;
    }

    /// <param name="Error">Class name of the exception; empty on success.</param>
    public sealed record TarnLoginResult(bool isSuccess, string Error, TarnAuthFirebaseLoginResult? tarnResult);

    /// <summary>Despite the name, true if no user is signed in, so that a user has to be created.</summary>
    public static bool IsCreatedUser() => auth?.CurrentUser is null;

    public static void DeleteFirebaseCustomToken() => Preferences.Delete(CustomTokenKey);

    /// <summary>Stores a custom token. The next start logs in to its account.</summary>
    public static void SaveCustomToken(string token) => Preferences.SetSecret(CustomTokenKey, token);

    /// <summary>Resets the static state for tests.</summary>
    internal static void Reload()
    {
        (isInitialized, auth, maintenanceInfo, masterFileDownloadTask) = (false, null, null, Task.CompletedTask);
        (firebaseIdToken, firebaseCustomToken, tarnLoginInfo) = ("", "", null);
        s_unconfirmedPurchases.Clear();
        TarnSdk.Reload();
        SignIn.Reload();
    }

    /// <summary>
    /// Returns the response, or throws if the call failed. The player has already seen an error message by then.
    /// </summary>
    private static async Task<TRes> RequireResponseAsync<TReq, TRes>(Task<IApiRequest<TReq, TRes>> call) where TReq : class where TRes : class =>
        (await call).Response ?? throw new ApiAbortException($"The call returned no {typeof(TRes).Name}.");

    /// <summary>Runs a call that may fail. Logs exceptions and returns default.</summary>
    private static async Task<T?> TryCallAsync<T>(string name, Func<Task<T>> call)
    {
        var loginCancellation = Player.Login;
        try
        {
            return await call();
        }
        catch (Exception error)
        {
            // Log this as info after a logout, because the result is no longer needed.
            Action<string, string> log = loginCancellation.IsCancellationRequested ? Log.Info : Log.Error;
            var isExpected = error is VeyException or ApiAbortException or OperationCanceledException;
            log(Tag, $"{name} fail - {(isExpected ? $"{error.GetType().Name}: {error.Message}" : error)}");
            return default;
        }
    }
}
