using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>One corner of a quad, as the graphics card reads it.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct Vertex
{
    public Vector2 Position;
    public Vector2 Texture;

    /// <summary>RGBA, the colours multiplied by the opacity.</summary>
    public uint Color;

    /// <summary>Flash, grey, glow, and the place of the page among those of the batch.</summary>
    public uint Effects;
}

/// <summary>A run of quads that the graphics card draws in one go.</summary>
public struct Batch
{
    /// <summary>So many pages can be open at once.</summary>
    public const int MaxPages = 8;

    /// <summary>A quad that no page colours.</summary>
    public const uint NoPage = 255;

    [InlineArray(MaxPages)]
    public struct PageIds
    {
        private int _first;
    }

    public int First;
    public int Count;
    public int PageCount;

    /// <summary>The sprite's page is the first and that of the material's mask the second, if there are such.
    /// Numbers below <see cref="GlyphAtlas.FirstId"/> are those of <see cref="Assets.Pages"/>.</summary>
    public PageIds Pages;

    /// <summary>Nothing shows outside. Pixels of the screen.</summary>
    public Rect Clip;

    public Material? Material;

    /// <summary>What a material shifts and masks.</summary>
    public Sprite? Sprite;
}

/// <summary>
/// One frame's picture: what is drawn later lies on top. Everything visible ends up here as quads, batched by
/// texture pages. Places are matrices to the space of <see cref="View"/>, at first the screen. Allocates only to grow.
/// </summary>
public sealed partial class DrawList
{
    private const float LargeArea = Screen.Width * Screen.Height / 2;

    private readonly List<Rect> _clips = [];
    private Vertex[] _vertices = new Vertex[4096];
    private Batch[] _batches = new Batch[64];
    private int _quads, _count;
    private bool _fresh = true;
    private Material? _material;
    private Rect _clip = Screen.Bounds;
    private Vector2 _clipMin = Vector2.Zero, _clipMax = Screen.Size;
    private int _lastPage = int.MinValue;
    private uint _lastSlot;

    /// <summary>Pixels that the running batch has covered.</summary>
    private float _area;

    public ReadOnlySpan<Vertex> Vertices => _vertices.AsSpan(0, _quads * 4);

    public ReadOnlySpan<Batch> Batches => _batches.AsSpan(0, _count);

    public int QuadCount => _quads;

    /// <summary>From the space that places lead to, to the screen: the camera's while the world is drawn.</summary>
    public Matrix3x2 View { get; set; } = Matrix3x2.Identity;

    /// <summary>Colours and fades all that follows, whatever its own colour.</summary>
    public Color Tint { get; set; } = Color.White;

    /// <summary>How many texture pages a batch may use. Fewer cost more batches; without a graphics card each page costs time for every pixel.</summary>
    public int PagesPerBatch { get; init; } = Batch.MaxPages;

    /// <summary>A special look for all that follows, or null.</summary>
    public Material? Material
    {
        get => _material;
        set
        {
            _fresh |= _material != value;
            _material = value;
        }
    }

    /// <summary>The part of the screen that shows at the moment.</summary>
    public Rect Clip => _clip;

    public void Clear()
    {
        Array.Clear(_batches, 0, _count); // lets go of materials
        _quads = _count = 0;
        _clips.Clear();
        SetClip(Screen.Bounds);
        _material = null;
        View = Matrix3x2.Identity;
        Tint = Color.White;
        GlyphAtlas.BeginFrame();
    }

    /// <summary>Nothing outside this rectangle shows until <see cref="PopClip"/>. Clips within clips narrow down.</summary>
    public void PushClip(Rect rect, in Matrix3x2 place)
    {
        _clips.Add(_clip);
        SetClip(_clip.Within(rect.Through(place * View)));
    }

    public void PopClip()
    {
        SetClip(_clips[^1]);
        _clips.RemoveAt(_clips.Count - 1);
    }

