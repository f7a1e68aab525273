using System.Numerics;

namespace HVT;

/// <summary>Lays a list out once and from then on draws only the items that are on the screen.</summary>
public class ScrollOptimizer : Component
{
    /// <summary>Off for lists that the camera sees; they may reach further over the edge.</summary>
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
        Arrange(false);
        var reach = isOverlayCanvas ? Screen.Size / 2 : new Vector2(10 * Camera.PixelsPerUnit);
        (min, max) = (Canvas.FromMiddle(-reach), Canvas.FromMiddle(reach));
    }

    protected virtual void UpdateItems()
    {
        foreach (var item in _items)
        {
            var at = item.Position;
            item.SetActive(min.X <= at.X && at.X <= max.X && min.Y <= at.Y && at.Y <= max.Y);
        }
    }

    protected virtual void OnScrollChanged(Vector2 position) => UpdateItems();

    /// <summary>With everyone present, so that hiding some later moves nobody.</summary>
    private void RefreshSize()
    {
        foreach (var item in _items)
            item.SetActive(true);
        Arrange(true);
        if (layoutGroup is not null)
            Layout.RebuildNow(layoutGroup.Object);
        Arrange(false);
    }

    private void Arrange(bool on)
    {
        if (sizeFitter is not null)
            sizeFitter.Enabled = on;
        if (layoutGroup is not null)
            layoutGroup.Enabled = on;
    }
}

/// <summary>Items grow towards the middle of the view.</summary>
public sealed class ScrollScaler : ScrollOptimizer
{
    public float scaleMin = 1;
    public float scaleMax = 1.5f;

    /// <summary>From here on outwards items have their smallest size.</summary>
    public float scaleDistance = 200;

    protected override void UpdateItems()
    {
        base.UpdateItems();
        var view = scroll.Viewport;
        foreach (var item in _items)
        {
            var distance = MathF.Min(scaleDistance, MathF.Abs(view.Object.FromWorld(item.Position).X - view.Local.Center.X));
            item.LocalScale = new Vector2(scaleMin + (scaleMax - scaleMin) * (scaleDistance - distance) / scaleDistance);
        }
    }
}
