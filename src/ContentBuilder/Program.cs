using System.Security.Cryptography;
using Emberwatch.ContentBuilder;
using Emberwatch.Engine;
using Emberwatch.Synth;

const string usage = """
    Builds the data folder, which the game loads, from the content folder. Building the game does this automatically.

      (no arguments)                updates the data folder
      sheet FOLDER                  saves an overview image of each atlas
      strip OUT.png RIGS CLIPS      saves an image with the frames of animation clips, one row per clip
            [--hold WEAPON:CLIP,...]    one row per weapon, which plays the given clip
            [--frames 10] [--cell 160]  number of frames, and their size in pixels
            [--fill 0.62]               size of the character, as a fraction of the frame
            e.g. strip out.png Monster/slime,Monster/bat move,die
      sounds [NAME ...] [--to DIR]  renders sounds and prints their measurements; names can contain wildcards ("hit*")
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
catch (Exception error) when (GetErrorMessages(error) is { Count: > 0 } messages)
{
    foreach (var message in messages.Distinct())
        Console.Error.WriteLine(message);
    return 1;
}

static List<string> GetErrorMessages(Exception error) => error switch
{
    AggregateException many => [.. many.Flatten().InnerExceptions.SelectMany(GetErrorMessages)],
    ContentException content => [content.ToString()],
    // SkiaSharp throws this exception if a native library that it depends on is missing.
    TypeInitializationException { InnerException: { } cause } => GetErrorMessages(cause),
    DllNotFoundException missing => [$"error CONTENT: {SystemLibraries.GetMissingLibraryMessage(missing)}"],
    CryptographicException key => [$"error CONTENT: {key.Message}"],
    RecipeException { File: { } file } recipe => [new ContentException(file, recipe.Line, recipe.Message).ToString()],
    RecipeException recipe => [$"error CONTENT: {recipe.Message}"],
    _ => [],
};
