using Qel.Common.Master;
using Qel.Common.Network;
using Qels.Common.Proto.Api;
using Vey.Engine;
using Vey.Engine.Tarn;

namespace HVT;

/// <summary>Initialization at startup: connects to the services and identifies the player.</summary>
public static partial class QelHelper
{
    public static async Task HelperInit(string appId)
    {
        serverRequestAppId = appId;
        auth = IdentityClient.Default;
        var idTokenUpdate = IsCreatedUser() ? Task.CompletedTask : RefreshIdTokenAsync(); // runs in parallel with the initialization
        if (!TarnSdk.IsInitialized)
        {
            await ReviewServerCheckAsync("", "");
            await TarnInitAsync();
        }
        tarnAppId = TarnSettings.AppId;
        firebaseCustomToken = Preferences.GetText(CustomTokenKey); // read the token only now, because the initialization may delete it
        await idTokenUpdate;
        await InitializerExecuteAsync();
    }

    /// <summary>The first call makes sure that the player has an account. Later calls only update the master files.</summary>
    public static async Task InitializerExecuteAsync(CancellationToken cancel = default)
    {
        if (isInitialized)
            masterFileDownloadTask = MasterManager.UpdateMasterAsync(cancel);
        else
            await ExecuteAsync(true, cancel);
        isInitialized = true;
    }

    /// <summary>Makes sure that a user with an account is signed in. No account is created during maintenance.</summary>
    public static async Task ExecuteAsync(bool forceExecute, CancellationToken cancel = default)
    {
        if (!forceExecute)
            return;
        if (!IsCreatedUser())
            await RefreshIdTokenAsync(); // signs the user out if the service no longer knows this user
        var isNew = IsCreatedUser() && firebaseCustomToken.Length == 0;
        // Skip the maintenance check if the server was available a moment ago.
        var isServerOpen = maintenanceInfo is { InMaintenance: false } || await SystemCheckAsync(IsCreatedUser() ? "" : firebaseIdToken, firebaseCustomToken, cancel);
        if (!isServerOpen)
            return;
        if (isNew)
            await CreateUserAsync(cancel);
        if (IsCreatedUser())
        {
            // Replace a lost anonymous sign-in with a new one. The account stays the same, because the custom token
            // alone identifies it.
            await auth!.SignInAnonymouslyAsync();
            await RefreshIdTokenAsync();
        }
        masterFileDownloadTask = MasterManager.UpdateMasterAsync(cancel);
    }

    public static async Task CreateUserAsync(CancellationToken cancel = default)
    {
        var response = await RequireResponseAsync(Api.Auth.CreateAsync("", cancel));
        SaveCustomToken(firebaseCustomToken = response.FirebaseCustomToken);
    }

    /// <returns>False during maintenance.</returns>
    public static async Task<bool> SystemCheckAsync(string firebaseIdToken, string firebaseCustomToken, CancellationToken cancel = default)
    {
        var check = await RequireResponseAsync(Api.System.CheckAsync(firebaseIdToken, firebaseCustomToken, cancel));
        Api.ChangeKeepAliveSetting(check.KeepAliveTimeMilliseconds, check.KeepAliveTimeoutMilliseconds);
        maintenanceInfo = check.MaintenanceInfo;
        if (maintenanceInfo is not { InMaintenance: true } maintenance) // maintenanceInfo is null if the server sent no maintenance status
            return true;
        Log.Info(Tag, DescribeMaintenance(maintenance, "점검시간"));
        return false;
    }

    /// <summary>The server's maintenance message, with start and end in Korean time.</summary>
    internal static string DescribeMaintenance(MaintenanceInfo maintenance, string timeLabel)
    {
        return maintenance.Message + (maintenance is { StartTime: 0, EndTime: 0 } ? "" : $"\n {timeLabel} {FormatKoreanTime(maintenance.StartTime)} ~ {FormatKoreanTime(maintenance.EndTime)}");

        static string FormatKoreanTime(long time) => time == 0 ? "" : TimeManager.UnixTimeToKSTDateTime(time).ToString("yyyy/MM/dd HH:mm");
    }

    /// <summary>Connects builds that are under app store review to the review server.</summary>
    public static async Task ReviewServerCheckAsync(string firebaseIdToken, string firebaseCustomToken, CancellationToken cancel = default)
    {
        var check = await RequireResponseAsync(Api.System.CheckAsync(firebaseIdToken, firebaseCustomToken, cancel));
        var isInReview = check.ReviewInfo is { InReview: true };
        if (isInReview)
            Api.ChangeInReviewHost(check.ReviewInfo.AlternativeApiHost);
        // During an app store review, the game uses another server, to which this maintenance status doesn't apply.
        maintenanceInfo = isInReview ? null : check.MaintenanceInfo;
        TarnSettings.Environment = isInReview ? TarnEnvironment.Qa : TarnEnvironment.Prod;
        Api.ChangeKeepAliveSetting(check.KeepAliveTimeMilliseconds, check.KeepAliveTimeoutMilliseconds);
    }

    /// <summary>Initializes the platform's client. Errors are only logged: the game can start without the platform service.</summary>
    public static async Task TarnInitAsync()
    {
        try
        {
            await TarnSdk.InitAsync();
        }
        catch (Exception error)
        {
            VeyLogger.Error("TarnInit - " + error.Message);
        }
    }

    private static async Task RefreshIdTokenAsync()
    {
        try
        {
            firebaseIdToken = await auth!.CurrentUser!.TokenAsync(forceRefresh: false);
        }
        catch (Exception error) when (firebaseIdToken.Length > 0 || IsCreatedUser())
        {
            Log.Warning(Tag, $"Couldn't renew the id token, using the previous one: {error.Message}");
        }
    }
}
