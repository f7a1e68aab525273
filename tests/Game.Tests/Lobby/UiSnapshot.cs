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
    public HashSet<SceneObject> FindChangesSince(UiSnapshot before)
    {
        var changed = new HashSet<SceneObject>();
        foreach (var (sceneObject, content) in _contents)
            if (before._contents.GetValueOrDefault(sceneObject) != content)
                changed.Add(sceneObject);
        foreach (var sceneObject in before._contents.Keys)
            if (!_contents.ContainsKey(sceneObject))
                changed.Add(sceneObject);
        return changed;
    }

    private void Add(SceneObject sceneObject)
    {
        if (!sceneObject.Active)
            return;
        _contents[sceneObject] = sceneObject.Get<Text>()?.Value ?? sceneObject.Get<Image>()?.Sprite?.Name ?? "";
        if (sceneObject.Get<ScrollView>() is not null || sceneObject.Get<WorldView>() is not null)
            _contents[sceneObject] += sceneObject.Children.Count > 0 ? sceneObject.Children[0].LocalPosition.ToString() : "";
        foreach (var child in sceneObject.Children)
            Add(child);
    }
}
