using Emberwatch.Engine;

namespace HVT;

/// <summary><c>check</c>: tells everything that is wrong with the templates, file and line.</summary>
internal static class CheckCommand
{
    public static bool Run(string[] args)
    {
        if (args is not ["check"])
            return false;
        var faults = TemplateCheck.All();
        foreach (var fault in faults)
            Console.WriteLine(fault);
        Console.WriteLine($"{faults.Count} faults");
        return true;
    }
}
