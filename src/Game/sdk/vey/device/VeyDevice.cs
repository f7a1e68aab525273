namespace Vey.Engine.Device;

/// <summary>Device information for the platform service, read once after each start.</summary>
public static class VeyDevice
{
    private static string? _deviceIdentifier, _vendorId, _netCountryIso, _netCarrier, _osVersion, _adid;

    public static string EngineDeviceIdentifier => _deviceIdentifier ??= DeviceProfile.Current.Id;

    public static string VendorId => _vendorId ??= DeviceProfile.Current.Id;

    public static string NetCountryIso => _netCountryIso ??= Platform.VeyPlatform.Instance.GetNetCountryIso();

    public static string NetCarrier => _netCarrier ??= Platform.VeyPlatform.Instance.GetNetCarrier();

    public static string OSVersion => _osVersion ??= Platform.VeyPlatform.Instance.GetOsVersion();

    /// <summary>The advertising id; null if the player denies access or the device has none.</summary>
    public static async Task<string?> GetAdidAsync()
    {
        if (_adid is not null)
            return _adid;
        if (!await Platform.VeyPlatform.Instance.RequestAdidPermissionAsync())
            return null;
        return _adid = await Platform.VeyPlatform.Instance.GetAdidAsync();
    }

    internal static void Reload() => _deviceIdentifier = _vendorId = _netCountryIso = _netCarrier = _osVersion = _adid = null;
}

/// <summary>Currently unused.</summary>
public static class VeyPermission
{
    /// <summary>Opens the app's permissions in the system settings.</summary>
    public static void OpenSettings() => Platform.VeyPlatform.Instance.OpenPermissionSettings();
}

/// <summary>Settings for builds that must ask before tracking the player across apps. Currently unused.</summary>
public static class VeyDeviceSetup
{
    private const string EnabledKey = "vey_use_ios_user_tracking_usage_description";
    private const string DescriptionKey = "vey_ios_user_tracking_usage_description";

    public static bool UseIosUserTrackingUsageDescription
    {
        get => VeySettings.GetFlag(EnabledKey, defaultValue: false);
        set => VeySettings.SetFlag(EnabledKey, value);
    }

    public static string? IosUserTrackingUsageDescription
    {
        get => VeySettings.Get(DescriptionKey);
        set => VeySettings.Set(DescriptionKey, value);
    }
}
