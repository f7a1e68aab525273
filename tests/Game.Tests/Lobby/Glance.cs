/*
 * Records how the active UI looks when it is constructed, so that two instances taken at different
 * moments can be compared. The constructor walks the scene roots and the static root recursively,
 * and ChangedSince compares the stored strings.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>A snapshot of the UI: all active objects with their texts, sprites and scroll positions.</summary>
public sealed class Glance
{
    private readonly Dictionary<SceneObject, string> _seen = [];

    public Glance()
    {
        foreach (var root in Scenes.Roots)
            Look(root);
        Look(UiManager.StaticRoot.Object);
    }

    /// <summary>All objects that appeared, disappeared or changed.</summary>
    public HashSet<SceneObject> ChangedSince(Glance before)
    {
        var changed = new HashSet<SceneObject>();
        // An object missing from the earlier snapshot yields null there, which differs even from
        // an empty string, so new objects count as changed.
        foreach (var (it, looks) in _seen)
            if (before._seen.GetValueOrDefault(it) != looks)
                changed.Add(it);
        foreach (var it in before._seen.Keys)
            if (!_seen.ContainsKey(it))
                changed.Add(it);
        return changed;
    }

    private void Look(SceneObject it)
    {
        // An inactive object hides its whole subtree, so its children are left out too.
        if (!it.Active)
            return;
        _seen[it] = it.Get<Text>()?.Value ?? it.Get<Image>()?.Sprite?.Name ?? "";
        // Scrolling moves the content, which is the first child, so its position is added to the
        // string.
        if (it.Get<ScrollView>() is not null || it.Get<WorldView>() is not null)
            _seen[it] += it.Children.Count > 0 ? it.Children[0].LocalPosition.ToString() : "";
        foreach (var child in it.Children)
            Look(child);
    }
}
