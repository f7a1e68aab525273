using System.Security.Cryptography;
using System.Text;
using Vey.Engine.Device;

namespace Vey.Engine.Platform;

/// <summary>Stores strings by key.</summary>
public interface IPrefs
{
    string? GetString(string key, string? @default);

    void PutString(string key, string value);

    void Delete(string key);
}

/// <summary>An Android preference file. Its values are kept in the game's preferences, with the file's name as a prefix.</summary>
public sealed class AndroidPref(string name) : IPrefs
{
    public string? GetString(string key, string? @default) => Preferences.Has(Full(key)) ? Preferences.GetText(Full(key)) : @default;

    public void PutString(string key, string value) => Preferences.SetText(Full(key), value);

    public void Delete(string key) => Preferences.Delete(Full(key));

    private string Full(string key) => $"{name}/{key}";
}

/// <summary>Stores strings in the game's preferences, without adding a prefix to the keys.</summary>
public sealed class PrefBase : IPrefs
{
    public string? GetString(string key, string? @default) => Preferences.Has(key) ? Preferences.GetText(key) : @default;

    public void PutString(string key, string value) => Preferences.SetText(key, value);

    public void Delete(string key) => Preferences.Delete(key);
}

/// <summary>
/// Identifies the device type in requests to the platform service, and reads data that other games of the platform have stored on
/// this device.
/// </summary>
public class TarnMobilePlatform
{
    protected virtual IPrefs Prefs { get; } = new PrefBase();

    public virtual string GetPlatformCd() => "ANDROID";

    public virtual string GetDeviceCd() => "ANDROID";

    public virtual bool IsTermsAgree() => false;

    public virtual bool IsAdvertiseDayAgree() => false;

    public virtual bool IsAdvertiseNightAgree() => false;

    public virtual string? GetUdid(bool isShared) => VeyDevice.EngineDeviceIdentifier;

    public virtual void Clear() { }
}

public sealed class TarnAndroidPlatform : TarnMobilePlatform
{
    private const string SharedIdKey = "quillbayplus_uuid_share";
    private const string PrivateIdKey = "quillbayplus_alone_uuid";
    private const string TermsConsentKey = "isAgreeMobileServicePolicy";
    private const string PrivacyConsentKey = "isAgreePrivacyPolicy";
    private const string DayAdConsentKey = "isAgreeAdvertisePolicy";
    private const string NightAdConsentKey = "isAgreeAdvertiseNightPolicy";

    protected override IPrefs Prefs { get; } = new AndroidPref("quillbayplus_shared");

    public override bool IsTermsAgree() => GetFlag(TermsConsentKey) && GetFlag(PrivacyConsentKey);

    public override bool IsAdvertiseDayAgree() => GetFlag(DayAdConsentKey);

    public override bool IsAdvertiseNightAgree() => GetFlag(NightAdConsentKey);

    /// <summary>The device id that other games of the platform have stored; null if there is none.</summary>
    public override string? GetUdid(bool isShared) => Prefs.GetString(isShared ? SharedIdKey : PrivateIdKey, null) is { Length: > 0 } uuid
        ? GenerateUdid(uuid, isShared ? "DEFAULT" : "null")
        : null;

    public override void Clear()
    {
        foreach (var key in new[] { SharedIdKey, PrivateIdKey, TermsConsentKey, PrivacyConsentKey, DayAdConsentKey, NightAdConsentKey })
            Prefs.Delete(key);
    }

    private bool GetFlag(string key) => Prefs.GetString(key, "false") == "true";

    // Must not change: the platform service recognizes devices by this hash.
    private static string GenerateUdid(string uuid, string device) =>
        Convert.ToHexStringLower(SHA1.HashData(Encoding.UTF8.GetBytes($"{uuid}android_id{device}{PlatformSettings.Current.DeviceIdSalt}")));
}

public static class TarnPlatform
{
    public static TarnMobilePlatform Instance { get; } = new TarnAndroidPlatform();
}
