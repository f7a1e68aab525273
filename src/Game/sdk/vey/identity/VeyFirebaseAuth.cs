using Impl = Vey.Engine.Firebase.Auth.VeyFirebaseAuthImpl;

namespace Vey.Engine.Firebase.Auth;

/// <summary>Obtains the player's credentials from a sign-in provider.</summary>
public interface IFederatedProvider
{
    Task<IdentityCredential> GetCredentialAsync();
}

/// <summary>Signs users in and out, and links their accounts to providers.</summary>
public static class VeyFirebaseAuth
{
    public static bool IsLoggedIn => User is not null;

    public static IdentityUser? User => Impl.User;

    /// <summary>Providers linked to the current user.</summary>
    public static HashSet<string> ProviderIds => User?.ProviderIds.Where(static id => id != IdentityProviders.SignInService).ToSet() ?? [];

    public static bool IsAnonymous => User?.IsAnonymous ?? false;

    public static bool IsFacebook(this IdentityUser user) => ProviderIds.Contains(IdentityProviders.Facebook);

    public static bool IsApple(this IdentityUser user) => ProviderIds.Contains(IdentityProviders.Apple);

    public static bool IsGoogle(this IdentityUser user) => ProviderIds.Contains(IdentityProviders.Google);

    public static bool IsGameCenter(this IdentityUser user) => ProviderIds.Contains(IdentityProviders.GameCenter);

    public static bool IsPlayGames(this IdentityUser user) => ProviderIds.Contains(IdentityProviders.PlayGames);

    public static Task InitAsync() => Impl.InitAsync();

    public static Task<IdentityUser> SignInAnonymouslyAsync() => RunWithExceptionTranslationAsync(static () => Impl.Auth!.SignInAnonymouslyAsync());

    public static Task<IdentityUser> SignInWithCredentialAsync(IdentityCredential credential) => RunWithExceptionTranslationAsync(() => Impl.Auth!.SignInWithCredentialAsync(credential));

    public static Task<IdentityUser> SignInWithProviderAsync(IdentityCredential credential) => SignInWithCredentialAsync(credential);

    public static Task<IdentityUser> SignInWithProviderAsync(IFederatedProvider provider) =>
        RunWithExceptionTranslationAsync(async () => await Impl.Auth!.SignInWithCredentialAsync(await provider.GetCredentialAsync()));

    public static Task<IdentityUser> LinkWithCredentialAsync(IdentityCredential credential) => Change(user => user.LinkWithCredentialAsync(credential));

    public static Task<IdentityUser> LinkWithProviderAsync(IFederatedProvider provider) =>
        Change(async user => await user.LinkWithCredentialAsync(await provider.GetCredentialAsync()));

    public static Task<IdentityUser> UnlinkAsync(string providerId) => Change(user => user.UnlinkAsync(providerId));

    public static Task<string> TokenAsync(bool forceRefresh) => RunWithExceptionTranslationAsync(() => GetRequiredUser().TokenAsync(forceRefresh));

    /// <returns>False if no user was signed in.</returns>
    public static async Task<bool> SignOutAsync()
    {
        await InitAsync();
        if (!IsLoggedIn)
            return false;
        Impl.Auth!.SignOut();
        return true;
    }

    public static Task DeleteAsync() => RunWithExceptionTranslationAsync(static async () =>
    {
        await GetRequiredUser().DeleteAsync();
        return true;
    });

    private static Task<IdentityUser> Change(Func<IdentityUser, Task> update) => RunWithExceptionTranslationAsync(async () =>
    {
        var user = GetRequiredUser();
        await update(user);
        return user;
    });

    private static IdentityUser GetRequiredUser() => Impl.Auth!.CurrentUser ?? throw new VeyFirebaseAuthLoginRequireException();

    private static async Task<T> RunWithExceptionTranslationAsync<T>(Func<Task<T>> operation)
    {
        await InitAsync();
        try
        {
            return await operation();
        }
        catch (OperationCanceledException)
        {
            throw new VeyCancelException();
        }
        catch (Exception error) when (error is not VeyException)
        {
            var translated = new VeyFirebaseAuthException(error);
            VeyLogger.Debug($"[Firebase-Auth] Handle Error: {translated.ErrorCode}");
            throw translated.ErrorCode switch
            {
                VeyFirebaseAuthAlreadyLinkedException.Code => new VeyFirebaseAuthAlreadyLinkedException(error),
                VeyFirebaseAuthNoSuchProviderException.Code => new VeyFirebaseAuthNoSuchProviderException(error),
                _ => translated,
            };
        }
    }
}
