namespace HVT;

/// <summary>Formats stats, numbers, times and languages for display.</summary>
public static class UiStringConverter
{
    public enum ENumberConvertType
    {
        FourNumber = 0,
        ThreeNumber = 1,
    }

    private static readonly string[] NUMBER_STRINGS = ["K", "M", "B"];

    public static string StatValueToString(StatModifyData stat, int decimalPoint = 2)
    {
        if (stat.stat is not (EStat.Damage or EStat.MaxHp))
            return "";
        return stat.modifierType switch
        {
            EModifierType.PercendAdd => stat.value.ToString("F0"),
            EModifierType.Flat => stat.value.ToString(),
            _ => "",
        };
    }

    public static string StatNameToString(EStat stat) => stat switch
    {
        EStat.MaxHp => LocalizationManager.GetLocalizedString("stat_name_MaxHP"),
        EStat.Damage => LocalizationManager.GetLocalizedString("stat_name_Dmg"),
        _ => "",
    };

    /// <summary>
    /// Abbreviates a number to three or four digits and a letter. If it is too large for the last letter, all digits are
    /// shown.
    /// </summary>
    public static string ConvertNumberToString(long number, ENumberConvertType type = ENumberConvertType.FourNumber)
    {
        var limit = type == ENumberConvertType.ThreeNumber ? 1000 : 10000;
        if (number >= limit)
        {
            var divisor = 1000L;
            foreach (var suffix in NUMBER_STRINGS)
            {
                if (number / divisor < limit)
                    return CurrencyConverter.Abbreviate(number, divisor, suffix, limit / 10);
                divisor *= 1000;
            }
        }
        return number.ToString();
    }

    /// <param name="isFormatMax_Hour">Shows hours instead of days for times of 24 hours or more.</param>
    public static string TimeToString(TimeSpan time, bool isFormatMax_Hour) => time.TotalHours switch
    {
        < 1 => FormatTimeUnits("outgame_time_min", time.Minutes, time.Seconds),
        < 24 => FormatTimeUnits("outgame_time_hour", (int)time.TotalHours, time.Minutes),
        _ when isFormatMax_Hour => FormatTimeUnits("outgame_time_hour", (int)time.TotalHours, time.Minutes),
        _ => FormatTimeUnits("outgame_time_day", (int)time.TotalDays, time.Hours),
    };

    /// <summary>
    /// Returns the native name of a language. The keys for Chinese look swapped, but are correct: the text of "zh_cht" is the
    /// name of Simplified Chinese.
    /// </summary>
    public static string GetLanguageText(string code)
    {
        var key = code switch
        {
            "ja-JP" => "ja",
            "zh-CN" => "zh_cht",
            "zh-TW" => "zh_chs",
            "ko" or "en" or "de" or "es" or "fr" or "hi" or "id" or "it" or "ms" or "pt" or "ru" or "th" or "vi" => code,
            _ => "",
        };
        return key.Length == 0 ? "" : LocalizationManager.GetLocalizedString("outgame_setting_lang_" + key);
    }

    private static string FormatTimeUnits(string key, int largerUnit, int smallerUnit) => string.Format(
        LocalizationManager.GetLocalizedString(key), largerUnit.ToString("00"), smallerUnit.ToString("00"));
}
