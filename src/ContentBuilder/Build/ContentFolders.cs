/*
 * Derives the content, data and cache paths from a root that is found once, at construction.
 */
namespace Emberwatch.ContentBuilder;

/// <summary>
/// Finds the project's folders: searches upward from the working directory, then from the program's own folder.
/// </summary>
internal sealed class ContentFolders
{
    public ContentFolders()
    {
        Root = FindRoot(Directory.GetCurrentDirectory()) ?? FindRoot(AppContext.BaseDirectory)
            ?? throw new DirectoryNotFoundException("The content folder was not found: run this program inside the project's folder.");
    }

    public string Root { get; }
    public string Content => Path.Combine(Root, "content");
    public string Data => Path.Combine(Root, "artifacts", "data");
    public string Cache => Path.Combine(Root, "artifacts", "content");

    private static string? FindRoot(string start)
    {
        // Recognizes the root by content/art/pages.txt, so moving that file breaks the search.
        // Parent is null above the top folder, which ends the loop; the caller then tries its next
        // starting point.
        for (var folder = new DirectoryInfo(start); folder != null; folder = folder.Parent)
            if (File.Exists(Path.Combine(folder.FullName, "content", "art", "pages.txt")))
                return folder.FullName;
        return null;
    }
}
