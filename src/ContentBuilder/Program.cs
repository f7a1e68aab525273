using System.Security.Cryptography;
using Emberwatch.ContentBuilder;
using Emberwatch.Engine;
using Emberwatch.Synth;

const string usage = """
    Turns the content folder into what the game loads. A build of the game does that by itself; besides:

      (nothing)                     brings the data folder up to date
      sheet FOLDER                  pictures of all atlases, to look at the art
      strip OUT.png RIGS CLIPS      clips as rows of frames
            [--hold WEAPON:CLIP,...] [--frames 10] [--cell 160] [--fill 0.62]
            e.g. strip out.png Monster/slime,Monster/bat move,die
      sounds [NAME ...] [--to DIR]  renders sounds, "hit*" for all that start with hit, and measures them
    """;

try
{
    var folders = new ContentFolders();
    if (args is ["sounds", .. var sounds])
        return SoundsCommand.Run(Path.Combine(folders.Content, "audio"), sounds);
    if (args is not ([] or ["sheet", _] or ["strip", _, _, _, ..]))
    {
        Console.Error.WriteLine(usage);
        return 2;
    }

    BuildCommand.Run(folders);
    if (args.Length > 0 && !Assets.Mount(folders.Data))
        return 1;
    if (args is ["sheet", var target])
        SheetCommand.Run(target);
    return args is ["strip", .. var words] ? StripCommand.Run(words) : 0;
}
catch (Exception error) when (Faults(error) is { Count: > 0 } faults)
{
    foreach (var fault in faults.Distinct())
        Console.Error.WriteLine(fault);
    return 1;
}

static List<string> Faults(Exception error) => error switch
{
    AggregateException many => [.. many.Flatten().InnerExceptions.SelectMany(Faults)],
    ContentException fault => [fault.ToString()],
    // The drawing library is installed, but a native library that it depends on is missing.
    TypeInitializationException { InnerException: { } cause } => Faults(cause),
    DllNotFoundException missing => [$"error CONTENT: {MissingLibrary.GetMessage(missing)}"],
    CryptographicException key => [$"error CONTENT: {key.Message}"],
    RecipeException { File: { } file } recipe => [new ContentException(file, recipe.Line, recipe.Message).ToString()],
    RecipeException recipe => [$"error CONTENT: {recipe.Message}"],
    _ => [],
};
