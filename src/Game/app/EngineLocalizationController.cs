using System.Globalization;

namespace HVT;

/// <summary>Localized strings and the language setting, which follows the system until the player changes it.</summary>
public sealed class EngineLocalizationController
{
    private const string PreferenceKey = "selected-locale";
    private const string English = "en";

    /// <summary>
    /// Supported languages in menu order. <c>SampleLetter</c> is only set for scripts that need a system font: without
    /// such a font, the language isn't available.
    /// </summary>
    private static readonly (string Code, string SampleLetter)[] s_locales =
    [
        (English, ""), ("ko", ""), ("ja-JP", "あ"), ("zh-CN", "们"), ("zh-TW", "們"), ("de", ""), ("fr", ""), ("es", ""),
        ("pt", ""), ("it", ""), ("ru", ""), ("vi", ""), ("id", ""), ("ms", ""), ("th", "ก"), ("hi", "क"),
    ];

    /// <summary>Guards the fields below, because templates look up strings on another thread.</summary>
    private readonly Lock _textsLock = new();

    private string? _locale;
    private CultureInfo? _culture;
    private IReadOnlyDictionary<string, string>? _texts;

    /// <summary>Number formats of the selected language.</summary>
    public CultureInfo Culture => _culture ??= CultureInfo.GetCultureInfo(GetCurrentLocale());

    public bool SetLocale(string code)
    {
        if (!IsAvailable(code))
            return false;
        Preferences.SetText(PreferenceKey, code);
        lock (_textsLock)
            (_locale, _culture, _texts) = (code, null, null);
        return true;
    }

    public string GetCurrentLocale()
    {
        if (_locale is not null)
            return _locale;
        var preferredLocale = Preferences.GetText(PreferenceKey, GetLocaleCode(CultureInfo.CurrentUICulture));
        return _locale = IsAvailable(preferredLocale) ? preferredLocale : English;
    }

    /// <summary>Returns the key if there is no translation, so that missing strings are noticed.</summary>
    public string GetLocalizedString(string key) => Texts?.GetValueOrDefault(key, key) ?? key;

    public bool IsLocalizedStringExist(string key) => !string.IsNullOrEmpty(Texts?.GetValueOrDefault(key));

    /// <summary>Languages whose script the installed fonts can display.</summary>
    public string[] GetAvailableLocales() => [.. from locale in s_locales where Fonts.CanDisplay(locale.SampleLetter) select locale.Code];

    /// <summary>Strings that exist in some languages but not in all.</summary>
    internal static IEnumerable<(string Locale, string Key)> GetMissingTexts()
    {
        var texts = Array.ConvertAll(s_locales, static locale => (locale.Code, Keys: Assets.ReadStrings(locale.Code)?.Keys ?? []));
        var allKeys = texts.SelectMany(static it => it.Keys).ToHashSet();
        return texts.SelectMany(it => allKeys.Except(it.Keys).Select(key => (it.Code, key)));
    }

    /// <summary>Maps a system culture to one of the game's language codes.</summary>
    internal static string GetLocaleCode(CultureInfo systemCulture) => systemCulture.TwoLetterISOLanguageName switch
    {
        "ja" => "ja-JP",
        "zh" => IsTraditionalChinese(systemCulture) ? "zh-TW" : "zh-CN",
        var code => code,
    };

    internal static bool IsTraditionalChinese(CultureInfo culture) =>
        culture.Name.Contains("Hant", StringComparison.OrdinalIgnoreCase)
        || culture.Name.EndsWith("-TW", StringComparison.OrdinalIgnoreCase)
        || culture.Name.EndsWith("-HK", StringComparison.OrdinalIgnoreCase)
        || culture.Name.EndsWith("-MO", StringComparison.OrdinalIgnoreCase);

    private static bool IsAvailable(string code) => Array.Exists(s_locales, it => it.Code == code && Fonts.CanDisplay(it.SampleLetter));

    private IReadOnlyDictionary<string, string>? Texts => _texts ?? LoadTexts();

    private IReadOnlyDictionary<string, string>? LoadTexts()
    {
        lock (_textsLock)
        {
            if (_texts is not null)
                return _texts;
            Fonts.Language = GetCurrentLocale();
            Fonts.UnsupportedLetter = Array.Find(s_locales, static it => it.Code == Fonts.Language).SampleLetter;
            return _texts = ReadTexts(Fonts.Language);
        }
    }

    /// <summary>Reads the strings of a language. Missing strings fall back to English.</summary>
    private static IReadOnlyDictionary<string, string>? ReadTexts(string locale)
    {
        var texts = Assets.ReadStrings(locale);
        if (locale == English || texts is null || Assets.ReadStrings(English) is not { } englishTexts)
            return texts;
        var mergedTexts = new Dictionary<string, string>(englishTexts);
        foreach (var (key, text) in texts)
            mergedTexts[key] = text;
        return mergedTexts;
    }
}
