namespace Vey.Engine.Platform;

public static class VeyPlatform
{
    public static VeyMobilePlatform Instance { get; internal set; } = new VeyAndroidPlatform();
}

/// <summary>Device information that depends on the operating system.</summary>
public class VeyMobilePlatform
{
    /// <summary>Start of the all-zero id that devices return if the user has disabled ad tracking.</summary>
    private const string DisabledAdidPrefix = "00000000-0000";

    public virtual string GetNetCountryIso() => "";

    public virtual string GetNetCarrier() => "";

    public virtual string GetOsVersion() => DeviceProfile.Current.OsVersion;

    public virtual Task<string?> GetAdidAsync()
    {
        var id = DeviceProfile.Current.AdvertisingId;
        if (id is { Length: > 0 } && !id.StartsWith(DisabledAdidPrefix, StringComparison.Ordinal))
            return Task.FromResult<string?>(id);
        VeyLogger.Debug("[Device] adid is empty");
        return Task.FromResult<string?>(null);
    }

    public virtual Task<bool> RequestAdidPermissionAsync() => Task.FromResult(true);

    public virtual void OpenPermissionSettings() { }
}

/// <summary>
/// The Android phone that this desktop pretends to be. It has no SIM card. The device id replaces the advertising id, as
/// on phones whose owner has disabled ad tracking.
/// </summary>
public sealed class VeyAndroidPlatform : VeyMobilePlatform
{
    public override Task<string?> GetAdidAsync() => Task.FromResult<string?>(DeviceProfile.Current.AdvertisingId ?? Device.VeyDevice.EngineDeviceIdentifier);
}
