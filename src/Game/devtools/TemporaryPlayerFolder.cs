namespace HVT;

/// <summary>Makes the game use an empty temporary folder for the player's data, until this object is disposed.</summary>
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