    /// <summary>Whether anything within this distance of a point can show: a cheap question before drawing much.</summary>
    public bool Sees(Vector2 center, float radius)
    {
        var view = View;
        var at = Vector2.Transform(center, view);
        var reach = new Vector2(radius * MathF.Sqrt(MathF.Max(view.M11 * view.M11 + view.M12 * view.M12, view.M21 * view.M21 + view.M22 * view.M22)));
        return Vector2.Clamp(at, _clipMin - reach, _clipMax + reach) == at;
    }

    /// <summary>Lets someone draw. Who fails leaves the list's tint, look, view and clip as they were.</summary>
    internal void Let<T>(T painter, Action<T, DrawList> draw) where T : notnull
    {
        var (view, tint, material, clips) = (View, Tint, _material, _clips.Count);
        if (Guard.Run(painter, this, draw))
            return;
        (View, Tint, Material) = (view, tint, material);
        while (_clips.Count > clips)
            PopClip();
    }

    private void SetClip(Rect clip)
    {
        _fresh = true;
        _clip = clip;
        (_clipMin, _clipMax) = (clip.Min, clip.Max);
    }

    /// <summary>The four corners go round; colours are packed.</summary>
    private void Add(int page, Sprite? sprite, Vector2 a, Vector2 b, Vector2 c, Vector2 d, float left, float bottom, float right, float top, uint color, uint effects)
    {
        var min = Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d));
        var max = Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d));
        if (color == 0 || min.X >= _clipMax.X || min.Y >= _clipMax.Y || max.X <= _clipMin.X || max.Y <= _clipMin.Y)
            return;
        effects |= Slot(page, sprite) << 24;
        _area += (max.X - min.X) * (max.Y - min.Y);
        var corners = Room();
        corners[0] = new Vertex { Position = a, Texture = new Vector2(left, bottom), Color = color, Effects = effects };
        corners[1] = new Vertex { Position = b, Texture = new Vector2(right, bottom), Color = color, Effects = effects };
        corners[2] = new Vertex { Position = c, Texture = new Vector2(right, top), Color = color, Effects = effects };
        corners[3] = new Vertex { Position = d, Texture = new Vector2(left, top), Color = color, Effects = effects };
    }

    private Span<Vertex> Room()
    {
        var at = _quads * 4;
        if (at == _vertices.Length)
            Array.Resize(ref _vertices, at * 2);
        _quads++;
        _batches[_count - 1].Count++;
        return _vertices.AsSpan(at, 4);
    }

    /// <summary>Where a page stands in the running batch; begins a new one when the page or the look has no room there.</summary>
    private uint Slot(int page, Sprite? sprite)
    {
        if (!_fresh && (_material is null || _batches[_count - 1].Sprite == sprite))
        {
            if (page == _lastPage)
                return _lastSlot;
            if (page < 0)
                return Batch.NoPage;
            ref var running = ref _batches[_count - 1];
            for (var i = 0; i < running.PageCount; i++)
                if (running.Pages[i] == page)
                    return Remember(page, i);
            // Choosing between pages costs something for each pixel: a ground that covers the screen goes alone.
            if (running.PageCount < PagesPerBatch && (running.PageCount > 1 || _area < LargeArea))
            {
                running.Pages[running.PageCount] = page;
                return Remember(page, running.PageCount++);
            }
        }
        if (_count == _batches.Length)
            Array.Resize(ref _batches, _count * 2);
        ref var batch = ref _batches[_count++];
        batch = new Batch { First = _quads, Clip = _clip, Material = _material, Sprite = _material is null ? null : sprite };
        (_fresh, _area) = (false, 0);
        _lastPage = int.MinValue;
        if (page < 0)
            return Batch.NoPage;
        batch.Pages[0] = page;
        batch.PageCount = 1;
        if (sprite is not null && _material?.Mask is { } mask)
            batch.Pages[batch.PageCount++] = mask.Page;
        return Remember(page, 0);
    }

    private uint Remember(int page, int slot)
    {
        _lastPage = page;
        return _lastSlot = (uint)slot;
    }

    private uint Pack(Color color) => Tint == Color.White ? color.Packed : (color * Tint).Packed;
}
