using System.Globalization;

namespace Vey.Engine.Tarn;

public static class TarnUtil
{
    public const string StoreCd = "GOOGLEPLAY";

    /// <summary>Country code, such as "KR".</summary>
    public static string GetDeviceCountryIso() => new RegionInfo(DeviceProfile.Current.Culture.Name).TwoLetterISORegionName;

    /// <summary>Language code, such as "ko".</summary>
    public static string GetDeviceLanguageIso() => DeviceProfile.Current.Culture.TwoLetterISOLanguageName;
}

/// <summary>Push messages and local notifications. Not supported by this build.</summary>
public sealed class TarnMessage
{
    public RemoteMessage Remote { get; } = new();

    public LocalMessage Local { get; } = new();
}

public sealed class RemoteMessage;

public sealed class LocalMessage;
