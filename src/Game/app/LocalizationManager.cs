using System.Runtime.CompilerServices;

namespace HVT;

/// <summary>Every text that the player reads comes from here, by its key.</summary>
public static class LocalizationManager
{
    public static readonly EngineLocalizationController controller = new();

    /// <summary>Templates name texts by key too, in the game as in its tests.</summary>
    [ModuleInitializer]
    internal static void ServeTemplates()
    {
        TemplateValues.Translate = GetLocalizedString;
        TemplateValues.KnowsText = controller.IsLocalizedStringExist;
    }

    public static string GetLocalizedString(string key) => controller.GetLocalizedString(key);

    /// <summary>A text with values in it, their points and commas as the language writes them.</summary>
    public static string Format(string key, params object[] values) => string.Format(controller.Culture, GetLocalizedString(key), values);

    /// <summary>False when there is no language of exactly this code.</summary>
    public static bool SetLanguage(string code) => controller.SetLocale(code);

    public static string GetCurrentLanguageCode() => controller.GetCurrentLocale();

    public static string[] GetAvailableLanguageCodes() => controller.GetAvailableLocales();
}
