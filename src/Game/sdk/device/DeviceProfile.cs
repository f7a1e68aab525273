using System.Globalization;
using System.Reflection;

namespace HVT;

/// <summary>What all services are told about this device. They know only phones, so they hear of an Android one.</summary>
public class DeviceProfile
{
    private const string IdName = "device";

    public static DeviceProfile Current { get; set; } = new();

    /// <summary>Whether sign-in providers and the platform's accounts may be used.</summary>
    public virtual bool IsMobile => true;

    public virtual string Platform => "Android";

    public virtual string PackageId => "com.emberwatch.game";

    public virtual string EngineVersion => Environment.Version.ToString();

    public virtual string Model => $"Desktop {Device.Processor}";

    public string OsVersion => Device.SystemName;

    public string AppVersion => Assembly.GetExecutingAssembly().GetName().Version?.ToString(3) ?? "0.0.0";

    /// <summary>Made up at the first start; says nothing about the machine or its owner.</summary>
    public string Id
    {
        get
        {
            if (Keychain.Get(IdName) is { } known)
                return known;
            var id = Guid.NewGuid().ToString("N");
            Keychain.Set(IdName, id);
            return id;
        }
    }

    /// <summary>Null where the system knows none.</summary>
    public virtual string? AdvertisingId => null;

    /// <summary>The system's language, always with a region: a machine without one counts as American.</summary>
    public virtual CultureInfo Culture => WithRegion(CultureInfo.CurrentUICulture);

    private static CultureInfo WithRegion(CultureInfo system)
    {
        var culture = system.IsNeutralCulture ? CultureInfo.CreateSpecificCulture(system.Name) : system;
        return culture.Name.Contains('-', StringComparison.Ordinal) ? culture : CultureInfo.GetCultureInfo("en-US");
    }
}
