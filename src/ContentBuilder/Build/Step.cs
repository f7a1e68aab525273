using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>Makes some files of the data folder from some files of the content folder, and nothing else.</summary>
/// <param name="Version">Changes when the step would make something else of the same inputs.</param>
internal sealed record Step(string Name, string Version, IReadOnlyList<string> Inputs, Action<StepOutput> Make)
{
    /// <summary>Takes all processors and much memory by itself, so no other step runs beside it.</summary>
    public bool Alone { get; init; }
}

/// <summary>What a step has made, both the files and what the index says about them.</summary>
internal sealed class StepOutput(string folder)
{
    public ContentIndex Index { get; } = new();

    /// <param name="path">The name it is asked for by.</param>
    /// <param name="file">Where it lies in the data folder.</param>
    public void Add(string path, string file, byte[] content)
    {
        Index.Files.Add(path, file);
        Write(file, content);
    }

    public void AddPage(string name, int width, int height, byte[] pixels)
    {
        var page = new AtlasPage { Id = Index.Pages.Count, Name = name, Width = width, Height = height };
        Index.Pages.Add(page);
        Write(page.File, Qoi.Encode(pixels, width, height));
    }

    /// <summary>A reader sees the old file or the new one, never half of one; linked copies keep the old one.</summary>
    private void Write(string file, byte[] content)
    {
        var path = Path.Combine(folder, file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        var fresh = path + ".new";
        File.WriteAllBytes(fresh, content);
        File.Move(fresh, path, overwrite: true);
    }
}
