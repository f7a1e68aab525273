using Qel.Network;
using Qels.Common.Proto.Api;
using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace HVT;

/// <summary>
/// The player's account, wherever it lives: sign-in service, the maker's platform and the game server, each of which knows
/// the player by another name. What it learns holds until the program ends.
/// </summary>
public static partial class QelHelper
{
    private const string Tag = "QelHelper";
    private const string CustomTokenKey = "FirebaseCustomToken";

    public static bool isInitialized;

    /// <summary>The sign-in service on this device.</summary>
    public static IdentityClient? auth;

    public static int tarnAppId;

    /// <summary>Goes with every call to the game server.</summary>
    public static string? serverRequestAppId;

    /// <summary>The platform login of this run; null while nobody is logged in.</summary>
    public static TarnLoginInfo? tarnLoginInfo;

    /// <summary>Proves for a while who signed in.</summary>
    public static string firebaseIdToken = "";

    /// <summary>Names the player at the game server. Lost, only the sign-in still leads to the account.</summary>
    public static string firebaseCustomToken = "";

    /// <summary>As the server said last; null while it has not been asked.</summary>
    public static MaintenanceInfo? maintenanceInfo;

    /// <summary>The server's files on their way to this device. The player's save can't be opened without them.</summary>
    public static Task masterUpdate = Task.CompletedTask;
    public static int setBirthYear, setBirthMonth;

    /// <param name="MigrateResponse">Set when the device has taken over a player who existed already.</param>
    public sealed record LoginResult(MigrationMigrateResponse? MigrateResponse, AuthLoginResponse? AuthLoginResponse);

    public sealed class TarnLoginInfo(TarnAuthFirebaseLoginResult login)
    {
        public string tarn_AccToken { get; } = login.AccessToken;
        public TarnAuthMemberResult tarn_Member { get; } = login.Member;
        public string tarn_MemberID { get; } = login.Member.MemberId.ToString(System.Globalization.CultureInfo.InvariantCulture);
        public string tarn_RegNation { get; } = login.Member.RegNation ?? "";
        public bool tarn_Guest { get; } = login.Member.IsGuestLogin;
    }

    /// <param name="Error">Name of the error's class; empty after a success.</param>
    public sealed record TarnLoginResult(bool isSuccess, string Error, TarnAuthFirebaseLoginResult? tarnResult);

    /// <summary>Nobody is signed in, so there is an account to be set up.</summary>
    public static bool IsCreatedUser() => auth?.CurrentUser is null;

    public static void DeleteFirebaseCustomToken() => Preferences.Delete(CustomTokenKey);

    /// <summary>The next start plays as the player of this name.</summary>
    public static void KeepCustomToken(string token) => Preferences.SetSecret(CustomTokenKey, token);

    /// <summary>As when the program starts.</summary>
    internal static void Reload()
    {
        (isInitialized, auth, maintenanceInfo, masterUpdate) = (false, null, null, Task.CompletedTask);
        (firebaseIdToken, firebaseCustomToken, tarnLoginInfo) = ("", "", null);
        s_unclosed.Clear();
        TarnSdk.Reload();
        SignIn.Reload();
    }

    /// <summary>The reply that a step can't do without. The player has heard already why there is none.</summary>
    private static async Task<TRes> Needed<TReq, TRes>(Task<IApiRequest<TReq, TRes>> call) where TReq : class where TRes : class =>
        (await call).Response ?? throw new ApiAbortException($"There was no {typeof(TRes).Name}.");

    /// <summary>A call that whoever makes it can do without: what goes wrong is told to the log, and the answer is nothing.</summary>
    private static async Task<T?> Attempt<T>(string name, Func<Task<T>> call)
    {
        var login = Player.Login;
        try
        {
            return await call();
        }
        catch (Exception error)
        {
            // After the login has ended nobody waits for it any more.
            Action<string, string> log = login.IsCancellationRequested ? Log.Info : Log.Error;
            var isExpected = error is VeyException or ApiAbortException or OperationCanceledException;
            log(Tag, $"{name} fail - {(isExpected ? $"{error.GetType().Name}: {error.Message}" : error)}");
            return default;
        }
    }
}
