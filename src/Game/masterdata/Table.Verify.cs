namespace HVT;

public static partial class Table
{
    /// <summary>The loaded tables with their rows, in loading order.</summary>
    private static readonly List<(string Table, IEnumerable<TableInfo> Rows)> s_loadedTables = [];

    /// <summary>The row that <see cref="VerifyInfo"/> is checking.</summary>
    internal static TableInfo? RowBeingVerified { get; private set; }

    /// <summary>
    /// Validates all rows and logs each error, such as references to missing rows, texts or sprites. Returns true on errors.
    /// </summary>
    public static bool VerifyInfo()
    {
        TableInfo.HasError = false;
        foreach (var (_, rows) in s_loadedTables)
            foreach (var row in rows)
                (RowBeingVerified = row).CheckDataValidate();
        return TableInfo.HasError;
    }

    /// <summary>
    /// All loaded rows of a row type. Includes the rows of the const table, for which <see cref="Table"/> has no dictionary.
    /// </summary>
    internal static IEnumerable<TRow> GetRows<TRow>() where TRow : TableInfo => s_loadedTables.SelectMany(static it => it.Rows).OfType<TRow>();

    internal static string GetFileName(TableInfo row) => s_loadedTables.Find(it => it.Rows.FirstOrDefault()?.GetType() == row.GetType()).Table;
}
