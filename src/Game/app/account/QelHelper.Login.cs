using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto.Api;
using Vey.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Auth.Firebase;

namespace HVT;

/// <summary>
/// Coming in. Sign-in service and platform come first, then the game server, whose errors reach the caller. Flows run one
/// at a time.
/// </summary>
public static partial class QelHelper
{
    /// <summary>What the game server hears from a device without platform accounts. It proves nothing.</summary>
    private const string NoPlatform = "-1";

    private static string PlatformToken => DeviceProfile.Current.IsMobile ? tarnLoginInfo!.tarn_AccToken : NoPlatform;

    /// <returns>Null when the platform let nobody in.</returns>
    public static async Task<LoginResult?> FirebaseAuthGuestLoginAsync(CancellationToken cancel = default)
    {
        if (IsCreatedUser())
            await ExecuteAsync(true, cancel);
        var platform = await LoginByFirebaseGuestAsync();
        if (platform.isSuccess)
            return new LoginResult(null, await LogInAsync(cancel));
        Log.Error(Tag, "GuestLogin - " + platform.Error);
        return null;
    }

    /// <summary>As last time, without a question.</summary>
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

    /// <summary>The game server's part of every login.</summary>
    public static async Task<AuthLoginResponse> LogInAsync(CancellationToken cancel = default)
    {
        await ReadIdTokenAsync(); // the last one may be too old
        var login = await Needed(Api.Auth.LoginAsync(firebaseIdToken, firebaseCustomToken, PlatformToken, cancel));
        cancel.ThrowIfCancellationRequested(); // another start-up decides by now who plays
        if (login.UserPublic is not { PublicUserId.Length: > 0 })
            throw new ApiAbortException("The login names no player.");
        (setBirthYear, setBirthMonth) = (login.BirthYear, login.BirthMonth);
        ApiBase<Api>.SetAuthToken(login.GameAuthToken);
        return login;
    }

    public static Task<TarnLoginResult> LoginByFirebaseGuestAsync() => AskPlatform(static () => TarnSdk.Auth.LoginByFirebaseGuestAsync());

    private static async Task<TarnLoginResult> AskPlatform(Func<Task<TarnAuthFirebaseLoginResult>> login)
    {
        try
        {
            var result = await login();
            tarnLoginInfo = new TarnLoginInfo(result);
            return new TarnLoginResult(true, "", result);
        }
        catch (Exception error) when (!LocalServices.IsDiskFull(error)) // the player hears that he can mend it
        {
            Log.Error(Tag, $"{error.GetType().Name}\n{error.Message}");
            return new TarnLoginResult(false, error.GetType().Name, null);
        }
    }
}
