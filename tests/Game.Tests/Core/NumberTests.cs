/*
 * Pins down by example how BigNumber parses, stores, prints and calculates, and how AppUtil and
 * SafeParser shorten or read text. The tests keep no state between them and call the code under
 * test directly. Expected results of the arithmetic are themselves read with BigNumber.Parse, so
 * those cases can only be trusted while the parsing cases pass.
 */
namespace Emberwatch.Game.Tests.Core;

public class NumberTests
{
    /// <summary>
    /// The brackets hold the stored number, the letter index and the power of ten of the first
    /// digit. 123456B is 123456 * 10^6, hence index 2 and power 5 + 6 = 11. A comma is followed by
    /// a power of ten: 123,4 is 123 * 10^4, stored as 1230 with one letter. For zero the power is
    /// left open.
    /// </summary>
    [Theory]
    [InlineData("0", "0[0,0")]
    [InlineData("9999", "9999[9999,0,3]")]
    [InlineData("10000", "10A[10000,0,4]")]
    [InlineData("999999", "999A[999999,0,5]")]
    [InlineData("1000000", "1000A[1000,1,6]")]
    [InlineData("5A", "5000[5,1,3]")]
    [InlineData("5B", "5000A[5,2,6]")]
    [InlineData("123456B", "123C[123456,2,11]")]
    [InlineData("1AA", "1000Z[1,27,81]")]
    [InlineData("12,3", "12A[12,1,4]")]
    [InlineData("123,4", "1230A[1230,1,6]")]
    [InlineData("12kg", "12[12,0,1]")]
    [InlineData("0B", "0[0,0")]
    public void Big_numbers_are_parsed_and_shown_with_letter_suffixes(string text, string shown) =>
        Assert.StartsWith(shown, BigNumber.Parse(text).ToDebug());

    [Fact]
    public void Invalid_numbers_and_empty_strings_throw_different_exceptions()
    {
        Assert.False(BigNumber.TryParse("abc", out var result));
        Assert.Equal(BigNumber.Zero, result);
        Assert.Throws<FormatException>(() => BigNumber.Parse("abc"));
        // Assert.Throws wants the exact type, so a derived ArgumentNullException would fail here.
        Assert.Equal("str", Assert.Throws<ArgumentException>(() => BigNumber.Parse("")).ParamName);
    }

    /// <summary>
    /// Digits beyond the stored six are cut off, not rounded: 1000000 + 999999 = 1999999 becomes
    /// 1999A, and 999999 squared, 999998000001, becomes 999998B. Fractions are dropped as well, but
    /// 3A / 4 moves down a letter and keeps 750.
    /// </summary>
    public static TheoryData<string, BigNumber> ArithmeticCases => new()
    {
        { "2147B", new BigNumber(int.MaxValue) },
        { "1C", BigNumber.Parse("1C") + BigNumber.Parse("999999") }, // negligible
        { "1999A", BigNumber.Parse("1B") + BigNumber.Parse("999999") },
        { "0", BigNumber.Parse("5") - BigNumber.Parse("7") },
        { "0", BigNumber.Parse("5") - BigNumber.Parse("1C") },
        { "1C", BigNumber.Parse("1C") - BigNumber.Parse("5") },
        { "999998B", BigNumber.Parse("999999") * BigNumber.Parse("999999") },
        { "1", BigNumber.Parse("3") * 0.5f },
        { "0", BigNumber.Parse("3") / 4 },
        { "750", BigNumber.Parse("3A") / 4 },
        { "12", new[] { 3, 4, 5 }.Sum(static it => new BigNumber(it)) },
    };

    [Theory]
    [MemberData(nameof(ArithmeticCases))]
    public void Arithmetic_keeps_six_digits_and_never_goes_below_zero(string expected, BigNumber result)
    {
        // The debug text contains the stored number and its letter index, so this is stricter than
        // ==, which ignores how a value is split.
        Assert.Equal(BigNumber.Parse(expected).ToDebug(), result.ToDebug());
    }

