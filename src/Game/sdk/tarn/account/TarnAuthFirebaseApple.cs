using Vey.Engine.Apple;
using Vey.Engine.Apple.Web;
using Vey.Engine.Firebase.Auth;
using Vey.Engine.Tarn.Service;
using FirebaseLogin = Vey.Engine.Tarn.Auth.Firebase.TarnAuthFirebaseInternal;

namespace Vey.Engine.Tarn.Auth.Firebase.Apple;

public static class TarnAuthFirebaseAppleSettings
{
    public static string Version
    {
        get => VeySettings.Get("tarn_auth_firebase_apple_version") ?? TarnSettings.DefaultVersion;
        set => VeySettings.Set("tarn_auth_firebase_apple_version", value);
    }
}

public static class TarnAuthFirebaseApple
{
    private static readonly PackageInfo s_packageInfo = new("auth.firebase.apple", TarnAuthFirebaseAppleSettings.Version);

    public static async Task<TarnAuthFirebaseLoginResult> LoginByFirebaseAppleAsync(this TarnAuth _)
    {
        var user = await VeyFirebaseAuth.SignInWithCredentialAsync(CreateCredential(await TarnAuthFirebaseAppleImpl.LoginAsync()));
        return await FirebaseLogin.LoginAndLinkAsync(FirebaseLogin.FirebaseProvider, s_packageInfo, user, forceTokenRefresh: false);
    }

    /// <summary>Links an Apple account to the current user.</summary>
    public static async Task<TarnAuthFirebaseLoginResult> LinkFirebaseAppleAsync(this TarnAuth _)
    {
        var user = VeyFirebaseAuth.User ?? throw new TarnLoginRequiredException(FirebaseLogin.NoUserMessage);
        if (user.IsApple())
            return await FirebaseLogin.LoginAndLinkAsync(FirebaseLogin.FirebaseProvider, s_packageInfo, user, forceTokenRefresh: true);
        var apple = await TarnAuthFirebaseAppleImpl.LoginAsync();
        try
        {
            user = await VeyFirebaseAuth.LinkWithCredentialAsync(CreateCredential(apple));
            return await FirebaseLogin.LoginAndLinkAsync(FirebaseLogin.FirebaseProvider, s_packageInfo, user, forceTokenRefresh: false);
        }
        catch (VeyFirebaseAuthAlreadyLinkedException error)
        {
            throw new TarnFirebaseAuthLinkConflictException(error.Message, await FirebaseLogin.ConflictCheck("APPLE", apple.User, null));
        }
    }

    public static async Task<bool> UnlinkFirebaseAppleAsync(this TarnAuth _)
    {
        if (!VeyFirebaseAuth.IsLoggedIn)
            throw new TarnLoginRequiredException(FirebaseLogin.NoUserMessage);
        if (VeyFirebaseAuth.ProviderIds.Count == 1)
            throw new TarnFirebaseAuthUnlinkException();
        await VeyFirebaseAuth.UnlinkAsync(IdentityProviders.Apple);
        VeyApple.Logout();
        return await FirebaseLogin.UnlinkAsync(s_packageInfo);
    }

    private static IdentityCredential CreateCredential(VeyAppleCredential apple) => new(IdentityProviders.Apple, apple.Token, apple.AuthorizationCode);
}

internal static class TarnAuthFirebaseAppleImpl
{
    /// <summary>
    /// Signs in with Apple on a web page. Apple sends its response to the platform service, which redirects to the game.
    /// </summary>
    public static Task<VeyAppleCredential> LoginAsync()
    {
        VeyAppleSetup.RedirectUri = TarnConstants.Domain.Api + "/api/accounts/apple/callback";
        return VeyAppleWithWeb.LoginAsync();
    }

    public static async Task<string> GetAppleAuthCode() => (await LoginAsync()).AuthorizationCode;
}
