using Emberwatch.Engine;

namespace Emberwatch.Game.Tests;

/// <summary>The game's real content, as it was built with these tests.</summary>
public static class Project
{
    public static string Root { get; } = FindRoot();

    /// <summary>Also takes back what the random fingers of other tests have set for the whole process.</summary>
    public static void MountContent()
    {
        Assert.True(Assets.IsMounted || Assets.Mount(), "The content is not built.");
        LocalizationManager.SetLanguage("en");
        GameSettings.Reset();
    }

    private static string FindRoot()
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        while (!File.Exists(Path.Combine(folder.FullName, "Emberwatch.slnx")))
            folder = folder.Parent ?? throw new DirectoryNotFoundException("The tests run outside the project.");
        return folder.FullName;
    }
}
