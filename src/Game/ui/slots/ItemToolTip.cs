using System.Numerics;

namespace HVT;

/// <summary>Tells what the item of a slot is.</summary>
public sealed class ItemToolTip : Component
{
    private const float Edge = 12; // pixels that it keeps to the side of the screen
    private const float Tail = 44; // pixels from a side of the ground to its tail

    public Text text_name = null!;
    public Text text_desc = null!;
    public Image ground = null!;

    /// <summary>Lies to the right of the place at which its tail points, or to the left where the screen ends.</summary>
    public void PointAt(Vector2 place)
    {
        var rect = Object.Get<UiRect>()!;
        var turned = place.X - Tail + rect.Width > Screen.Size.X - Edge;
        ground.Object.LocalScale = new Vector2(turned ? -1 : 1, 1);
        rect.Pivot = rect.Pivot with { X = (turned ? rect.Width - Tail : Tail) / rect.Width };
        Object.Position = place;
    }

    /// <summary>A window that opens by itself must not find it in its way.</summary>
    protected override void OnEnable() => UiManager.onUiChanged += OnUiChanged;

    protected override void OnDisable() => UiManager.onUiChanged -= OnUiChanged;

    private void OnUiChanged() => ResourceManager.Destroy(Object);
}
