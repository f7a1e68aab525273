using System.Security.Cryptography;
using Emberwatch.Engine;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto.Api;

namespace HVT;

/// <summary>
/// The way in: connection, account, login. It stands in for the app shell's start-up and the platform's sign-in, with a
/// guest of this device as the player.
/// </summary>
public static class StartSequence
{
    private const string CustomTokenKey = "FirebaseCustomToken";
    private const string GuestTokenKey = "GuestSignIn";
    private const string PasswordKey = "TransferPassword";
    private const int PasswordDigits = 9;
    private const double WarmupSeconds = 10;

    /// <returns>The login's reply, or null when the server let nobody in.</returns>
    public static async Task<AuthLoginResponse?> RunAsync()
    {
        LocalServices.Begin();
        ApiBase<Api>.SetDefaultErrorHandler(new ApiErrorHandler_HVT());
        await Warmup();
        if (!await CheckSystem())
            return null;
        var isNew = Preferences.GetText(CustomTokenKey).Length == 0;
        if (isNew && !await CreateAccount())
            return null;
        var login = await Login();
        if (login is not null && (isNew || !Preferences.Has(PasswordKey)))
            await SetPassword();
        return login;
    }

    /// <summary>With it and the player's id the account can be taken to another device, so each has its own.</summary>
    private static async Task SetPassword()
    {
        var password = RandomNumberGenerator.GetString("0123456789", PasswordDigits);
        if ((await Api.Migration.SetPasswordAsync(password)).Response is not null)
            Preferences.SetSecret(PasswordKey, password);
    }

    /// <summary>A server that does not answer must not hold the title for ever: the next call will say what is wrong.</summary>
    private static async Task Warmup()
    {
        using var patience = new CancellationTokenSource(TimeSpan.FromSeconds(WarmupSeconds));
        try
        {
            await LocalServices.ReadyAsync().WaitAsync(patience.Token);
            await Api.WarmupAsync(patience.Token);
        }
        catch (Exception e)
        {
            Log.Warning("API", $"The game server does not answer yet: {e.Message}");
        }
    }

    private static async Task<bool> CheckSystem()
    {
        if ((await Api.System.CheckAsync("", "")).Response is not { } check)
            return false;
        if (check.ReviewInfo is { InReview: true } review)
            Api.ChangeInReviewHost(review.AlternativeApiHost);
        Api.ChangeKeepAliveSetting(check.KeepAliveTimeMilliseconds, check.KeepAliveTimeoutMilliseconds);
        return true; // in maintenance the next call is turned away, with the notice that the player reads
    }

    private static async Task<bool> CreateAccount()
    {
        if ((await Api.Auth.CreateAsync("")).Response is not { } created)
            return false;
        Preferences.SetSecret(CustomTokenKey, created.FirebaseCustomToken);
        return true;
    }

    private static async Task<AuthLoginResponse?> Login()
    {
        var guest = Preferences.GetText(GuestTokenKey);
        if (guest.Length == 0)
            Preferences.SetSecret(GuestTokenKey, guest = LocalServices.NewGuestToken());
        // "-1": there is no platform login that could prove anything.
        var login = (await Api.Auth.LoginAsync(guest, Preferences.GetText(CustomTokenKey), "-1")).Response;
        if (login?.UserPublic is null)
            return null;
        ApiBase<Api>.SetAuthToken(login.GameAuthToken);
        return login;
    }
}
