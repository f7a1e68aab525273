using System.Runtime.CompilerServices;
using Emberwatch.Engine;
using HVT;

namespace Emberwatch.ContentBuilder.Tests;

/// <summary>The game's content folder, and the data built from it.</summary>
internal static class GameContent
{
    public static readonly string Folder = Path.GetFullPath(Path.Combine(Path.GetDirectoryName(GetThisFilePath())!, "..", "..", "content"));

    /// <summary>Mounts the data and loads the tables, once.</summary>
    public static void Load() => _ = Loaded.Value;

    private static readonly Lazy<bool> Loaded = new(() =>
    {
        Assert.True(Assets.Mount());
        Table.LoadFromJson(Path.Combine(Folder, "tables"));
        return true;
    });

    private static string GetThisFilePath([CallerFilePath] string file = "") => file;
}
