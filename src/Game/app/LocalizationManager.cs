namespace HVT;

/// <summary>Every text that the player reads comes from here, by its key.</summary>
public static class LocalizationManager
{
    public static readonly EngineLocalizationController controller = new();

    public static string GetLocalizedString(string key) => controller.GetLocalizedString(key);

    /// <summary>False when there is no language of exactly this code.</summary>
    public static bool SetLanguage(string code) => controller.SetLocale(code);

    public static string GetCurrentLanguageCode() => controller.GetCurrentLocale();

    public static string[] GetAvailableLanguageCodes() => controller.GetAvailableLocales();
}
