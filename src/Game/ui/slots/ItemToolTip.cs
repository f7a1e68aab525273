using System.Numerics;

namespace HVT;

/// <summary>A tooltip with the name and description of an item.</summary>
public sealed class ItemToolTip : Component
{
    private const float ScreenMargin = 12; // min. distance to the edge of the screen, in pixels
    private const float ArrowOffset = 44; // distance from the side of the tooltip to its arrow, in pixels

    public Text text_name = null!;
    public Text text_desc = null!;
    public Image background = null!;

    /// <summary>
    /// Moves the tooltip so that its arrow points at a position. The tooltip extends to the right of its arrow, or to the left
    /// if the screen isn't wide enough.
    /// </summary>
    public void PointAt(Vector2 position)
    {
        var rect = Object.Get<UiRect>()!;
        var isFlipped = position.X - ArrowOffset + rect.Width > Screen.Size.X - ScreenMargin;
        background.Object.LocalScale = new Vector2(isFlipped ? -1 : 1, 1);
        rect.Pivot = rect.Pivot with { X = (isFlipped ? rect.Width - ArrowOffset : ArrowOffset) / rect.Width };
        Object.Position = position;
    }

    /// <summary>Closes the tooltip when a window opens or closes, so that the tooltip never covers a window.</summary>
    protected override void OnEnable() => UiManager.onUiChanged += OnUiChanged;

    protected override void OnDisable() => UiManager.onUiChanged -= OnUiChanged;

    private void OnUiChanged() => ResourceManager.Destroy(Object);
}
