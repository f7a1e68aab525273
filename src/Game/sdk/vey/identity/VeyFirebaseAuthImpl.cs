namespace Vey.Engine.Firebase.Auth;

/// <summary>Holds the client of the sign-in service and the current user.</summary>
public static class VeyFirebaseAuthImpl
{
    public static IdentityClient? Auth { get; set; }

    public static IdentityUser? User { get; set; }

    public static Task InitAsync()
    {
        if (Auth is not null)
            return Task.CompletedTask;
        VeyLogger.Debug("[Firebase-Auth] Init");
        Auth = IdentityClient.Default;
        Auth.CurrentUserChanged += AuthStateChanged;
        AuthStateChanged(); // initializes User: a user may still be signed in from the last start
        return Task.CompletedTask;
    }

    public static void Dispose()
    {
        if (Auth is not null)
        {
            Auth.CurrentUserChanged -= AuthStateChanged;
            Auth.Dispose();
        }
        (Auth, User) = (null, null);
    }

    internal static void Reload()
    {
        VeyLogger.Info("[Firebase-Auth] Reload");
        Dispose();
    }

    private static void AuthStateChanged()
    {
        var user = Auth?.CurrentUser;
        if (user == User)
            return;
        if (user is null)
            VeyLogger.Debug($"[Firebase-Auth] Signed out {User!.UserId}");
        User = user;
        if (user is not null)
            VeyLogger.Debug($"[Firebase-Auth] Signed in {user.UserId}");
    }
}

public sealed class VeyFirebaseAuthAutoInit : IVeyInit
{
    public Task InitAsync(string environment) => VeyFirebaseAuthImpl.InitAsync();
}
