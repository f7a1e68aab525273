namespace Vey.Engine.Google;

public sealed class VeyGoogleException : VeyException
{
    public VeyGoogleException(string message) : base(message) => Status = GoogleSignInException.DeveloperError;

    public VeyGoogleException(GoogleSignInException cause) : base(cause) => Status = cause.Status;

    public int Status { get; }
}

public static class VeyGoogleSetup
{
    public static string? WebClientId
    {
        get => VeySettings.Get("vey_google_web_client_id");
        set => VeySettings.Set("vey_google_web_client_id", value);
    }
}

public static class VeyGoogleData
{
    /// <summary>Who last chose an account by hand.</summary>
    public static string? GoogleUserId
    {
        get => VeyDataCacheManager.GetString("vey_google_user_id");
        set => VeyDataCacheManager.PutOrDelete("vey_google_user_id", value);
    }
}

/// <summary>Signs in with Google: silently if the player is known, else with Google's own screen.</summary>
public static class VeyGoogle
{
    public static bool IsLoggedIn => !string.IsNullOrEmpty(VeyGoogleData.GoogleUserId);

    public static void Init()
    {
        if (string.IsNullOrEmpty(VeyGoogleSetup.WebClientId))
            throw new VeyGoogleException("Google web client id is empty, Engine > Vey > Google > Setup");
        GoogleSignIn.Configured ??= new GoogleSignIn(VeyGoogleSetup.WebClientId);
    }

    public static async Task<GoogleUser> LoginAsync()
    {
        VeyLogger.Debug("[Google] Login");
        Init();
        try
        {
            return await GoogleSignIn.Configured!.SignInSilentlyAsync();
        }
        catch (OperationCanceledException)
        {
            throw new VeyCancelException();
        }
        catch (Exception error)
        {
            VeyLogger.Debug($"[Google] SignInSilently error, {error.Message}");
        }
        try
        {
            var user = await GoogleSignIn.Configured!.SignInAsync();
            VeyGoogleData.GoogleUserId = user.UserId;
            return user;
        }
        catch (OperationCanceledException)
        {
            throw new VeyCancelException();
        }
        catch (GoogleSignInException error)
        {
            // Phones report a player who goes back as an error.
            throw error.Status is GoogleSignInException.Canceled or GoogleSignInException.Error ? new VeyCancelException() : new VeyGoogleException(error);
        }
    }

    public static Task LogoutAsync() => Leave("Logout", static () => { });

    /// <summary>Takes the game's rights back as well.</summary>
    public static Task DisconnectAsync() => Leave("Disconnect", static () => GoogleSignIn.Configured!.Disconnect());

    private static async Task Leave(string what, Action first)
    {
        VeyLogger.Debug($"[Google] {what}");
        Init();
        try
        {
            await GoogleSignIn.Configured!.SignInSilentlyAsync(); // signing out needs somebody who is signed in
        }
        catch (Exception error)
        {
            VeyLogger.Debug($"[Google] SignInSilently error, {error.Message}");
        }
        VeyGoogleData.GoogleUserId = null;
        first();
        GoogleSignIn.Configured!.SignOut();
    }
}
