namespace HVT;

/// <summary>A master table that can't be loaded, and where its fault lies.</summary>
public sealed class TableException(string table, int row, string member, string fault, Exception? inner = null)
    : Exception($"Table {table}{(row > 0 ? $", row {row}" : "")}{(member.Length > 0 ? $", field {member}" : "")}: {fault}", inner)
{
    public string Table { get; } = table;

    /// <summary>Place in the file, counted from 1; 0 when the fault is not in a row.</summary>
    public int Row { get; } = row;

    public string Field { get; } = member;
}
