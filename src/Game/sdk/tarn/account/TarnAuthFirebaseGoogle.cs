using Vey.Engine.Firebase.Auth;
using Vey.Engine.Google;
using Vey.Engine.Tarn.Service;
using FirebaseLogin = Vey.Engine.Tarn.Auth.Firebase.TarnAuthFirebaseInternal;

namespace Vey.Engine.Tarn.Auth.Firebase.Google;

public static class TarnAuthFirebaseGoogleSettings
{
    public static string Version
    {
        get => VeySettings.Get("tarn_auth_firebase_google_version") ?? TarnSettings.DefaultVersion;
        set => VeySettings.Set("tarn_auth_firebase_google_version", value);
    }
}

public static class TarnAuthFirebaseGoogle
{
    private static readonly PackageInfo s_packageInfo = new("auth.firebase.google", TarnAuthFirebaseGoogleSettings.Version);

    public static async Task<TarnAuthFirebaseLoginResult> LoginByFirebaseGoogleAsync(this TarnAuth _)
    {
        var google = await VeyGoogle.LoginAsync();
        try
        {
            var user = await VeyFirebaseAuth.SignInWithCredentialAsync(CreateCredential(google));
            return await FirebaseLogin.LoginAndLinkAsync(FirebaseLogin.FirebaseProvider, s_packageInfo, user, forceTokenRefresh: false);
        }
        catch
        {
            await VeyGoogle.LogoutAsync(); // sign out of Google, so that the player can choose another account at the next attempt
            throw;
        }
    }

    /// <summary>Links a Google account to the current user.</summary>
    public static async Task<TarnAuthFirebaseLoginResult> LinkFirebaseGoogleAsync(this TarnAuth _)
    {
        var user = VeyFirebaseAuth.User ?? throw new TarnLoginRequiredException(FirebaseLogin.NoUserMessage);
        if (user.IsGoogle())
            return await FirebaseLogin.LoginAndLinkAsync(FirebaseLogin.FirebaseProvider, s_packageInfo, user, forceTokenRefresh: true);
        var google = await VeyGoogle.LoginAsync();
        try
        {
            user = await VeyFirebaseAuth.LinkWithCredentialAsync(CreateCredential(google));
            return await FirebaseLogin.LoginAndLinkAsync(FirebaseLogin.FirebaseProvider, s_packageInfo, user, forceTokenRefresh: false);
        }
        catch (VeyException error)
        {
            await VeyGoogle.LogoutAsync();
            if (error is not VeyFirebaseAuthAlreadyLinkedException)
                throw;
            throw new TarnFirebaseAuthLinkConflictException(error.Message, await FirebaseLogin.ConflictCheck("GOOGLE", google.UserId, null));
        }
    }

    public static async Task<bool> UnlinkFirebaseGoogleAsync(this TarnAuth _)
    {
        if (!VeyFirebaseAuth.IsLoggedIn)
            throw new TarnLoginRequiredException(FirebaseLogin.NoUserMessage);
        if (VeyFirebaseAuth.ProviderIds.Count == 1)
            throw new TarnFirebaseAuthUnlinkException();
        await VeyFirebaseAuth.UnlinkAsync(IdentityProviders.Google);
        await VeyGoogle.LogoutAsync();
        return await FirebaseLogin.UnlinkAsync(s_packageInfo);
    }

    private static IdentityCredential CreateCredential(GoogleUser google) => new(IdentityProviders.Google, google.IdToken);
}
