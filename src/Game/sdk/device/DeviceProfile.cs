using System.Globalization;
using System.Reflection;

namespace HVT;

/// <summary>Device information for the services. The services only support phones, so the game reports an Android phone.</summary>
public class DeviceProfile
{
    private const string KeychainKey = "device";

    public static DeviceProfile Current { get; set; } = new();

    /// <summary>Whether this is a mobile device. Sign-in providers and platform accounts are only available on mobile devices.</summary>
    public virtual bool IsMobile => true;

    public virtual string Platform => "Android";

    public virtual string PackageId => "com.emberwatch.game";

    public virtual string EngineVersion => Environment.Version.ToString();

    public virtual string Model => $"Desktop {Device.ProcessorArchitecture}";

    public string OsVersion => Device.OperatingSystemName;

    public string AppVersion => Assembly.GetExecutingAssembly().GetName().Version?.ToString(3) ?? "0.0.0";

    /// <summary>Random id, generated on the first launch. It reveals nothing about the machine or its owner.</summary>
    public string Id
    {
        get
        {
            if (Keychain.Get(KeychainKey) is { } storedId)
                return storedId;
            var id = Guid.NewGuid().ToString("N");
            Keychain.Set(KeychainKey, id);
            return id;
        }
    }

    /// <summary>Null if the system has none.</summary>
    public virtual string? AdvertisingId => null;

    /// <summary>The system's language and region; "en-US" if the system specifies none.</summary>
    public virtual CultureInfo Culture => WithRegion(CultureInfo.CurrentUICulture);

    private static CultureInfo WithRegion(CultureInfo system)
    {
        var culture = system.IsNeutralCulture ? CultureInfo.CreateSpecificCulture(system.Name) : system;
        return culture.Name.Contains('-', StringComparison.Ordinal) ? culture : CultureInfo.GetCultureInfo("en-US");
    }
}
