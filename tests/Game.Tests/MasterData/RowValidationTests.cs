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

        public void Between(int value) => CheckNumberBetween("n", value, 1, 10);
        public void Positive(int value) => CheckNumberPositive("n", value);
        public void PositiveOrZero(int value) => CheckNumberPositiveOrZero("n", value);
        public void Lower(int value) => CheckNumberCompare("n", value, 5, ENumberCompare.Lower);
        public void NoBlank(string? value) => CheckNull("t", value);
        public void Numbers(string? value) => CheckIntArray("t", value);
        public void Text(string? value) => CheckLocalizedStringExist("t", value);
        public void Rank(string value) => CheckEnum<ERank>("t", value);
        public void Icon(string value) => CheckAtlasSpriteExist("Currency", "t", value);
    }

    [Fact]
    public void Each_check_accepts_valid_values_and_logs_invalid_ones()
    {
        var row = new Row();
        foreach (var value in new[] { 1, 10 })
            row.Between(value);
        row.Positive(1);
        row.PositiveOrZero(0);
        row.Lower(4);
        row.NoBlank("x");
        row.Numbers("1, -2");
        row.Text("");
        row.Text(null);
        row.Text("unlock_1");
        row.Rank("Epic");
        row.Rank("4");
        row.Icon("gold");
        Assert.Empty(_log.Lines);
        Assert.False(TableInfo.HasError);

        row.Between(11);
        row.Positive(0);
        row.PositiveOrZero(-1);
        row.Lower(5);
        row.NoBlank("  ");
        row.Numbers("1,,2");
        row.Numbers(null);
        row.Text("no_such_key");
        row.Rank("epic");
        row.Icon("goldfish");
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
