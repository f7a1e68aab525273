namespace HVT;

public static partial class Table
{
    /// <summary>The rows of each table, in the order of loading.</summary>
    private static readonly List<(string Table, IEnumerable<TableInfo> Rows)> s_checks = [];

    /// <summary>The row that <see cref="VerifyInfo"/> looks at.</summary>
    internal static TableInfo? Verified { get; private set; }

    /// <summary>Checks every row: references, texts, sprites, resources. True when something is wrong; the log names each fault.</summary>
    public static bool VerifyInfo()
    {
        TableInfo.HasError = false;
        foreach (var (_, rows) in s_checks)
            foreach (var row in rows)
                (Verified = row).CheckDataValidate();
        return TableInfo.HasError;
    }

    internal static string FileOf(TableInfo row) => s_checks.Find(it => it.Rows.FirstOrDefault()?.GetType() == row.GetType()).Table;
}
