using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>
/// Incremental build: runs the steps whose inputs have changed, and writes the index of all assets. For each step, the cache
/// folder contains a hash of its inputs and its part of the index.
/// </summary>
internal sealed class IncrementalBuild(string data, string cacheFolder)
{
    private readonly ConcurrentDictionary<string, byte[]> _fileHashes = new();

    /// <summary>Runs the steps whose inputs have changed. Returns the number of steps that were run.</summary>
    public int Run(IReadOnlyList<BuildStep> steps, IReadOnlyDictionary<string, string> aliases)
    {
        Directory.CreateDirectory(data);
        Directory.CreateDirectory(cacheFolder);
        var stepIndexes = new ContentIndex[steps.Count];
        var builtCount = 0;
        Parallel.For(0, steps.Count, i => stepIndexes[i] = LoadCached(steps[i])!);
        var outdatedSteps = Enumerable.Range(0, steps.Count).Where(i => stepIndexes[i] == null).ToLookup(i => steps[i].IsExclusive);
        Parallel.ForEach(outdatedSteps[false], RunStep);
        foreach (var i in outdatedSteps[true])
        {
            RunStep(i);
            GC.Collect(); // free the large images before the next step allocates its own
        }

        void RunStep(int i)
        {
            Interlocked.Increment(ref builtCount);
            var output = new BuildStepOutput(data);
            // Delete the step's cache entry first: if the step fails, the next build must run it again.
            File.Delete(Path.Combine(cacheFolder, steps[i].Name));
            steps[i].Run(output);
            SaveToCache(steps[i], output.Index);
            stepIndexes[i] = output.Index;
        }

        var index = Merge(stepIndexes, aliases);
        using var stream = new MemoryStream();
        index.Write(stream);
        var path = Path.Combine(data, ContentIndex.FileName);
        if (!File.Exists(path) || !File.ReadAllBytes(path).AsSpan().SequenceEqual(stream.ToArray()))
        {
            File.WriteAllBytes(path + ".new", stream.ToArray());
            File.Move(path + ".new", path, overwrite: true);
        }

        DeleteUnusedFiles(index);
        return builtCount;
    }

    private ContentIndex? LoadCached(BuildStep step)
    {
        try
        {
            var path = Path.Combine(cacheFolder, step.Name);
            if (!File.Exists(path))
                return null;
            using var file = File.OpenRead(path);
            var hash = new byte[32];
            file.ReadExactly(hash);
            if (!hash.AsSpan().SequenceEqual(Hash(step)))
                return null;
            var index = ContentIndex.Read(file);
            var files = index.Files.Values.Concat(index.Pages.Select(page => page.FilePath));
            return files.All(name => File.Exists(Path.Combine(data, name))) ? index : null;
        }
        catch (Exception error) when (error is IOException or InvalidDataException)
        {
            return null; // unreadable cache entry, for example in an older format: run the step again
        }
    }

    private void SaveToCache(BuildStep step, ContentIndex index)
    {
        using var file = File.Create(Path.Combine(cacheFolder, step.Name));
        file.Write(Hash(step));
        index.Write(file);
    }

    private byte[] Hash(BuildStep step)
    {
        using var all = IncrementalHash.CreateHash(HashAlgorithmName.SHA256);
        all.AppendData(Encoding.UTF8.GetBytes(step.Version));
        foreach (var input in step.Inputs)
        {
            all.AppendData(Encoding.UTF8.GetBytes(Path.GetRelativePath(data, input)));
            all.AppendData(_fileHashes.GetOrAdd(input, static path => SHA256.HashData(File.ReadAllBytes(path))));
        }

        return all.GetHashAndReset();
    }

    private static ContentIndex Merge(ContentIndex[] parts, IReadOnlyDictionary<string, string> aliases)
    {
        var index = new ContentIndex();
        foreach (var part in parts)
        {
            var firstPageId = index.Pages.Count;
            index.Pages.AddRange(part.Pages.Select(page => new AtlasPage { Id = firstPageId + page.Id, Name = page.Name, Width = page.Width, Height = page.Height }));
            index.Sprites.AddRange(part.Sprites.Select(sprite => sprite.CopyWith(sprite.Name, firstPageId + sprite.PageIndex)));
            index.Sounds.AddRange(part.Sounds);
            foreach (var (path, file) in part.Files)
                index.Files.Add(path, file);
        }

        var spritesByName = index.Sprites.ToDictionary(sprite => sprite.Name);
        foreach (var (alias, name) in aliases)
        {
            if (!spritesByName.TryGetValue(name, out var sprite))
                throw new ContentException("content/art/aliases.json", $"'{alias}' is an alias of '{name}', but there is no such sprite.");
            index.Sprites.Add(sprite.CopyWith(alias, sprite.PageIndex));
        }

        return index;
    }

    /// <summary>Deletes files that are no longer in the index.</summary>
    private void DeleteUnusedFiles(ContentIndex index)
    {
        var usedFiles = index.Files.Values.Concat(index.Pages.Select(page => page.FilePath)).Append(ContentIndex.FileName)
            .Select(name => Path.GetFullPath(Path.Combine(data, name))).ToHashSet();
        foreach (var file in Directory.EnumerateFiles(data, "*", SearchOption.AllDirectories))
            if (!usedFiles.Contains(Path.GetFullPath(file)))
                File.Delete(file);
    }
}
