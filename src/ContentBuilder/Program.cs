using Emberwatch.ContentBuilder;

const string usage = """
    Turns the content folder into what the game loads. A build of the game does that by itself; besides:

      (nothing)               brings the data folder up to date
      sheet FOLDER            pictures of all pages, to look at the art
    """;

try
{
    var folders = new ContentFolders();
    switch (args)
    {
        case [] or ["build"]: return BuildCommand.Run(folders);
        case ["sheet", var target]: return BuildCommand.Run(folders) + SheetCommand.Run(folders, target);
        default:
            Console.Error.WriteLine(usage);
            return 2;
    }
}
catch (Exception error) when (Faults(error) is { Count: > 0 } faults)
{
    foreach (var fault in faults) Console.Error.WriteLine(fault);
    return 1;
}

static List<ContentFault> Faults(Exception error) => error is AggregateException many
    ? [.. many.Flatten().InnerExceptions.SelectMany(Faults)]
    : error is ContentFault fault ? [fault] : [];
