using Emberwatch.Engine;

namespace HVT;

/// <summary>
/// <c>check</c>: tells everything that is wrong with tables and templates, file and line; <c>check tables</c> only whether
/// each value fits its column, which every build asks.
/// </summary>
internal static class CheckCommand
{
    public static bool Run(string[] args)
    {
        if (args is not (["check"] or ["check", "tables"]))
            return false;
        var faults = Tables();
        if (args.Length == 1)
            faults.AddRange(TemplateCheck.All());
        foreach (var fault in faults)
            Console.WriteLine(fault);
        Console.WriteLine($"{faults.Count} faults");
        return true;
    }

    private static List<string> Tables()
    {
        try
        {
            Table.LoadAsync().GetAwaiter().GetResult();
            return [];
        }
        catch (TableException fault)
        {
            // Each row has a line of its own, below the one that opens the list.
            return [$"content/tables/{fault.Table["Json/".Length..]}.json({fault.Row + 1}): error CONTENT: {fault.Message}"];
        }
    }
}
