using System.Diagnostics;
using System.Security.Cryptography;
using System.Text.Json;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>Builds the data folder from the content folder.</summary>
internal static class BuildCommand
{
    public static void Run(ContentFolders folders)
    {
        var watch = Stopwatch.StartNew();
        using var turn = WaitForTurn(folders);
        var aliases = JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(Path.Combine(folders.Content, "art", "aliases.json")))!;
        var steps = Steps(folders).ToList();
        var made = new Workshop(folders.Data, folders.Memory).Run(steps, aliases);
        if (made > 0)
            Console.WriteLine($"Content: {made} of {steps.Count} pieces made anew in {watch.Elapsed.TotalSeconds:0.0} s.");
    }

    private static IEnumerable<Step> Steps(ContentFolders folders)
    {
        var content = folders.Content;
        return SoundStep.All(Path.Combine(content, "audio"), VersionOf(folders, "Synth", "ContentBuilder/Sound"))
            .Concat(PageStep.All(Path.Combine(content, "art"), VersionOf(folders, "ContentBuilder/Art")))
            .Append(RigStep.Make(content, VersionOf(folders, "ContentBuilder/Animation", "ContentBuilder/Art")))
            .Append(ActorStep.Make(content, VersionOf(folders, "ContentBuilder/Animation")))
            .Concat(TextStep.All(content, VersionOf(folders, "ContentBuilder/Build")));
    }

    /// <summary>
    /// Returns a hash of the source files that a build step uses, so that the step runs again when its code changes. A hash of
    /// the compiled program would change with every edit of the engine.
    /// </summary>
    private static string VersionOf(ContentFolders folders, params string[] sources)
    {
        using var all = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var file in sources
            .SelectMany(folder => Directory.EnumerateFiles(Path.Combine(folders.Root, "src", folder), "*.cs", SearchOption.AllDirectories))
            .Where(file => !file.Contains($"{Path.DirectorySeparatorChar}obj{Path.DirectorySeparatorChar}"))
            .Order(StringComparer.Ordinal))
            all.AppendData(File.ReadAllBytes(file));
        return $"{ContentIndex.Version} {Convert.ToHexString(all.GetHashAndReset())}";
    }

    /// <summary>Locks the build, so that parallel builds wait for each other instead of writing the same files.</summary>
    private static FileStream WaitForTurn(ContentFolders folders)
    {
        Directory.CreateDirectory(folders.Memory);
        var waited = Stopwatch.StartNew();
        while (true)
        {
            try
            {
                return new FileStream(Path.Combine(folders.Memory, "turn"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            }
            catch (IOException) when (waited.Elapsed < TimeSpan.FromMinutes(5))
            {
                Thread.Sleep(100);
            }
        }
    }
}
