namespace Vey.Engine.Platform;

public static class VeyPlatform
{
    public static VeyMobilePlatform Instance { get; internal set; } = new VeyAndroidPlatform();
}

/// <summary>What differs from system to system.</summary>
public class VeyMobilePlatform
{
    /// <summary>What devices answer that hide their advertising id.</summary>
    private const string NoAdid = "00000000-0000";

    public virtual string GetNetCountryIso() => "";

    public virtual string GetNetCarrier() => "";

    public virtual string GetOsVersion() => DeviceProfile.Current.OsVersion;

    public virtual Task<string?> GetAdidAsync()
    {
        var id = DeviceProfile.Current.AdvertisingId;
        if (id is { Length: > 0 } && !id.StartsWith(NoAdid, StringComparison.Ordinal))
            return Task.FromResult<string?>(id);
        VeyLogger.Debug("[Device] adid is empty");
        return Task.FromResult<string?>(null);
    }

    public virtual Task<bool> RequestAdidPermissionAsync() => Task.FromResult(true);

    public virtual void OpenPermissionSettings() { }
}

/// <summary>
/// The phone that this desktop stands for. It has neither a SIM card nor an advertising id, so the device's own id takes
/// its place, as on a phone whose owner limits adverts.
/// </summary>
public sealed class VeyAndroidPlatform : VeyMobilePlatform
{
    public override Task<string?> GetAdidAsync() => Task.FromResult<string?>(DeviceProfile.Current.AdvertisingId ?? Device.VeyDevice.EngineDeviceIdentifier);
}
