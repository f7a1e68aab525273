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
    /// <summary>The account that the player last chose in the account picker.</summary>
    public static string? GoogleUserId
    {
        get => VeyDataCacheManager.GetString("vey_google_user_id");
        set => VeyDataCacheManager.PutOrDelete("vey_google_user_id", value);
    }
}

/// <summary>
/// Signs in with Google. Reuses the last account if possible; otherwise the player chooses one in the account picker.
/// </summary>
public static class VeyGoogle
{
    public static bool IsLoggedIn => !string.IsNullOrEmpty(VeyGoogleData.GoogleUserId);

    public static void Init()
    {
        if (string.IsNullOrEmpty(VeyGoogleSetup.WebClientId))
            throw new VeyGoogleException("Google web client id is empty, Engine > Vey > Google > Setup");
        GoogleSignIn.Instance ??= new GoogleSignIn(VeyGoogleSetup.WebClientId);
    }

    public static async Task<GoogleUser> LoginAsync()
    {
        VeyLogger.Debug("[Google] Login");
        Init();
        try
        {
            return await GoogleSignIn.Instance!.SignInSilentlyAsync();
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
            var user = await GoogleSignIn.Instance!.SignInAsync();
            VeyGoogleData.GoogleUserId = user.UserId;
            return user;
        }
        catch (OperationCanceledException)
        {
            throw new VeyCancelException();
        }
        catch (GoogleSignInException error)
        {
            // On phones, the status Error can also mean that the player left the account picker.
            throw error.Status is GoogleSignInException.Canceled or GoogleSignInException.Error ? new VeyCancelException() : new VeyGoogleException(error);
        }
    }

    public static Task LogoutAsync() => SignOutAsync("Logout", static () => { });

    /// <summary>Signs out and revokes the game's access to the account.</summary>
    public static Task DisconnectAsync() => SignOutAsync("Disconnect", static () => GoogleSignIn.Instance!.Disconnect());

    private static async Task SignOutAsync(string operation, Action disconnect)
    {
        VeyLogger.Debug($"[Google] {operation}");
        Init();
        try
        {
            await GoogleSignIn.Instance!.SignInSilentlyAsync(); // sign in first: signing out only works for a signed-in user
        }
        catch (Exception error)
        {
            VeyLogger.Debug($"[Google] SignInSilently error, {error.Message}");
        }
        VeyGoogleData.GoogleUserId = null;
        disconnect();
        GoogleSignIn.Instance!.SignOut();
    }
}
