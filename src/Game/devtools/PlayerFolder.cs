namespace HVT;

/// <summary>Replaces the player's data folder with an empty temporary one, until it is disposed.</summary>
public sealed class PlayerFolder : IDisposable
{
    private readonly string _before = Storage.Folder;

    public string Path { get; } = Directory.CreateTempSubdirectory("emberwatch-").FullName;

    public PlayerFolder()
    {
        Preferences.Flush();
        Storage.Folder = Path;
        Preferences.Reload();
    }

    public void Dispose()
    {
        Preferences.Flush();
        Storage.Folder = _before;
        Preferences.Reload();
        Directory.Delete(Path, recursive: true);
    }
}
