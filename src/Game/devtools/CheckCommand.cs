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
        var faults = FindInvalidValues();
        if (args.Length == 1)
            faults.AddRange([.. FindMissingReferences(), .. FindMissingTexts(), .. TemplateCheck.GetAllErrors()]);
        foreach (var fault in faults)
            Console.WriteLine(fault);
        Console.WriteLine(faults.Count == 1 ? "1 error" : $"{faults.Count} errors");
        Environment.ExitCode = Math.Min(1, faults.Count);
        return true;
    }

    /// <summary>Loads the tables, and returns an error for each invalid value.</summary>
    private static List<string> FindInvalidValues()
    {
        TableReader.Errors = [];
        try
        {
            Table.LoadAsync().GetAwaiter().GetResult();
        }
        catch (TableException fault)
        {
            TableReader.Errors.Add(fault);
        }
        var errors = TableReader.Errors.ConvertAll(static fault => FormatError(fault.Table, fault.RowNumber, fault.Message));
        TableReader.Errors = null;
        return errors;
    }

    /// <summary>Returns all references in table rows to missing rows or assets.</summary>
    internal static List<string> FindMissingReferences()
    {
        var (previousSink, errors) = (Log.Sink, new List<string>());
        Log.Sink = (_, _, message) => errors.Add(FormatError(Table.RowBeingVerified!, message + Translate(message)));
        try
        {
            Table.VerifyInfo();
            Log.Sink = static (_, _, _) => { }; // mute the log: loading timelines logs messages that aren't errors
            errors.AddRange(TableReferenceCheck.FindMissing().Select(static it => FormatError(it.Row, it.Fault)));
        }
        finally
        {
            Log.Sink = previousSink;
        }
        return errors;
    }

    /// <summary>Returns a short English translation for the Korean error messages that the table classes log.</summary>
    private static string Translate(string message) =>
        message.EndsWith("존재하지 않습니다.", StringComparison.Ordinal) ? " (not found)"
        : message.EndsWith("니다.", StringComparison.Ordinal) ? " (invalid value)"
        : "";

    /// <summary>Returns all localized texts that are missing in a language.</summary>
    private static IEnumerable<string> FindMissingTexts() =>
        EngineLocalizationController.GetMissingTexts().Select(static it => $"content/strings/{it.Locale}.json: error CONTENT: there is no text \"{it.Key}\"");

    private static string FormatError(TableInfo row, string fault) => FormatError(Table.GetFileName(row), row.RowNumber, fault);

    /// <summary>Formats an error with its line number. In the file of a table, row n is on line n + 1.</summary>
    private static string FormatError(string table, int row, string fault) =>
        $"content/tables/{table["Json/".Length..]}.json({row + 1}): error CONTENT: {fault}";
}
