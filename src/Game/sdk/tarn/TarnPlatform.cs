using System.Security.Cryptography;
using System.Text;
using Vey.Engine.Device;

namespace Vey.Engine.Platform;

/// <summary>A store of texts by key.</summary>
public interface IPrefs
{
    string? GetString(string key, string? @default);

    void PutString(string key, string value);

    void Delete(string key);
}

/// <summary>One of the phone's own preference files, here a part of the game's preferences under its name.</summary>
public sealed class AndroidPref(string name) : IPrefs
{
    public string? GetString(string key, string? @default) => Preferences.Has(Full(key)) ? Preferences.GetText(Full(key)) : @default;

    public void PutString(string key, string value) => Preferences.SetText(Full(key), value);

    public void Delete(string key) => Preferences.Delete(Full(key));

    private string Full(string key) => $"{name}/{key}";
}

/// <summary>The game's preferences.</summary>
public sealed class PrefBase : IPrefs
{
    public string? GetString(string key, string? @default) => Preferences.Has(key) ? Preferences.GetText(key) : @default;

    public void PutString(string key, string value) => Preferences.SetText(key, value);

    public void Delete(string key) => Preferences.Delete(key);
}

/// <summary>How the platform calls this device, and what other games of the platform have stored here.</summary>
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
    private const string SharedId = "quillbayplus_uuid_share";
    private const string AloneId = "quillbayplus_alone_uuid";
    private const string Terms = "isAgreeMobileServicePolicy";
    private const string Privacy = "isAgreePrivacyPolicy";
    private const string AdsByDay = "isAgreeAdvertisePolicy";
    private const string AdsByNight = "isAgreeAdvertiseNightPolicy";

    protected override IPrefs Prefs { get; } = new AndroidPref("quillbayplus_shared");

    public override bool IsTermsAgree() => IsTrue(Terms) && IsTrue(Privacy);

    public override bool IsAdvertiseDayAgree() => IsTrue(AdsByDay);

    public override bool IsAdvertiseNightAgree() => IsTrue(AdsByNight);

    /// <summary>Null when no other game has stored one.</summary>
    public override string? GetUdid(bool isShared) => Prefs.GetString(isShared ? SharedId : AloneId, null) is { Length: > 0 } uuid
        ? GenerateUdid(uuid, isShared ? "DEFAULT" : "null")
        : null;

    public override void Clear()
    {
        foreach (var key in new[] { SharedId, AloneId, Terms, Privacy, AdsByDay, AdsByNight })
            Prefs.Delete(key);
    }

    private bool IsTrue(string key) => Prefs.GetString(key, "false") == "true";

    // The platform knows devices by exactly this hash.
    private static string GenerateUdid(string uuid, string device) =>
        Convert.ToHexStringLower(SHA1.HashData(Encoding.UTF8.GetBytes($"{uuid}android_id{device}{PlatformSettings.Current.OldIdSalt}")));
}

public static class TarnPlatform
{
    public static TarnMobilePlatform Instance { get; } = new TarnAndroidPlatform();
}
