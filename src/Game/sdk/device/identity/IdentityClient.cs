using Newtonsoft.Json;

namespace HVT;

/// <summary>
/// Client of the sign-in service. Users start out anonymous and can be linked to accounts of providers. The signed-in
/// user is remembered across restarts. To be used on the main thread only.
/// </summary>
public sealed class IdentityClient : IDisposable
{
    /// <summary>Error code of the service: the user no longer exists.</summary>
    internal const int UnknownUserCode = 17;

    private const string KeychainKey = "identity";

    private static IdentityClient? s_default;

    private IdentityClient()
    {
        if (Keychain.Get(KeychainKey) is { } json)
            CurrentUser = new IdentityUser(this, JsonConvert.DeserializeObject<IdentitySession>(json)!);
    }

    public static IdentityClient Default => s_default ??= new IdentityClient();

    /// <summary>Null if no user is signed in. The object stays the same until another user signs in.</summary>
    public IdentityUser? CurrentUser { get; private set; }

    /// <summary>Raised when a user signs in or out, before the task of that call completes.</summary>
    public event Action? CurrentUserChanged;

    /// <summary>Creates an anonymous user, unless the current user is already anonymous.</summary>
    public async Task<IdentityUser> SignInAnonymouslyAsync() =>
        CurrentUser is { IsAnonymous: true } anonymousUser ? anonymousUser : StartSession(await SendAsync("anonymous"));

    /// <summary>Signs in the user who owns the provider's account, and signs out the current user.</summary>
    public async Task<IdentityUser> SignInWithCredentialAsync(IdentityCredential credential) =>
        StartSession(await SendAsync("signin", ("provider", credential.Provider), ("token", credential.Token), ("code", credential.Code)));

    public void SignOut() => SetCurrentUser(null);

    /// <summary>Releases the client without signing the user out.</summary>
    public void Dispose()
    {
        CurrentUser = null;
        if (s_default == this)
            s_default = null;
    }

    internal async Task<IdentitySession> SendAsync(string operation, params (string, string?)[] fields)
    {
        try
        {
            return (await DeviceServiceClient.PostAsync("/identity/" + operation, fields)).ToObject<IdentitySession>()!;
        }
        catch (DeviceServiceException error) when (error.Code == UnknownUserCode)
        {
            SignOut(); // the service doesn't know this user anymore: sign out, or every start of the game would fail
            throw;
        }
    }

    internal static void SaveSession(IdentitySession? session) =>
        Keychain.Set(KeychainKey, session is null ? null : JsonConvert.SerializeObject(session with { IdToken = null }));

    private IdentityUser StartSession(IdentitySession session)
    {
        var user = new IdentityUser(this, session);
        SaveSession(session);
        SetCurrentUser(user);
        return user;
    }

    private void SetCurrentUser(IdentityUser? user)
    {
        if (CurrentUser == user)
            return;
        if (user is null)
            SaveSession(null);
        CurrentUser = user;
        CurrentUserChanged?.Invoke();
    }
}

/// <summary>Credentials for an account at a sign-in provider.</summary>
/// <param name="Token">The provider's identity token.</param>
/// <param name="Code">Authorization code, which only some providers issue.</param>
public sealed record IdentityCredential(string Provider, string Token, string? Code = null);

public static class IdentityProviders
{
    /// <summary>The sign-in service itself, which is listed among the providers of every user.</summary>
    public const string SignInService = "firebase";
    public const string Google = "google.com";
    public const string Apple = "apple.com";
    public const string Facebook = "facebook.com";
    public const string GameCenter = "gc.apple.com";
    public const string PlayGames = "playgames.google.com";
}
