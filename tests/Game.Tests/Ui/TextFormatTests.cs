namespace Emberwatch.Game.Tests.Ui;

public sealed class TextFormatTests : UiTestBase
{
    [Theory]
    [InlineData(-12345, "-12345")]
    [InlineData(9999, "9999")]
    [InlineData(10000, "10.0K")]
    [InlineData(15750, "15.7K")]
    [InlineData(99999, "99.9K")]
    [InlineData(100000, "100K")]
    [InlineData(999999, "999K")]
    [InlineData(2468000, "2.4M")]
    [InlineData(1000000000, "1.0T")]
    [InlineData(987654321000, "987T")]
    [InlineData(1000000000000, "1.0P")]
    [InlineData(5000000000000000, "5000P")]
    public void Amounts_are_shortened_to_a_few_digits(long amount, string text) => Assert.Equal(text, amount.ToNumString());

    [Theory]
    [InlineData(999, "999", "999")]
    [InlineData(1000, "1.0K", "1000")]
    [InlineData(15750, "15.7K", "15.7K")]
    [InlineData(100000, "100K", "100.0K")]
    [InlineData(1000000, "1.0M", "1000K")]
    [InlineData(987654321, "987M", "987.6M")]
    [InlineData(1000000000000, "1000000000000", "1000B")]
    [InlineData(10000000000000, "10000000000000", "10000000000000")]
    public void Numbers_are_shortened_to_three_or_four_digits(long number, string three, string four) => Assert.Equal(
        (three, four),
        (UiStringConverter.ConvertNumberToString(number, UiStringConverter.ENumberConvertType.ThreeNumber), UiStringConverter.ConvertNumberToString(number)));

    [Theory]
    [InlineData("00:59:59", false, "59m 59s")]
    [InlineData("-00:05:00", false, "-05m 00s")]
    [InlineData("01:00:00", false, "01h 00m")]
    [InlineData("1.02:03:00", false, "01d 02h")]
    [InlineData("1.02:03:00", true, "26h 03m")]
    public void Times_show_their_two_largest_parts(string time, bool hoursOnly, string text) =>
        Assert.Equal(text, UiStringConverter.TimeToString(TimeSpan.Parse(time, System.Globalization.CultureInfo.InvariantCulture), hoursOnly));

    [Fact]
    public void Only_damage_and_health_are_shown_as_stats_and_only_known_languages_have_names()
    {
        Assert.Equal("12", UiStringConverter.StatValueToString(new StatModifyData(EStat.Damage, EModifierType.PercendAdd, 12.4f)));
        Assert.Equal("0.5", UiStringConverter.StatValueToString(new StatModifyData(EStat.MaxHp, EModifierType.Flat, 0.5f)));
        Assert.Equal("", UiStringConverter.StatValueToString(new StatModifyData(EStat.CritChance, EModifierType.Flat, 1)));
        Assert.Equal(LocalizationManager.GetLocalizedString("outgame_setting_lang_zh_cht"), UiStringConverter.GetLanguageText("zh-CN"));
        Assert.Equal("", UiStringConverter.GetLanguageText("ZH-CN"));
    }
}
