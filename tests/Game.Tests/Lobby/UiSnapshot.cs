using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>A snapshot of the UI: all active objects with their texts, sprites and scroll positions.</summary>
public sealed class UiSnapshot
{
    private readonly Dictionary<SceneObject, string> _contents = [];

    public UiSnapshot()
    {
        foreach (var root in Scenes.Roots)
            Add(root);
        Add(UiManager.StaticRoot.Object);
    }

    /// <summary>All objects that appeared, disappeared or changed.</summary>
    public HashSet<SceneObject> ChangedSince(UiSnapshot before)
    {
        var changed = new HashSet<SceneObject>();
        foreach (var (it, looks) in _contents)
            if (before._contents.GetValueOrDefault(it) != looks)
                changed.Add(it);
        foreach (var it in before._contents.Keys)
            if (!_contents.ContainsKey(it))
                changed.Add(it);
        return changed;
    }

    private void Add(SceneObject it)
    {
        if (!it.Active)
            return;
        _contents[it] = it.Get<Text>()?.Value ?? it.Get<Image>()?.Sprite?.Name ?? "";
        if (it.Get<ScrollView>() is not null || it.Get<WorldView>() is not null)
            _contents[it] += it.Children.Count > 0 ? it.Children[0].LocalPosition.ToString() : "";
        foreach (var child in it.Children)
            Add(child);
    }
}
