using System.Globalization;
using Emberwatch.Engine;

namespace HVT;

/// <summary>The string table in the chosen language. The choice outlives the game; the first one follows the system.</summary>
public sealed class EngineLocalizationController
{
    private const string Preference = "selected-locale";
    private static readonly string[] s_locales = ["en", "ko"];

    private string? _locale;
    private IReadOnlyDictionary<string, string>? _texts;

    public bool SetLocale(string code)
    {
        if (Array.IndexOf(s_locales, code) < 0)
            return false;
        Preferences.SetText(Preference, code);
        _locale = code;
        _texts = null;
        return true;
    }

    public string GetCurrentLocale()
    {
        if (_locale is not null)
            return _locale;
        var chosen = Preferences.GetText(Preference, CultureInfo.InstalledUICulture.TwoLetterISOLanguageName);
        return _locale = Array.IndexOf(s_locales, chosen) < 0 ? s_locales[0] : chosen;
    }

    /// <summary>A key without a text is shown as it stands, so that it is seen.</summary>
    public string GetLocalizedString(string key) => Texts?.GetValueOrDefault(key, key) ?? key;

    public bool IsLocalizedStringExist(string key) => !string.IsNullOrEmpty(Texts?.GetValueOrDefault(key));

    public string[] GetAvailableLocales() => [.. s_locales];

    /// <summary>Takes these texts in place of the built ones, until the language changes.</summary>
    public void UseTexts(IReadOnlyDictionary<string, string> texts) => _texts = texts;

    private IReadOnlyDictionary<string, string>? Texts => _texts ??= Assets.Strings(GetCurrentLocale());
}
