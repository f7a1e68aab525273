/*
 * Keeps one user's session in step with the sign-in service. The public operations go through the
 * private SendAsync, which adds the refresh token, sends the request through IdentityClient, and
 * takes the id token and provider list from the reply. The id token is held in memory, apart from
 * the session, which is what gets stored.
 */
using Newtonsoft.Json;

namespace HVT;

/// <summary>The sign-in service's data about a user, as stored on this device.</summary>
internal sealed record IdentitySession(
    [property: JsonProperty("user")] string User,
    [property: JsonProperty("providers")] string[] Providers,
    [property: JsonProperty("refresh_token")] string RefreshToken,
    [property: JsonProperty("id_token")] string? IdToken = null);

/// <summary>A signed-in user. Linking and unlinking providers updates this object.</summary>
public sealed class IdentityUser
{
    private readonly IdentityClient _client;
    private IdentitySession _session;
    private string? _idToken;

    internal IdentityUser(IdentityClient client, IdentitySession session)
    {
        _client = client;
        _idToken = session.IdToken;
        _session = session with { IdToken = null };
    }

    public string UserId => _session.User;

    public bool IsAnonymous => _session.Providers.Length == 0;

    public IEnumerable<string> ProviderIds => _session.Providers.Prepend(IdentityProviders.SignInService);

    /// <summary>
    /// Returns an id token, valid for some days. Uses the cached token unless <paramref name="forceRefresh"/> is set.
    /// </summary>
    public async Task<string> TokenAsync(bool forceRefresh)
    {
        if (forceRefresh || _idToken is null)
            await SendAsync("token");
        return _idToken!;
    }

    public Task LinkWithCredentialAsync(IdentityCredential credential) =>
        SendAsync("link", ("provider", credential.Provider), ("token", credential.Token), ("code", credential.Code));

    public Task UnlinkAsync(string provider) => SendAsync("unlink", ("provider", provider));

    public async Task DeleteAsync()
    {
        // Must succeed first: if it throws, the sign-out below is skipped.
        await SendAsync("delete");
        _client.SignOut();
    }

    private async Task SendAsync(string operation, params (string, string?)[] fields)
    {
        var reply = await _client.SendAsync(operation, [("refresh_token", _session.RefreshToken), .. fields]);
        // A reply without a token clears the cache, so the next TokenAsync asks again.
        _idToken = reply.IdToken;
        // Must be compared before _session is replaced below.
        var haveProvidersChanged = !_session.Providers.SequenceEqual(reply.Providers);
        // The reply's refresh token is ignored; the user keeps the one from sign-in.
        _session = reply with { IdToken = null, RefreshToken = _session.RefreshToken };
        // A reply can arrive after another user has signed in; saving then would overwrite that
        // user's stored session.
        if (haveProvidersChanged && _client.CurrentUser == this)
            IdentityClient.SaveSession(_session);
    }
}
