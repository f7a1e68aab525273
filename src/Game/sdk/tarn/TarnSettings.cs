namespace Vey.Engine.Tarn;

/// <summary>Server environments of the platform service.</summary>
public enum TarnEnvironment
{
    Dev = 0,
    Qa = 1,
    Rdy = 2,
    Prod = 3,
}

/// <summary>Settings of the platform's client, stored in <see cref="VeySettings"/>.</summary>
public static class TarnSettings
{
    internal const string DefaultVersion = "1.0.0";

    public static int AppId
    {
        get
        {
            var id = VeySettings.Get("tarn_app_id") ?? PlatformSettings.Current.AppId;
            return int.TryParse(id, out var number) ? number
                : throw new PlatformNotSupportedException($"EMBERWATCH_APP_ID must be a number, not \"{id}\".");
        }
        set => VeySettings.Set("tarn_app_id", value.ToString());
    }

    public static string? AppKey
    {
        get => VeySettings.Get("tarn_app_key") ?? PlatformSettings.Current.AppKey;
        set => VeySettings.Set("tarn_app_key", value);
    }

    public static string? AppSecret
    {
        get => VeySettings.Get("tarn_app_secret") ?? PlatformSettings.Current.AppSecret;
        set => VeySettings.Set("tarn_app_secret", value);
    }

    public static TarnEnvironment Environment
    {
        get => VeySettings.Get("tarn_env") is { Length: > 0 } name ? Enum.Parse<TarnEnvironment>(name) : TarnEnvironment.Prod;
        set => VeySettings.Set("tarn_env", value.ToString());
    }

    /// <summary>Whether to use the platform's alternative hosts, whose names end with "_DSA", such as "API_DSA".</summary>
    public static bool DSA
    {
        get => VeySettings.GetFlag("tarn_dsa", defaultValue: false);
        set => VeySettings.SetFlag("tarn_dsa", value);
    }

    /// <summary>Whether players in Korea see a toast when they change their consent to advertising messages.</summary>
    public static bool AdToastShow
    {
        get => VeySettings.GetFlag("tarn_advertise_toast", defaultValue: false);
        set => VeySettings.SetFlag("tarn_advertise_toast", value);
    }

    public static string Version
    {
        get => VeySettings.Get("tarn_version") ?? DefaultVersion;
        set => VeySettings.Set("tarn_version", value);
    }

    public static void SetDefault() => (Environment, DSA, AdToastShow) = (TarnEnvironment.Qa, true, true);
}
