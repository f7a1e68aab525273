using System.Numerics;

namespace Emberwatch.Engine;

[Flags]
public enum Edge { None = 0, Left = 1, Right = 2, X = 3, Top = 4, Bottom = 8, Y = 12, All = 15 }

/// <summary>
/// Docking, a simpler alternative to anchors: attaches a rectangle to edges of its parent. A rectangle that is attached to two
/// opposite edges stretches. Its distance from these edges stays the same when the parent is resized.
/// </summary>
public sealed partial class UiRect
{
    private Edge _dockedEdges;
    private Edge _filledEdges;
    private Borders _margin;
    private Vector2 _dockOffset;

    /// <summary>Edges of the parent to which the rectangle is attached. None: the center.</summary>
    public Edge Dock { get => _dockedEdges; set { _dockedEdges = value; ApplyDocking(); } }

    /// <summary>
    /// Opposite edges of the parent between which the rectangle stretches: X for the full width, Y for the full height.
    /// </summary>
    public Edge Fill { get => _filledEdges; set { _filledEdges = value; ApplyDocking(); } }

    /// <summary>Distance from the edges of the parent. In a layout group, the space around the rectangle.</summary>
    public Borders Margin
    {
        get => _margin;
        set
        {
            _margin = value;
            if (_dockedEdges != 0 || _filledEdges != 0)
                ApplyDocking();
            MarkLayoutDirty();
            MarkParentLayoutDirty();
        }
    }

    /// <summary>
    /// Offset from the docked edges toward the center of the parent. If docked to the center, positive is right and up.
    /// </summary>
    [TemplateName("at")]
    public Vector2 DockOffset { get => _dockOffset; set { _dockOffset = value; ApplyDocking(); } }

    private void ApplyDocking()
    {
        SyncPosition();
        var edges = _dockedEdges | _filledEdges;
        var x = GetDockedAnchors(edges.HasFlag(Edge.Left), edges.HasFlag(Edge.Right), _margin.Left, _margin.Right, _dockOffset.X, _pivot.X);
        var y = GetDockedAnchors(edges.HasFlag(Edge.Bottom), edges.HasFlag(Edge.Top), _margin.Bottom, _margin.Top, _dockOffset.Y, _pivot.Y);
        if (x.Stretched)
            _fixedSize.X = _sizeDelta.X = -_margin.Left - _margin.Right;
        if (y.Stretched)
            _fixedSize.Y = _sizeDelta.Y = -_margin.Top - _margin.Bottom;
        (_anchorMin, _anchorMax) = (new Vector2(x.Min, y.Min), new Vector2(x.Max, y.Max));
        _fixedPoint = new Vector2(x.AnchoredPoint, y.AnchoredPoint);
        _anchoredPosition = new Vector2(x.Position, y.Position) + (_pivot - _fixedPoint.Value) * _size;
        UpdateRect();
        MarkLayoutDirty();
    }

    /// <summary>Converts the docking on one axis to anchors and a position relative to them.</summary>
    private static (float Min, float Max, bool Stretched, float AnchoredPoint, float Position) GetDockedAnchors(bool isAttachedToStart, bool isAttachedToEnd, float startMargin, float endMargin, float offset, float pivot) => (isAttachedToStart, isAttachedToEnd) switch
    {
        (true, true) => (0, 1, true, pivot, startMargin - pivot * (startMargin + endMargin) + offset),
        (true, false) => (0, 0, false, 0, startMargin + offset),
        (false, true) => (1, 1, false, 1, -endMargin - offset),
        _ => (0.5f, 0.5f, false, 0.5f, (startMargin - endMargin) / 2 + offset),
    };
}
