using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>A build step: creates files in the data folder from files in the content folder.</summary>
/// <param name="Version">Has to change whenever the step would create different output from the same inputs.</param>
internal sealed record BuildStep(string Name, string Version, IReadOnlyList<string> Inputs, Action<BuildStepOutput> Run)
{
    /// <summary>Whether the step uses all cores and a lot of memory, so that no other step may run in parallel.</summary>
    public bool IsExclusive { get; init; }
}

/// <summary>Collects the files that a build step creates, and their entries in the content index.</summary>
internal sealed class BuildStepOutput(string folder)
{
    public ContentIndex Index { get; } = new();

    /// <param name="path">Path by which the game loads the file.</param>
    /// <param name="file">Path of the file in the data folder.</param>
    public void Add(string path, string file, byte[] content)
    {
        Index.Files.Add(path, file);
        Write(file, content);
    }

    public void AddPage(string name, int width, int height, byte[] pixels)
    {
        var page = new AtlasPage { Id = Index.Pages.Count, Name = name, Width = width, Height = height };
        Index.Pages.Add(page);
        Write(page.FilePath, Qoi.Encode(pixels, width, height));
    }

    /// <summary>Replaces the file atomically, so that a canceled build leaves the old file intact.</summary>
    private void Write(string file, byte[] content)
    {
        var path = Path.Combine(folder, file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        var tempPath = path + ".new";
        File.WriteAllBytes(tempPath, content);
        File.Move(tempPath, path, overwrite: true);
    }
}
