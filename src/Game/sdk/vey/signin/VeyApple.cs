namespace Vey.Engine.Apple;

/// <summary>Result of a sign-in with Apple. Apple only sends email and name the first time.</summary>
public sealed class VeyAppleCredential(string user, string? email, string? name, string token, string code)
{
    public string User { get; } = user;
    public string? Email { get; } = email;
    public string? Name { get; } = name;

    /// <summary>Apple's identity token.</summary>
    public string Token { get; } = token;

    /// <summary>Can only be used once.</summary>
    public string AuthorizationCode { get; } = code;
}

public sealed class VeyAppleException(string message) : VeyException(message);

public static class VeyAppleData
{
    public static string? AppleUserId
    {
        get => VeyDataCacheManager.GetString("vey_apple_user_id");
        set => VeyDataCacheManager.PutOrDelete("vey_apple_user_id", value);
    }
}

/// <summary>Native sign-in with Apple, which only Apple devices support.</summary>
public static class VeyApple
{
    public static bool IsLoggedIn => !string.IsNullOrEmpty(VeyAppleData.AppleUserId);

    public static Task<VeyAppleCredential> LoginAsync() => VeyComponentFactory.AddComponent<VeyAppleMono>().GetTask();

    public static void Logout()
    {
        VeyLogger.Debug("[Apple] Logout");
        VeyAppleData.AppleUserId = null;
    }
}

/// <summary>An attempt to use Apple's native sign-in. Always fails, because only Apple devices support it.</summary>
public sealed class VeyAppleMono : Component
{
    private readonly TaskCompletionSource<VeyAppleCredential> source = new();

    public Task<VeyAppleCredential> GetTask() => source.Task;

    protected override void OnStart()
    {
        source.TrySetException(new VeyAppleException("Unsupported platform"));
        DestroyNow();
    }
}
