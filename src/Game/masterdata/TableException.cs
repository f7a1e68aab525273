namespace HVT;

/// <summary>Thrown if a table can't be loaded. Contains the position of the error.</summary>
public sealed class TableException(string table, int rowNumber, string field, string fault, Exception? inner = null)
    : Exception($"Table {table}{(rowNumber > 0 ? $", row {rowNumber}" : "")}{(field.Length > 0 ? $", field {field}" : "")}: {fault}", inner)
{
    public string Table { get; } = table;

    /// <summary>1-based row number in the file; 0 if the error is not in a row.</summary>
    public int RowNumber { get; } = rowNumber;

    public string Field { get; } = field;
}
