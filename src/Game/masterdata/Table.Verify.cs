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

    /// <summary>Of a table that is read into something else than rows, too.</summary>
    internal static IEnumerable<TRow> Rows<TRow>() where TRow : TableInfo => s_checks.SelectMany(static it => it.Rows).OfType<TRow>();

    internal static string FileOf(TableInfo row) => s_checks.Find(it => it.Rows.FirstOrDefault()?.GetType() == row.GetType()).Table;
}
