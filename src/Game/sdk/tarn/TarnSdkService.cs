namespace Vey.Engine.Tarn;

public static class TarnSdkService
{
    public static bool IsInitialized { get; set; }

    public static bool Init(string environment)
    {
        if (IsInitialized)
        {
            VeyLogger.Info("[TarnSdk] Already Init");
            return false;
        }
        IsInitialized = true;
        try
        {
            InitEnvironment(environment);
            TarnMigrationService.Migrate();
        }
        catch
        {
            IsInitialized = false; // allow a retry: Init does nothing while this is true
            throw;
        }
        return true;
    }

    /// <summary>Deletes all stored data if the environment has changed: each environment has its own accounts.</summary>
    public static void InitEnvironment(string environment)
    {
        var previousEnvironment = Data.Environment;
        if (previousEnvironment == environment)
            return;
        if (!string.IsNullOrEmpty(previousEnvironment))
            VeyDataCacheManager.Clear();
        Data.Environment = environment;
    }

    internal static void Reload()
    {
        VeyLogger.Info("[TarnSdk] Reload");
        IsInitialized = false;
    }

    public static class Data
    {
        public static string? Environment
        {
            get => VeyDataCacheManager.GetString("tarn_environment");
            set => VeyDataCacheManager.PutOrDelete("tarn_environment", value);
        }
    }
}

/// <summary>
/// Imports the device id and consents that another game of the platform has stored on this device. Does so only once.
/// </summary>
public static class TarnMigrationService
{
    public static void Migrate()
    {
        if (Data.IsMigrationChecked)
            return;
        MigrateAuth();
        MigrateTerms();
        Platform.TarnPlatform.Instance.Clear();
        Data.IsMigrationChecked = true;
    }

    public static void MigrateAuth()
    {
        var platform = Platform.TarnPlatform.Instance;
        if (platform.GetUdid(isShared: false) is { Length: > 0 } privateId)
            Service.TarnAuthService.Data.Udid = privateId;
        else if (platform.GetUdid(isShared: true) is { Length: > 0 } sharedId)
            Service.TarnAuthService.Data.Udid = sharedId;
    }

    public static void MigrateTerms()
    {
        var platform = Platform.TarnPlatform.Instance;
        if (platform.IsTermsAgree())
            Service.TarnTermsService.Data.AgreeDate = DateTime.Now;
        if (platform.IsAdvertiseDayAgree())
            Service.TarnTermsService.Data.AdvertiseDay = true;
        if (platform.IsAdvertiseNightAgree())
            Service.TarnTermsService.Data.AdvertiseNight = true;
    }

    public static class Data
    {
        private const string Key = "tarn_migration_checked";

        public static bool IsMigrationChecked
        {
            get => VeyDataCacheManager.GetString(Key) is { Length: > 0 } text && bool.Parse(text);
            set => VeyDataCacheManager.PutOrDelete(Key, value ? value.ToString() : null);
        }
    }
}
