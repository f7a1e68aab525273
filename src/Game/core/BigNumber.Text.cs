/*
 * Converts numbers to and from text. ToString rescales copies of the mantissa and exponent, then
 * spells the exponent in letters. TryParse tries the comma form, then the letter form, and passes
 * a power of 10 to the constructor, which normalizes the result.
 */
using System.Text.RegularExpressions;

namespace Bramwick.Core;

/// <summary>Formatting and parsing. Letters stand for powers of 1000: "12A" is 12,000, and "Z" is followed by "AA".</summary>
public partial struct BigNumber
{
    public override readonly string ToString()
    {
        var (m, e) = (_value, _digit);
        if (m == 0)
            return "0";
        // Drops the lower digits until at most four are left: 12,345 with exponent 0 becomes 12
        // with exponent 1, shown as "12A".
        while (m >= 10000)
        {
            m /= _unit;
            e++;
        }
        // A small mantissa takes back one power of 1000, so 5 with exponent 1 is shown as "5000".
        if (e > 0 && m < 10)
        {
            m *= _unit;
            e--;
        }
        Span<char> letters = stackalloc char[16];
        var startIndex = letters.Length;
        // Base 26 without a zero digit, filled from the right: 27 gives "A", then 1 gives the "A"
        // before it.
        for (; e > 0; e = (e - 1) / 26)
            letters[--startIndex] = (char)('A' + (e - 1) % 26);
        return $"{m}{letters[startIndex..]}";
    }

    public readonly string ToDebug() => $"{this}[{_value},{_digit},{RealDigit}]";

    public static BigNumber Parse(string str) =>
        TryParse(str, out var result) ? result : throw new FormatException($"\"{str}\" is not a number.");

    /// <summary>Parses "12A", or "123,4" for 123 x 10^4. Ignores trailing characters.</summary>
    public static bool TryParse(string str, out BigNumber result)
    {
        ArgumentException.ThrowIfNullOrEmpty(str);
        // Must be tried first, since the letter pattern also matches "123,4" and would stop after
        // 123.
        if (DecimalRegex().Match(str) is { Success: true } decimalMatch)
        {
            var exponent = decimalMatch.Groups[2].Value;
            result = new BigNumber(ToLong(decimalMatch), exponent.Length == 0 ? 0 : int.Parse(exponent));
            return true;
        }
        if (LetterRegex().Match(str) is { Success: true } letterMatch)
        {
            var digit = 0L;
            // Reverses the letters of ToString: "AA" gives 1, then 27. Overflow throws instead of
            // returning false.
            foreach (var letter in letterMatch.Groups[2].ValueSpan)
                digit = checked(digit * 26 + letter - 'A' + 1);
            result = new BigNumber(ToLong(letterMatch), checked(_unitDigit * digit));
            return true;
        }
        result = Zero;
        return false;
    }

    private static long ToLong(Match match) => long.Parse(match.Groups[1].ValueSpan);

    [GeneratedRegex("^([0-9]+),([0-9]*)")]
    private static partial Regex DecimalRegex();

    [GeneratedRegex("^([0-9]+)([A-Z]*)")]
    private static partial Regex LetterRegex();
}

public static class BigNumberExtension
{
    public static BigNumber Sum<T>(this IEnumerable<T> values, Func<T, BigNumber> selector)
    {
        var sum = BigNumber.Zero;
        foreach (var value in values)
            sum += selector(value);
        return sum;
    }
}
