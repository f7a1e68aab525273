using Emberwatch.Engine;

namespace Emberwatch.Game.Tests;

/// <summary>Loads the game's real content.</summary>
public static class GameContent
{
    private static object? s_loadedStageTable;

    public static string Root { get; } = FindRoot();

    public static void Load()
    {
        MountContent();
        LoadTables();
    }

    /// <summary>Mounts the built content, and resets the static settings that other tests may have changed.</summary>
    public static void MountContent()
    {
        Assert.True(Assets.IsMounted || Assets.Mount(), "The content is not built. Run \"dotnet build\" first.");
        LocalizationManager.SetLanguage("en");
        GameSettings.Reset();
    }

    /// <summary>Loads the tables, unless they are loaded already and no other test has replaced them.</summary>
    public static void LoadTables()
    {
        if (Table.IsLoaded && s_loadedStageTable == Table.Stage)
            return;
        Table.LoadFromJson(Path.Combine(Root, "content/tables"));
        s_loadedStageTable = Table.Stage;
    }

    private static string FindRoot()
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        while (!File.Exists(Path.Combine(folder.FullName, "Emberwatch.slnx")))
            folder = folder.Parent ?? throw new DirectoryNotFoundException("Emberwatch.slnx not found in any parent folder of the tests.");
        return folder.FullName;
    }
}