    [Fact]
    public void Big_numbers_are_compared_by_value_not_by_notation()
    {
        Assert.True(BigNumber.Parse("5B") == BigNumber.Parse("5000A"));
        Assert.True(BigNumber.Parse("5B") >= BigNumber.Parse("5000A") && BigNumber.Parse("5C") > BigNumber.Parse("4999B"));
        // 2147B is 2147000000 and would still fit, but it is also what int.MaxValue is cut to, so
        // it converts back to int.MaxValue.
        Assert.Equal((2146000000, int.MaxValue), (BigNumber.ToInt(BigNumber.Parse("2146B")), BigNumber.ToInt(BigNumber.Parse("2147B"))));
        // A ratio may exceed 1, but when the magnitudes are far apart it is just 1 or 0.
        Assert.Equal((1.5f, 1f, 0f), (Ratio("150", "100"), Ratio("1D", "5"), Ratio("5", "1D")));

        static float Ratio(string cur, string max) => BigNumber.Ratio(BigNumber.Parse(cur), BigNumber.Parse(max));
    }

    /// <summary>
    /// Negative counts stay unabbreviated, and zeros are kept to fill three digits.
    /// </summary>
    [Theory]
    [InlineData(999, "999")]
    [InlineData(1000, "1.00A")]
    [InlineData(12345, "12.3A")]
    [InlineData(123456, "123A")]
    [InlineData(1234567, "1.23B")]
    [InlineData(-5000, "-5000")]
    [InlineData(long.MaxValue, "9.22F")]
    public void Counts_are_truncated_to_three_digits_and_a_letter(long count, string text)
    {
        Assert.Equal(text, AppUtil.Get3NumDisplyString(count, useUpperCase: true));
        Assert.Equal(text.ToLowerInvariant(), AppUtil.Get3NumDisplyString(count));
    }

    [Theory]
    [InlineData(9.999f, "9.99")]
    [InlineData(-12.34f, "-12.3")]
    [InlineData(999.9f, "999")]
    [InlineData(1234.5f, "1.23A")]
    public void Fractions_are_truncated_to_three_digits(float number, string text) => Assert.Equal(text, AppUtil.Get3NumDisplyString(number, useUpperCase: true));

    /// <summary>
    /// A text as long as the limit is shortened already, and a limit of 2 leaves no room for dots.
    /// </summary>
    [Theory]
    [InlineData("abcdef", 5, "abc..")]
    [InlineData("abcde", 5, "abc..")]
    [InlineData("abcd", 5, "abcd")]
    [InlineData("abc", 2, "ab")]
    public void Long_texts_are_truncated_with_dots(string text, int max, string shown) => Assert.Equal(shown, AppUtil.GetEllipsisText(text, max));

    [Fact]
    public void Texts_that_cant_be_parsed_give_the_fallback()
    {
        Assert.Equal((7, -3), (SafeParser.SafeParse("abc", 7), SafeParser.SafeParse("-3", 7)));
        Assert.Equal((true, false), (SafeParser.SafeParse(" TRUE ", false), SafeParser.SafeParse("", false)));
        Assert.Equal(new BigNumber(5), SafeParser.SafeParse("99999999999999999999", new BigNumber(5)));
        // The second text is a power of ten: 12 * 10^3.
        Assert.Equal(new BigNumber(12000), SafeParser.SafeParse("12", "3"));
        Assert.Equal([ERank.Epic, ERank.Good, ERank.Good], SafeParser.SafeParseList("epic,,2", ERank.Good));
        Assert.Equal(["1", "2", "3"], SafeParser.SafeParseList("1,2&3"));
        // The result is the highest possible roll, 3 * 6 = 18. A missing count gives 0, and a
        // third part is ignored.
        Assert.Equal((18, 20, 0, 0, 6), (Dice("3d6"), Dice("2D10"), Dice("d6"), Dice("6"), Dice("2d3d4")));

        static int Dice(string text) => SafeParser.DicePower(text);
    }
}
