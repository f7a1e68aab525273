using System.Globalization;

namespace HVT;

/// <summary>Localized strings and the language setting, which follows the system until the player changes it.</summary>
public sealed class EngineLocalizationController
{
    private const string Preference = "selected-locale";
    private const string English = "en";

    /// <summary>
    /// Supported languages in menu order. <c>Letter</c> is a sample character, set if the script needs a system font.
    /// </summary>
    private static readonly (string Code, string Letter)[] s_locales =
    [
        (English, ""), ("ko", ""), ("ja-JP", "あ"), ("zh-CN", "们"), ("zh-TW", "們"), ("de", ""), ("fr", ""), ("es", ""),
        ("pt", ""), ("it", ""), ("ru", ""), ("vi", ""), ("id", ""), ("ms", ""), ("th", "ก"), ("hi", "क"),
    ];

    /// <summary>Locks the language while it changes, because templates look up strings on another thread.</summary>
    private readonly Lock _turn = new();

    private string? _locale;
    private CultureInfo? _culture;
    private IReadOnlyDictionary<string, string>? _texts;

    /// <summary>Number formats of the selected language.</summary>
    public CultureInfo Culture => _culture ??= CultureInfo.GetCultureInfo(GetCurrentLocale());

    public bool SetLocale(string code)
    {
        if (!IsAvailable(code))
            return false;
        Preferences.SetText(Preference, code);
        lock (_turn)
            (_locale, _culture, _texts) = (code, null, null);
        return true;
    }

    public string GetCurrentLocale()
    {
        if (_locale is not null)
            return _locale;
        var chosen = Preferences.GetText(Preference, CodeFor(CultureInfo.CurrentUICulture));
        return _locale = IsAvailable(chosen) ? chosen : English;
    }

    /// <summary>Returns the key if there is no translation, so that missing strings are noticed.</summary>
    public string GetLocalizedString(string key) => Texts?.GetValueOrDefault(key, key) ?? key;

    public bool IsLocalizedStringExist(string key) => !string.IsNullOrEmpty(Texts?.GetValueOrDefault(key));

    /// <summary>Languages whose script the installed fonts can display.</summary>
    public string[] GetAvailableLocales() => [.. from locale in s_locales where Fonts.CanWrite(locale.Letter) select locale.Code];

    /// <summary>Strings that exist in some languages but not in all.</summary>
    internal static IEnumerable<(string Locale, string Key)> GetMissingTexts()
    {
        var texts = Array.ConvertAll(s_locales, static locale => (locale.Code, Keys: Assets.Strings(locale.Code)?.Keys ?? []));
        var all = texts.SelectMany(static it => it.Keys).ToHashSet();
        return texts.SelectMany(it => all.Except(it.Keys).Select(key => (it.Code, key)));
    }

    /// <summary>Maps a system culture to one of the game's language codes.</summary>
    internal static string CodeFor(CultureInfo system) => system.TwoLetterISOLanguageName switch
    {
        "ja" => "ja-JP",
        "zh" => IsTraditionalChinese(system) ? "zh-TW" : "zh-CN",
        var code => code,
    };

    internal static bool IsTraditionalChinese(CultureInfo culture) =>
        culture.Name.Contains("Hant", StringComparison.OrdinalIgnoreCase)
        || culture.Name.EndsWith("-TW", StringComparison.OrdinalIgnoreCase)
        || culture.Name.EndsWith("-HK", StringComparison.OrdinalIgnoreCase)
        || culture.Name.EndsWith("-MO", StringComparison.OrdinalIgnoreCase);

    private static bool IsAvailable(string code) => Array.Exists(s_locales, it => it.Code == code && Fonts.CanWrite(it.Letter));

    private IReadOnlyDictionary<string, string>? Texts => _texts ?? ReadChosen();

    private IReadOnlyDictionary<string, string>? ReadChosen()
    {
        lock (_turn)
        {
            if (_texts is not null)
                return _texts;
            Fonts.Language = GetCurrentLocale();
            Fonts.SystemLetter = Array.Find(s_locales, static it => it.Code == Fonts.Language).Letter;
            return _texts = Read(Fonts.Language);
        }
    }

    /// <summary>Reads the strings of a language. Missing ones fall back to English.</summary>
    private static IReadOnlyDictionary<string, string>? Read(string locale)
    {
        var texts = Assets.Strings(locale);
        if (locale == English || texts is null || Assets.Strings(English) is not { } english)
            return texts;
        var all = new Dictionary<string, string>(english);
        foreach (var (key, text) in texts)
            all[key] = text;
        return all;
    }
}
