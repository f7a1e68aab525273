using System.Runtime.CompilerServices;

namespace HVT;

/// <summary>Looks up localized strings by key.</summary>
public static class LocalizationManager
{
    public static readonly EngineLocalizationController controller = new();

    /// <summary>Lets templates use localization keys, in the game and in tests.</summary>
    [ModuleInitializer]
    internal static void RegisterForTemplates()
    {
        TemplateValues.Translate = GetLocalizedString;
        TemplateValues.HasTranslation = controller.IsLocalizedStringExist;
    }

    public static string GetLocalizedString(string key) => controller.GetLocalizedString(key);

    /// <summary>Inserts values into a localized string, in the number formats of the language.</summary>
    public static string Format(string key, params object[] values) => string.Format(controller.Culture, GetLocalizedString(key), values);

    /// <returns>False if the language is unknown or can't be displayed.</returns>
    public static bool SetLanguage(string code) => controller.SetLocale(code);

    public static string GetCurrentLanguageCode() => controller.GetCurrentLocale();

    public static string[] GetAvailableLanguageCodes() => controller.GetAvailableLocales();
}
