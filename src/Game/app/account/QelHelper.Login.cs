using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto.Api;
using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace HVT;

/// <summary>Login at the sign-in service, the platform service and finally the game server. Only one login may run at a time.</summary>
public static partial class QelHelper
{
    /// <summary>Sent instead of a platform token by devices without platform accounts.</summary>
    private const string NoPlatformToken = "-1";

    private static string PlatformToken => DeviceProfile.Current.IsMobile ? tarnLoginInfo!.tarn_AccToken : NoPlatformToken;

    /// <returns>Null if the platform service rejected the login.</returns>
    public static async Task<LoginResult?> FirebaseAuthGuestLoginAsync(CancellationToken cancel = default)
    {
        if (IsCreatedUser())
            await ExecuteAsync(true, cancel);
        var platformLogin = await LoginByFirebaseGuestAsync();
        if (platformLogin.isSuccess)
            return new LoginResult(null, await LogInAsync(cancel));
        Log.Error(Tag, "GuestLogin - " + platformLogin.Error);
        return null;
    }

    /// <summary>Repeats the last platform login without asking the player.</summary>
    public static async Task<bool> AutoLoginByFirebaseAsync()
    {
        try
        {
            tarnLoginInfo = new TarnLoginInfo(await TarnSdk.Auth.AutoLoginByFirebaseAsync());
            VeyLogger.Info("AutoLoginByFirebase Success");
            return true;
        }
        catch (Exception error)
        {
            VeyLogger.Error("AutoLoginByFirebase - " + error.Message);
            return false;
        }
    }

    /// <summary>Logs in to the game server, as the last step of every login.</summary>
    public static async Task<AuthLoginResponse> LogInAsync(CancellationToken cancel = default)
    {
        await RefreshIdTokenAsync(); // get the current id token, because it may have been refreshed
        var login = await RequireResponseAsync(Api.Auth.LoginAsync(firebaseIdToken, firebaseCustomToken, PlatformToken, cancel));
        cancel.ThrowIfCancellationRequested(); // the game was restarted meanwhile: this login is obsolete
        if (login.UserPublic is not { PublicUserId.Length: > 0 })
            throw new ApiAbortException("The login response contains no player.");
        (setBirthYear, setBirthMonth) = (login.BirthYear, login.BirthMonth);
        ApiBase<Api>.SetAuthToken(login.GameAuthToken);
        return login;
    }

    public static Task<TarnLoginResult> LoginByFirebaseGuestAsync() => LogInToPlatformAsync(static () => TarnSdk.Auth.LoginByFirebaseGuestAsync());

    private static async Task<TarnLoginResult> LogInToPlatformAsync(Func<Task<TarnAuthFirebaseLoginResult>> login)
    {
        try
        {
            var result = await login();
            tarnLoginInfo = new TarnLoginInfo(result);
            return new TarnLoginResult(true, "", result);
        }
        catch (Exception error) when (!LocalServices.IsDiskFull(error)) // not caught if the disk is full: the caller tells the player
        {
            Log.Error(Tag, $"{error.GetType().Name}\n{error.Message}");
            return new TarnLoginResult(false, error.GetType().Name, null);
        }
    }
}
