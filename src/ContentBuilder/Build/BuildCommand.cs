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
        using var buildLock = LockBuild(folders);
        var aliases = JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(Path.Combine(folders.Content, "art", "aliases.json")))!;
        var steps = CreateSteps(folders).ToList();
        var builtCount = new IncrementalBuild(folders.Data, folders.Cache).Run(steps, aliases);
        if (builtCount > 0)
            Console.WriteLine($"Content: {builtCount} of {steps.Count} build steps run in {watch.Elapsed.TotalSeconds:0.0} s.");
    }

    private static IEnumerable<BuildStep> CreateSteps(ContentFolders folders)
    {
        var content = folders.Content;
        return SoundBuildStep.CreateSteps(Path.Combine(content, "audio"), GetVersion(folders, "Synth", "ContentBuilder/Sound"))
            .Concat(AtlasPageBuildStep.CreateSteps(Path.Combine(content, "art"), GetVersion(folders, "ContentBuilder/Art")))
            .Append(RigBuildStep.CreateStep(content, GetVersion(folders, "ContentBuilder/Animation", "ContentBuilder/Art")))
            .Append(ActionTimelineBuildStep.CreateStep(content, GetVersion(folders, "ContentBuilder/Animation")))
            .Concat(CopyBuildStep.CreateSteps(content, GetVersion(folders, "ContentBuilder/Build")));
    }

    /// <summary>
    /// Returns a hash of the source files that a build step uses, so that the step runs again when its code changes. A hash of
    /// the compiled program would change with every edit of the engine.
    /// </summary>
    private static string GetVersion(ContentFolders folders, params string[] sources)
    {
        using var hash = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        foreach (var file in sources
            .SelectMany(folder => Directory.EnumerateFiles(Path.Combine(folders.Root, "src", folder), "*.cs", SearchOption.AllDirectories))
            .Where(file => !file.Contains($"{Path.DirectorySeparatorChar}obj{Path.DirectorySeparatorChar}"))
            .Order(StringComparer.Ordinal))
            hash.AppendData(File.ReadAllBytes(file));
        return $"{ContentIndex.Version} {Convert.ToHexString(hash.GetHashAndReset())}";
    }

    /// <summary>Locks the build, so that parallel builds wait for each other instead of writing the same files.</summary>
    private static FileStream LockBuild(ContentFolders folders)
    {
        Directory.CreateDirectory(folders.Cache);
        var waited = Stopwatch.StartNew();
        while (true)
        {
            try
            {
                return new FileStream(Path.Combine(folders.Cache, "lock"), FileMode.OpenOrCreate, FileAccess.ReadWrite, FileShare.None);
            }
            catch (IOException) when (waited.Elapsed < TimeSpan.FromMinutes(5))
            {
                Thread.Sleep(100);
            }
        }
    }
}
