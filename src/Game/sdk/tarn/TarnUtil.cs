using System.Globalization;

namespace Vey.Engine.Tarn;

public static class TarnUtil
{
    public const string StoreCd = "GOOGLEPLAY";

    /// <summary>"KR".</summary>
    public static string GetDeviceCountryIso() => new RegionInfo(DeviceProfile.Current.Culture.Name).TwoLetterISORegionName;

    /// <summary>"ko".</summary>
    public static string GetDeviceLanguageIso() => DeviceProfile.Current.Culture.TwoLetterISOLanguageName;
}

/// <summary>Push messages. This build has none, neither from outside nor from here.</summary>
public sealed class TarnMessage
{
    public RemoteMessage Remote { get; } = new();

    public LocalMessage Local { get; } = new();
}

public sealed class RemoteMessage;

public sealed class LocalMessage;
