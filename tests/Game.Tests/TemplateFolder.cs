/*
 * Points the template source to a new temporary directory until disposal, and clears both caches
 * at each switch so that no template outlives its folder.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests;

/// <summary>A temporary folder for the templates of a test.</summary>
public sealed class TemplateFolder : IDisposable
{
    /// <summary>
    /// Read before the constructor replaces the setting, so Dispose can restore it.
    /// </summary>
    private readonly string? _originalFolder = TemplateFile.SourceFolder;
    private readonly string _path = Directory.CreateTempSubdirectory("emberwatch-templates").FullName;

    public TemplateFolder()
    {
        TemplateFile.SourceFolder = _path;
        Template.ClearCache();
        ResourceManager.ClearCache();
    }

    public void Write(string path, string xml)
    {
        // The path may contain folders: "UI/Card" is written to UI/Card.xml.
        var file = Path.Combine(_path, path + ".xml");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, xml);
    }

    public void Dispose()
    {
        TemplateFile.SourceFolder = _originalFolder;
        Template.ClearCache();
        ResourceManager.ClearCache();
        Directory.Delete(_path, recursive: true);
    }
}
