using Emberwatch.Engine;

namespace Emberwatch.Game.Tests;

/// <summary>A temporary folder for the templates of a test.</summary>
public sealed class TemplateFolder : IDisposable
{
    private readonly string? _originalFolder = TemplateFile.Folder;
    private readonly string _path = Directory.CreateTempSubdirectory("emberwatch-templates").FullName;

    public TemplateFolder()
    {
        TemplateFile.Folder = _path;
        Template.ClearCache();
        ResourceManager.ClearCache();
    }

    public void Write(string path, string xml)
    {
        var file = Path.Combine(_path, path + ".xml");
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, xml);
    }

    public void Dispose()
    {
        TemplateFile.Folder = _originalFolder;
        Template.ClearCache();
        ResourceManager.ClearCache();
        Directory.Delete(_path, recursive: true);
    }
}
