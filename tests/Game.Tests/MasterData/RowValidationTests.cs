namespace Emberwatch.Game.Tests.MasterData;

/// <summary>The validation methods of table rows, each with valid and invalid values.</summary>
public sealed class RowValidationTests : IDisposable
{
    private readonly LogRecorder _log = new();

    public RowValidationTests()
    {
        GameContent.MountContent();
        TableInfo.HasError = false;
    }

    public void Dispose()
    {
        TableInfo.HasError = false;
        _log.Dispose();
    }

    private sealed class Row : TableInfo<ESoundCategory>
    {
        public override ESoundCategory Key => ESoundCategory.bgm;

        public void CheckBetween(int value) => CheckNumberBetween("n", value, 1, 10);
        public void CheckPositive(int value) => CheckNumberPositive("n", value);
        public void CheckPositiveOrZero(int value) => CheckNumberPositiveOrZero("n", value);
        public void CheckLower(int value) => CheckNumberCompare("n", value, 5, ENumberCompare.Lower);
        public void CheckNotBlank(string? value) => CheckNull("t", value);
        public void CheckNumbers(string? value) => CheckIntArray("t", value);
        public void CheckText(string? value) => CheckLocalizedStringExist("t", value);
        public void CheckRank(string value) => CheckEnum<ERank>("t", value);
        public void CheckIcon(string value) => CheckAtlasSpriteExist("Currency", "t", value);
    }

    [Fact]
    public void Each_check_accepts_valid_values_and_logs_invalid_ones()
    {
        var row = new Row();
        foreach (var value in new[] { 1, 10 })
            row.CheckBetween(value);
        row.CheckPositive(1);
        row.CheckPositiveOrZero(0);
        row.CheckLower(4);
        row.CheckNotBlank("x");
        row.CheckNumbers("1, -2");
        row.CheckText("");
        row.CheckText(null);
        row.CheckText("unlock_1");
        row.CheckRank("Epic");
        row.CheckRank("4");
        row.CheckIcon("gold");
        Assert.Empty(_log.Lines);
        Assert.False(TableInfo.HasError);

        row.CheckBetween(11);
        row.CheckPositive(0);
        row.CheckPositiveOrZero(-1);
        row.CheckLower(5);
        row.CheckNotBlank("  ");
        row.CheckNumbers("1,,2");
        row.CheckNumbers(null);
        row.CheckText("no_such_key");
        row.CheckRank("epic");
        row.CheckIcon("goldfish");
        Assert.Equal(
        [
            "n. pValue:11] 값이 1과 10 사이여야 합니다.",
            "n. pValue:0] 값이 0보다 커야 합니다.",
            "n. pValue:-1] 값이 0보다 크거나 같아야 합니다.",
            "n. pValue:5] 값이 5보다 작아야 합니다.",
            "t. pValue:  ] String값이 비어있습니다.",
            "t. pValue:] 값이 정수여야 합니다. value:",
            "t. pValue:] String값이 비어있습니다.",
            "t. pValue:no_such_key] Localized string not exist.",
            "t. pValue:epic] enum타입이 아닙니다.",
            "t. pValue:goldfish] 아틀라스에 Sprite가 존재하지 않습니다.",
        ], _log.Lines.Select(static line => line.Split("key:bgm. pName:")[1]));
        Assert.True(TableInfo.HasError);
    }
}
