namespace HVT;

/// <summary>Thrown if a table can't be loaded. Contains the position of the error.</summary>
public sealed class TableException(string table, int row, string member, string fault, Exception? inner = null)
    : Exception($"Table {table}{(row > 0 ? $", row {row}" : "")}{(member.Length > 0 ? $", field {member}" : "")}: {fault}", inner)
{
    public string Table { get; } = table;

    /// <summary>1-based row number in the file; 0 if the error is not in a row.</summary>
    public int RowNumber { get; } = row;

    public string Field { get; } = member;
}
