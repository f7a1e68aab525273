using System.Numerics;

namespace HVT;

/// <summary>Culls the items of a scroll view: lays them out once, then deactivates all items outside of the screen.</summary>
public class ScrollOptimizer : Component
{
    /// <summary>
    /// Determines which items stay active: if true, those on the screen; if false (for lists in the game world), those within
    /// 10 units of the center.
    /// </summary>
    public bool isOverlayCanvas = true;
    public ScrollView scroll = null!;
    public LayoutGroup? layoutGroup;
    public SizeFitter? sizeFitter;

    protected List<SceneObject> _items = [];
    private Vector2 min, max;
    private bool _initialized;

    public void SetItems(List<SceneObject> items)
    {
        EnsureInitialize();
        _items = items;
        RefreshSize();
        UpdateItems();
    }

    protected override void OnCreate()
    {
        scroll.Changed += OnScrollChanged;
        EnsureInitialize();
    }

    protected virtual void EnsureInitialize()
    {
        if (_initialized)
            return;
        _initialized = true;
        SetLayoutEnabled(false);
        var extent = isOverlayCanvas ? Screen.Size / 2 : new Vector2(10 * Camera.PixelsPerUnit);
        (min, max) = (Canvas.CenteredToScreen(-extent), Canvas.CenteredToScreen(extent));
    }

    protected virtual void UpdateItems()
    {
        foreach (var item in _items)
        {
            var position = item.Position;
            item.SetActive(min.X <= position.X && position.X <= max.X && min.Y <= position.Y && position.Y <= max.Y);
        }
    }

    protected virtual void OnScrollChanged(Vector2 position) => UpdateItems();

    /// <summary>Lays out the list while all items are active, so that hiding items later doesn't move the others.</summary>
    private void RefreshSize()
    {
        foreach (var item in _items)
            item.SetActive(true);
        SetLayoutEnabled(true);
        if (layoutGroup is not null)
            Layout.RebuildNow(layoutGroup.Object);
        SetLayoutEnabled(false);
    }

    private void SetLayoutEnabled(bool isEnabled)
    {
        if (sizeFitter is not null)
            sizeFitter.Enabled = isEnabled;
        if (layoutGroup is not null)
            layoutGroup.Enabled = isEnabled;
    }
}

/// <summary>Scales items up toward the center of the view.</summary>
public sealed class ScrollScaler : ScrollOptimizer
{
    public float scaleMin = 1;
    public float scaleMax = 1.5f;

    /// <summary>Distance from the center at which items have their minimum size.</summary>
    public float scaleDistance = 200;

    protected override void UpdateItems()
    {
        base.UpdateItems();
        var view = scroll.Viewport;
        foreach (var item in _items)
        {
            var distance = MathF.Min(scaleDistance, MathF.Abs(view.Object.ToLocal(item.Position).X - view.Local.Center.X));
            item.LocalScale = new Vector2(scaleMin + (scaleMax - scaleMin) * (scaleDistance - distance) / scaleDistance);
        }
    }
}
