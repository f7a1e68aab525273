using Vey.Engine.Firebase.Auth;
using Vey.Engine.Tarn.Service;

namespace Vey.Engine.Tarn.Auth.Firebase;

/// <summary>Steps that all login methods share.</summary>
internal static class TarnAuthFirebaseInternal
{
    public const string GuestProvider = "GUEST";
    public const string FirebaseProvider = "FIREBASE";
    public const string NoUserMessage = "The firebase user is not logged in.";
    public const string NoLoginMessage = "Login required.";

    private const string ModuleName = "Vey.Engine.Tarn.Auth.Firebase";

    public static async Task<TarnAuthFirebaseLoginResult> LoginAndLinkAsync(string provider, PackageInfo packageInfo, IdentityUser fbUser, bool forceTokenRefresh)
    {
        // If a different user was logged in, log out, so that the platform service treats this as a new device.
        if (Data.LoggedFirebaseUserId is { Length: > 0 } previousUserId && previousUserId != fbUser.UserId)
            await LogoutAsync();
        var fields = new OrderedDictionary<string, object?> { ["provider"] = provider, ["provider_jwt"] = await VeyFirebaseAuth.TokenAsync(forceTokenRefresh) };
        if (provider != GuestProvider)
            fields["provider_user_srl"] = fbUser.UserId;
        var result = await LoginAsync("/api/accounts/v3/firebase/login", provider, packageInfo, fields);
        Data.LoggedFirebaseUserId = fbUser.UserId;
        return result;
    }

    public static async Task<TarnAuthFirebaseLoginResult> AutoLoginAsync(string provider, IdentityUser fbUser, bool forceTokenRefresh)
    {
        var fields = new OrderedDictionary<string, object?> { ["provider"] = provider, ["provider_user_srl"] = fbUser.UserId };
        var result = await LoginAsync("/api/accounts/v3/firebase/autologin", provider, TarnAuthFirebase.Package, fields);
        if (result.Member.ForceRefreshToken)
            _ = VeyFirebaseAuth.TokenAsync(forceTokenRefresh).LogErrorsAsync("[Firebase] Token");
        return result;
    }

    /// <summary>Finds the owner of a provider account that could not be linked; null if the platform service names none.</summary>
    public static async Task<TarnAuthFirebaseConflictMemberResult?> ConflictCheck(string provider, string providerSnsSrl, string? snsMigrationUserId)
    {
        var form = new OrderedDictionary<string, object?>
        {
            ["provider_sns"] = provider,
            ["provider_sns_srl"] = providerSnsSrl,
            ["app_id"] = TarnSettings.AppId,
            ["sns_migration_user_id"] = snsMigrationUserId,
        };
        return (await Post("/api/accounts/v3/firebase/search/conflict/v2", form, TarnAuthFirebase.Package).CallAsync<TarnAuthFirebaseConflictSearchResult>()).ConflictInfo;
    }

    /// <summary>Notifies the platform service that a provider was unlinked.</summary>
    public static async Task<bool> UnlinkAsync(PackageInfo packageInfo)
    {
        var form = new OrderedDictionary<string, object?>
        {
            ["app_id"] = TarnSettings.AppId,
            ["provider_jwt"] = await VeyFirebaseAuth.TokenAsync(true),
            ["provider_user_srl"] = VeyFirebaseAuth.User!.UserId,
        };
        await Post("/api/accounts/v3/firebase/unlink", form, packageInfo).CallAsync<TarnAuthFirebaseUnlinkResult>();
        return true;
    }

    public static async Task LogoutWithFirebaseAsync(bool deleteAccount)
    {
        if (VeyFirebaseAuth.User is { } user)
        {
            if (user.IsApple())
                FindAppleOperation("Logout")?.DynamicInvoke();
            if (user.IsFacebook())
                await InvokeAsync(FindOperation("Facebook", "LogoutAsync"));
            if (user.IsGoogle())
                await InvokeAsync(FindOperation("Google", "LogoutAsync"));
            try
            {
                if (deleteAccount)
                    await VeyFirebaseAuth.DeleteAsync();
                else
                    await VeyFirebaseAuth.SignOutAsync();
            }
            catch (VeyException)
            {
                VeyLogger.Error("Firebase Auth Already leave success");
            }
        }
        await LogoutAsync();
    }

    /// <summary>Clears the login and the device id. The platform service will treat this as a new device.</summary>
    public static async Task LogoutAsync()
    {
        TarnAuthService.Data.Udid = "";
        Data.LoggedFirebaseUserId = null;
        await TarnAuthService.ClearAsync();
    }

    public static Service.TarnHttp Post(string path, IDictionary<string, object?>? form, PackageInfo packageInfo) =>
        Service.TarnHttp.Post(TarnConstants.Domain.Api, path, form).SetPackageInfo(packageInfo);

    public static Delegate? FindAppleOperation(string name) => FindOperation("Apple", name);

    private static Task<TarnAuthFirebaseLoginResult> LoginAsync(string path, string provider, PackageInfo packageInfo, IDictionary<string, object?> fields) =>
        TarnAuthService.LoginAsync<TarnAuthFirebaseLoginResult, TarnAuthMemberResult>(path, provider, packageInfo, fields);

    /// <summary>Finds a method of a provider's module; null if the build doesn't include it.</summary>
    private static Delegate? FindOperation(string provider, string name) =>
        VeyReflectionUtil.CallStatic($"{ModuleName}.{provider}", $"{ModuleName}.{provider}.TarnAuthFirebase{provider}Impl", name);

    private static Task InvokeAsync(Delegate? operation) => operation?.DynamicInvoke() as Task ?? Task.CompletedTask;

    public static class Data
    {
        public static string? LoggedFirebaseUserId
        {
            get => VeyDataCacheManager.GetString("tarn_auth_firebase_user_id");
            set => VeyDataCacheManager.PutOrDelete("tarn_auth_firebase_user_id", value);
        }
    }
}
