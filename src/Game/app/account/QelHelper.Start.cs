using System.Globalization;
using Qel.Common.Master;
using Qel.Common.Network;
using Qels.Common.Proto.Api;
using Vey.Engine;
using Vey.Engine.Tarn;

namespace HVT;

/// <summary>First contact: where the services are, and who plays on this device.</summary>
public static partial class QelHelper
{
    public static async Task HelperInit(string appId)
    {
        serverRequestAppId = appId;
        auth = IdentityClient.Default;
        var who = IsCreatedUser() ? Task.CompletedTask : ReadIdTokenAsync(); // on its way meanwhile
        if (!TarnSdk.IsInitialized)
        {
            await ReviewServerCheckAsync("", "");
            await TarnInitAsync();
        }
        tarnAppId = TarnSettings.AppId;
        firebaseCustomToken = Preferences.GetText(CustomTokenKey); // gone by now if this is another environment
        await who;
        await InitializerExecuteAsync();
    }

    /// <summary>Once for each process; later logins only look for new master files.</summary>
    public static async Task InitializerExecuteAsync(CancellationToken cancel = default)
    {
        if (isInitialized)
            masterUpdate = MasterManager.UpdateMasterAsync(cancel);
        else
            await ExecuteAsync(true, cancel);
        isInitialized = true;
    }

    /// <summary>Makes sure that somebody is signed in who has an account. During maintenance none is made.</summary>
    public static async Task ExecuteAsync(bool forceExecute, CancellationToken cancel = default)
    {
        if (!forceExecute)
            return;
        if (!IsCreatedUser())
            await ReadIdTokenAsync(); // a user whom the service does not know any more is signed out by it
        var isNew = IsCreatedUser() && firebaseCustomToken.Length == 0;
        // "Open" a moment ago will do; a maintenance may be over.
        var open = maintenanceInfo is { InMaintenance: false } || await SystemCheckAsync(IsCreatedUser() ? "" : firebaseIdToken, firebaseCustomToken, cancel);
        if (!open)
            return;
        if (isNew)
            await CreateUserAsync(cancel);
        if (IsCreatedUser())
        {
            // Either name alone leads back to the account, so the one that was lost is simply made again.
            await auth!.SignInAnonymouslyAsync();
            await ReadIdTokenAsync();
        }
        masterUpdate = MasterManager.UpdateMasterAsync(cancel);
    }

    public static async Task CreateUserAsync(CancellationToken cancel = default)
    {
        var created = await Needed(Api.Auth.CreateAsync("", cancel));
        KeepCustomToken(firebaseCustomToken = created.FirebaseCustomToken);
    }

    /// <returns>False while the server is under maintenance.</returns>
    public static async Task<bool> SystemCheckAsync(string firebaseIdToken, string firebaseCustomToken, CancellationToken cancel = default)
    {
        var check = await Needed(Api.System.CheckAsync(firebaseIdToken, firebaseCustomToken, cancel));
        Api.ChangeKeepAliveSetting(check.KeepAliveTimeMilliseconds, check.KeepAliveTimeoutMilliseconds);
        maintenanceInfo = check.MaintenanceInfo;
        if (maintenanceInfo is not { InMaintenance: true } maintenance) // a server may leave it out
            return true;
        Log.Info(Tag, Describe(maintenance, "점검시간"));
        return false;
    }

    /// <summary>The server's own words, and from when to when, in Korean time.</summary>
    internal static string Describe(MaintenanceInfo maintenance, string times)
    {
        return maintenance.Message + (maintenance is { StartTime: 0, EndTime: 0 } ? "" : $"\n {times} {Korean(maintenance.StartTime)} ~ {Korean(maintenance.EndTime)}");

        static string Korean(long time) => time == 0 ? "" : TimeManager.UnixTimeToKSTDateTime(time).ToString("yyyy/MM/dd HH:mm", CultureInfo.InvariantCulture);
    }

    /// <summary>A build that a store is looking at belongs to another server.</summary>
    public static async Task ReviewServerCheckAsync(string firebaseIdToken, string firebaseCustomToken, CancellationToken cancel = default)
    {
        var check = await Needed(Api.System.CheckAsync(firebaseIdToken, firebaseCustomToken, cancel));
        var review = check.ReviewInfo is { InReview: true };
        if (review)
            Api.ChangeInReviewHost(check.ReviewInfo.AlternativeApiHost);
        maintenanceInfo = review ? null : check.MaintenanceInfo; // the other server has to be asked itself
        TarnSettings.Environment = review ? TarnEnvironment.Qa : TarnEnvironment.Prod;
        Api.ChangeKeepAliveSetting(check.KeepAliveTimeMilliseconds, check.KeepAliveTimeoutMilliseconds);
    }

    /// <summary>Without the platform's client the game still starts; what needs it will say so.</summary>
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

    private static async Task ReadIdTokenAsync()
    {
        try
        {
            firebaseIdToken = await auth!.CurrentUser!.TokenAsync(refresh: false);
        }
        catch (Exception error) when (firebaseIdToken.Length > 0 || IsCreatedUser())
        {
            Log.Warning(Tag, $"The last proof of who plays has to do: {error.Message}");
        }
    }
}
