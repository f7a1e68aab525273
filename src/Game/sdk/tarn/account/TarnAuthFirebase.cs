using Vey.Engine.Firebase.Auth;
using Vey.Engine.Tarn.Service;
using FirebaseLogin = Vey.Engine.Tarn.Auth.Firebase.TarnAuthFirebaseInternal;

namespace Vey.Engine.Tarn.Auth.Firebase;

public static class TarnAuthFirebaseSettings
{
    public static string Version
    {
        get => VeySettings.Get("tarn_auth_firebase_version") ?? TarnSettings.DefaultVersion;
        set => VeySettings.Set("tarn_auth_firebase_version", value);
    }
}

/// <summary>Guest login, automatic login, logout and account deletion.</summary>
public static class TarnAuthFirebase
{
    internal static readonly PackageInfo Package = new("auth.firebase", TarnAuthFirebaseSettings.Version);

    public static async Task<TarnAuthFirebaseLoginResult> LoginByFirebaseGuestAsync(this TarnAuth auth)
    {
        if (VeyFirebaseAuth.IsLoggedIn && !VeyFirebaseAuth.IsAnonymous)
            await auth.LogoutByFirebaseAsync();
        if (TarnAuthService.Data.LoggedProvider is { Length: > 0 } and not FirebaseLogin.GuestProvider)
            await auth.LogoutByFirebaseAsync();
        return await FirebaseLogin.LoginAndLinkAsync(FirebaseLogin.GuestProvider, Package, await VeyFirebaseAuth.SignInAnonymouslyAsync(), forceTokenRefresh: false);
    }

    /// <summary>Repeats the last login without asking the player.</summary>
    public static async Task<TarnAuthFirebaseLoginResult> AutoLoginByFirebaseAsync(this TarnAuth _)
    {
        var user = VeyFirebaseAuth.User ?? throw new TarnLoginRequiredException(FirebaseLogin.NoUserMessage);
        if (TarnAuthService.Data.LoggedProvider is not { Length: > 0 } provider)
            throw new TarnLoginRequiredException(FirebaseLogin.NoLoginMessage);
        return await FirebaseLogin.AutoLoginAsync(provider, user, forceTokenRefresh: true);
    }

    public static async Task LogoutByFirebaseAsync(this TarnAuth _)
    {
        if (TarnAuthService.Data.LoggedMember is not null)
            await FirebaseLogin.Post("/api/accounts/v3/firebase/logout", null, Package).CallAsync<bool>().LogErrorsAsync("[Firebase] Logout");
        await FirebaseLogin.LogoutWithFirebaseAsync(deleteAccount: false);
    }

    /// <summary>Requests the deletion of the account. The platform service deletes it after <paramref name="day"/> days.</summary>
    public static async Task<TarnAuthFirebaseLeaveResult> LeaveByFirebaseAsync(this TarnAuth _, int day)
    {
        if (VeyFirebaseAuth.User is not { } user || TarnAuthService.Data.LoggedMember is null)
            throw new TarnLoginRequiredException(FirebaseLogin.NoLoginMessage);
        var form = new OrderedDictionary<string, object?> { ["addDay"] = day };
        // The platform service needs this code to revoke the game's access to the Apple account.
        if (user.IsApple() && FirebaseLogin.FindAppleOperation("GetAppleAuthCode")?.DynamicInvoke() is Task<string> codeRequest && await codeRequest is { Length: > 0 } code)
            form["code"] = code;
        var result = await FirebaseLogin.Post("/api/members/leave/member", form, Package).CallAsync<TarnAuthFirebaseLeaveResult>();
        await FirebaseLogin.LogoutWithFirebaseAsync(deleteAccount: false);
        return result;
    }
}
