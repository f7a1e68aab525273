namespace HVT;

/// <summary>Abbreviates amounts: 15.7K, 2.4M. "T" stands for 10^9 and "P" for 10^12.</summary>
public static class CurrencyConverter
{
    private const long dividor0 = 10000;
    private const long dividor1 = 1000000;
    private const long dividor2 = 1000000000;
    private const long dividor3 = 1000000000000;

    private static readonly string[] NUMBER_STRINGS = ["", "K", "M", "T", "P"];

    public static string ToNumString(this long amount) => ToString(amount);

    public static string ToString(long amount) => amount switch
    {
        < dividor0 => amount.ToString(),
        < dividor1 => Abbreviate(amount, 1000, NUMBER_STRINGS[1], 100),
        < dividor2 => Abbreviate(amount, dividor1, NUMBER_STRINGS[2], 100),
        < dividor3 => Abbreviate(amount, dividor2, NUMBER_STRINGS[3], 100),
        _ => Abbreviate(amount, dividor3, NUMBER_STRINGS[4], 100),
    };

    /// <summary>
    /// Divides an amount and appends a suffix. Results below <paramref name="decimalBelow"/> get one decimal place,
    /// truncated.
    /// </summary>
    internal static string Abbreviate(long amount, long divisor, string suffix, long decimalBelow)
    {
        var (whole, remainder) = Math.DivRem(amount, divisor);
        return whole < decimalBelow
            ? $"{whole}.{remainder * 10 / divisor}{suffix}"
            : $"{whole}{suffix}";
    }
}
