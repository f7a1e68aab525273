namespace HVT;

/// <summary>Replaces the player's data folder with an empty temporary one, until it is disposed.</summary>
public sealed class TemporaryPlayerFolder : IDisposable
{
    private readonly string _previousFolder = Storage.Folder;

    public string Path { get; } = Directory.CreateTempSubdirectory("emberwatch-").FullName;

    public TemporaryPlayerFolder()
    {
        Preferences.Flush();
        Storage.Folder = Path;
        Preferences.Reload();
    }

    public void Dispose()
    {
        Preferences.Flush();
        Storage.Folder = _previousFolder;
        Preferences.Reload();
        Directory.Delete(Path, recursive: true);
    }
}
