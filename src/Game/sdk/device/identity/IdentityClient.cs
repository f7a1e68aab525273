using Newtonsoft.Json;

namespace HVT;

/// <summary>
/// Who plays on this device. The sign-in service knows each player as a user, first a nameless one, later with accounts
/// of providers. The user outlives the game; all of this belongs to the main thread.
/// </summary>
public sealed class IdentityClient : IDisposable
{
    /// <summary>The service knows no such user any more, for its data are gone.</summary>
    internal const int UnknownUser = 17;

    private const string SessionName = "identity";

    private static IdentityClient? s_default;

    private IdentityClient()
    {
        if (Keychain.Get(SessionName) is { } kept)
            CurrentUser = new IdentityUser(this, JsonConvert.DeserializeObject<IdentitySession>(kept)!);
    }

    public static IdentityClient Default => s_default ??= new IdentityClient();

    /// <summary>One and the same object for as long as this user is signed in.</summary>
    public IdentityUser? CurrentUser { get; private set; }

    /// <summary>Somebody else is signed in now, or nobody. Raised before the call that did it ends.</summary>
    public event Action? StateChanged;

    /// <summary>A new nameless user, or the one who is signed in already.</summary>
    public async Task<IdentityUser> SignInAnonymouslyAsync() =>
        CurrentUser is { IsAnonymous: true } same ? same : Enter(await AskAsync("anonymous"));

    /// <summary>The user of that account takes the place of whoever was signed in.</summary>
    public async Task<IdentityUser> SignInWithCredentialAsync(IdentityCredential credential) =>
        Enter(await AskAsync("signin", ("provider", credential.Provider), ("token", credential.Token), ("code", credential.Code)));

    public void SignOut() => Become(null);

    /// <summary>Lets go of the device's user without signing them out.</summary>
    public void Dispose()
    {
        CurrentUser = null;
        if (s_default == this)
            s_default = null;
    }

    internal async Task<IdentitySession> AskAsync(string operation, params (string, string?)[] fields)
    {
        try
        {
            return (await DeviceService.PostAsync("/identity/" + operation, fields)).ToObject<IdentitySession>()!;
        }
        catch (DeviceServiceException error) when (error.Code == UnknownUser)
        {
            SignOut(); // or every start would fail with this user
            throw;
        }
    }

    internal static void Keep(IdentitySession? session) =>
        Keychain.Set(SessionName, session is null ? null : JsonConvert.SerializeObject(session with { IdToken = null }));

    private IdentityUser Enter(IdentitySession session)
    {
        var user = new IdentityUser(this, session);
        Keep(session);
        Become(user);
        return user;
    }

    private void Become(IdentityUser? user)
    {
        if (CurrentUser == user)
            return;
        if (user is null)
            Keep(null);
        CurrentUser = user;
        StateChanged?.Invoke();
    }
}

/// <summary>Proof of an account at a provider.</summary>
/// <param name="Token">The provider's identity token.</param>
/// <param name="Code">What some providers give beside it.</param>
public sealed record IdentityCredential(string Provider, string Token, string? Code = null);

public static class IdentityProviders
{
    /// <summary>The service's own entry, which every user has.</summary>
    public const string Own = "firebase";
    public const string Google = "google.com";
    public const string Apple = "apple.com";
    public const string Facebook = "facebook.com";
    public const string GameCenter = "gc.apple.com";
    public const string PlayGames = "playgames.google.com";
}
