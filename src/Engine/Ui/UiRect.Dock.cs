using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Sides of a rectangle.</summary>
[Flags]
public enum Edge { None = 0, Left = 1, Right = 2, X = 3, Top = 4, Bottom = 8, Y = 12, All = 15 }

/// <summary>
/// Anchors in words: a rectangle hangs on edges of its parent, at a distance. Hanging on two opposite ones it stretches.
/// It keeps its distance when its size changes, and still turns and grows around its pivot.
/// </summary>
public sealed partial class UiRect
{
    private Edge _dock;
    private Edge _fill;
    private Borders _margin;
    private Vector2 _at;

    /// <summary>The edges it hangs on; none is the middle.</summary>
    public Edge Dock { get => _dock; set { _dock = value; Hang(); } }

    /// <summary>Directions in which it covers the parent. Adds to <see cref="Dock"/>.</summary>
    public Edge Fill { get => _fill; set { _fill = value; Hang(); } }

    /// <summary>Distance from the edges it hangs on; in a group, the room around it.</summary>
    public Borders Margin
    {
        get => _margin;
        set
        {
            _margin = value;
            if (_dock != 0 || _fill != 0)
                Hang();
            MarkContent();
            MarkParent();
        }
    }

    /// <summary>Way inwards from the edges it hangs on; from the middle it leads right and up.</summary>
    public Vector2 At { get => _at; set { _at = value; Hang(); } }

    private void Hang()
    {
        var edges = _dock | _fill;
        var (minX, maxX, x) = Hang(edges & Edge.X, Edge.Left, _margin.Left, _margin.Right, _at.X, ref _wanted.X, ref _sizeDelta.X);
        var (minY, maxY, y) = Hang((Edge)((int)(edges & Edge.Y) >> 2), Edge.Right, _margin.Bottom, _margin.Top, _at.Y, ref _wanted.Y, ref _sizeDelta.Y);
        NoticeMove();
        (_anchorMin, _anchorMax) = (new Vector2(minX, minY), new Vector2(maxX, maxY));
        _grip = new Vector2(minX == maxX ? minX : _pivot.X, minY == maxY ? minY : _pivot.Y);
        // Seen from the grip; the rest of the way to the pivot depends on the size.
        _anchored = new Vector2(x, y) + (_pivot - _grip.Value) * _size;
        Place();
        MarkContent();
    }

    /// <summary>One direction; <paramref name="low"/> says which of the two bits is the edge at 0.</summary>
    private (float Min, float Max, float Offset) Hang(Edge edges, Edge low, float before, float after, float at, ref float wanted, ref float delta)
    {
        if (edges == Edge.None)
            return (0.5f, 0.5f, (before - after) / 2 + at);
        if (edges != Edge.X)
            return edges == low ? (0, 0, before + at) : (1, 1, -after - at);
        wanted = delta = -before - after;
        return (0, 1, before - (low == Edge.Left ? _pivot.X : _pivot.Y) * delta);
    }
}
