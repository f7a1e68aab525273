namespace HVT;

/// <summary>
/// <c>check</c>: validates tables, localized texts and templates, and prints each error with file and line. <c>check
/// tables</c> only validates the values of table columns, and runs in every build. The exit code is 1 if there are
/// errors.
/// </summary>
internal static class CheckCommand
{
    public static bool Run(string[] args)
    {
        if (args is not (["check"] or ["check", "tables"]))
            return false;
        var faults = Values();
        if (args.Length == 1)
            faults.AddRange([.. References(), .. Texts(), .. TemplateCheck.All()]);
        foreach (var fault in faults)
            Console.WriteLine(fault);
        Console.WriteLine(faults.Count == 1 ? "1 fault" : $"{faults.Count} faults");
        Environment.ExitCode = Math.Min(1, faults.Count);
        return true;
    }

    /// <summary>Loads the tables, and returns all values that don't fit their column.</summary>
    private static List<string> Values()
    {
        TableReader.Faults = [];
        try
        {
            Table.LoadAsync().GetAwaiter().GetResult();
        }
        catch (TableException fault)
        {
            TableReader.Faults.Add(fault);
        }
        var told = TableReader.Faults.ConvertAll(static fault => At(fault.Table, fault.Row, fault.Message));
        TableReader.Faults = null;
        return told;
    }

    /// <summary>Returns all references in table rows to missing rows or assets.</summary>
    internal static List<string> References()
    {
        var (before, told) = (Log.Sink, new List<string>());
        Log.Sink = (_, _, message) => told.Add(At(Table.Verified!, message + InEnglish(message)));
        try
        {
            Table.VerifyInfo();
            Log.Sink = static (_, _, _) => { }; // loading timelines logs messages that aren't errors
            told.AddRange(RowReferences.Missing().Select(static it => At(it.Row, it.Fault)));
        }
        finally
        {
            Log.Sink = before;
        }
        return told;
    }

    /// <summary>Returns a translation of the Korean error messages that the table classes log.</summary>
    private static string InEnglish(string complaint) =>
        complaint.EndsWith("존재하지 않습니다.", StringComparison.Ordinal) ? " (there is none)"
        : complaint.EndsWith("니다.", StringComparison.Ordinal) ? " (this value does not fit)"
        : "";

    /// <summary>Returns all localized texts that are missing in a language.</summary>
    private static IEnumerable<string> Texts() =>
        EngineLocalizationController.GetMissingTexts().Select(static it => $"content/strings/{it.Locale}.json: error CONTENT: there is no text \"{it.Key}\"");

    private static string At(TableInfo row, string fault) => At(Table.FileOf(row), row.Row, fault);

    /// <summary>Formats an error with its line number. In the file of a table, row n is on line n + 1.</summary>
    private static string At(string table, int row, string fault) =>
        $"content/tables/{table["Json/".Length..]}.json({row + 1}): error CONTENT: {fault}";
}
