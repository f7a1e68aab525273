using System.Diagnostics;
using System.Text.Json;
using Emberwatch.Engine;
using Emberwatch.Synth;

namespace Emberwatch.ContentBuilder;

/// <summary>Brings the data folder up to date with the content folder.</summary>
internal static class BuildCommand
{
    public static void Run(ContentFolders folders)
    {
        var watch = Stopwatch.StartNew();
        using var turn = WaitForTurn(folders);
        var aliases = JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(Path.Combine(folders.Content, "art", "aliases.json")))!;
        var steps = Steps(folders.Content).ToList();
        var made = new Workshop(folders.Data, folders.Memory).Run(steps, aliases);
        if (made > 0) Console.WriteLine($"Content: {made} of {steps.Count} pieces made anew in {watch.Elapsed.TotalSeconds:0.0} s.");
    }

    /// <summary>The slow ones come first, so that no processor waits at the end.</summary>
    private static IEnumerable<Step> Steps(string content)
    {
        // A new version of the program that makes a thing makes the thing anew.
        var version = $"{ContentIndex.Version} {typeof(BuildCommand).Module.ModuleVersionId}";
        var sounds = $"{ContentIndex.Version} {typeof(Studio).Module.ModuleVersionId}";
        return SoundStep.All(Path.Combine(content, "audio"), sounds)
            .Concat(PageStep.All(Path.Combine(content, "art"), version))
            .Append(RigStep.Make(content, version))
            .Append(ActorStep.Make(content, version))
            .Concat(TextStep.All(content, version));
    }

    /// <summary>Builds that run side by side take turns; the second finds the work done.</summary>
    private static FileStream WaitForTurn(ContentFolders folders)
    {
        Directory.CreateDirectory(folders.Memory);
        while (true)
        {
            try
            {
                return new FileStream(Path.Combine(folders.Memory, "turn"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            }
            catch (IOException)
            {
                Thread.Sleep(100);
            }
        }
    }
}
