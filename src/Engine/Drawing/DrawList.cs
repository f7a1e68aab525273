using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>A corner of a quad, in the vertex format of the shader.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct Vertex
{
    public Vector2 Position;
    public Vector2 TextureCoordinates;

    /// <summary>RGBA with premultiplied alpha.</summary>
    public uint Color;

    /// <summary>Four packed bytes: flash, desaturation, glow, and the index of the texture page in the batch.</summary>
    public uint Effects;
}

/// <summary>Consecutive quads that are drawn with a single draw call.</summary>
public struct Batch
{
    /// <summary>Max. number of texture pages in a batch.</summary>
    public const int MaxPages = 8;

    /// <summary>Page index that means "no texture": the quad is filled with a plain color.</summary>
    public const uint NoPage = 255;

    [InlineArray(MaxPages)]
    public struct PageIds
    {
        private int _element0;
    }

    public int First;
    public int Count;
    public int PageCount;

    /// <summary>
    /// Texture pages of the batch: indices of <see cref="Assets.Pages"/>, or glyph pages from
    /// <see cref="GlyphAtlas.FirstPageId"/>. With a material: the page of the sprite, then the page of the material's mask.
    /// </summary>
    public PageIds Pages;

    /// <summary>Scissor rectangle in screen pixels.</summary>
    public Rect ClipRect;

    public Material? Material;

    /// <summary>The sprite that the material applies to.</summary>
    public Sprite? Sprite;
}

/// <summary>
/// The quads of a frame from back to front, grouped into batches by texture page. Drawing methods apply the given transform
/// first, then <see cref="ViewMatrix"/>. The memory is reused in every frame.
/// </summary>
public sealed partial class DrawList
{
    private const float LargeBatchArea = Screen.Width * Screen.Height / 2;

    private readonly List<Rect> _clipStack = [];
    private Vertex[] _vertices = new Vertex[4096];
    private Batch[] _batches = new Batch[64];
    private int _quadCount, _batchCount;
    private bool _needsNewBatch = true;
    private Material? _material;
    private Rect _clipRect = Screen.Bounds;
    private Vector2 _clipMin = Vector2.Zero, _clipMax = Screen.Size;
    private int _lastPage = int.MinValue;
    private uint _lastPageSlot;

    /// <summary>Number of pixels covered by the current batch.</summary>
    private float _batchArea;

    public ReadOnlySpan<Vertex> Vertices => _vertices.AsSpan(0, _quadCount * 4);

    public ReadOnlySpan<Batch> Batches => _batches.AsSpan(0, _batchCount);

    public int QuadCount => _quadCount;

    /// <summary>Transform to screen space. Applied to everything drawn, after the transform that the caller passes.</summary>
    public Matrix3x2 ViewMatrix { get; set; } = Matrix3x2.Identity;

    /// <summary>Multiplies the colors of everything drawn from now on.</summary>
    public Color Tint { get; set; } = Color.White;

    /// <summary>Max. number of texture pages in a batch. Software rendering is faster with fewer pages per batch.</summary>
    public int MaxPagesPerBatch { get; init; } = Batch.MaxPages;

    /// <summary>Shader effect for everything drawn from now on, or null.</summary>
    public Material? Material
    {
        get => _material;
        set
        {
            _needsNewBatch |= _material != value;
            _material = value;
        }
    }

    /// <summary>The current clipping rectangle in screen pixels.</summary>
    public Rect ClipRect => _clipRect;

    public void Clear()
    {
        Array.Clear(_batches, 0, _batchCount); // releases the references to materials
        _quadCount = _batchCount = 0;
        _clipStack.Clear();
        SetClip(Screen.Bounds);
        _material = null;
        ViewMatrix = Matrix3x2.Identity;
        Tint = Color.White;
        GlyphAtlas.BeginFrame();
    }

    /// <summary>Clips everything drawn until <see cref="PopClip"/> to a rectangle. Nested clips intersect.</summary>
    public void PushClip(Rect rect, in Matrix3x2 transform)
    {
        _clipStack.Add(_clipRect);
        SetClip(_clipRect.Intersect(rect.Transform(transform * ViewMatrix)));
    }

    public void PopClip()
    {
        SetClip(_clipStack[^1]);
        _clipStack.RemoveAt(_clipStack.Count - 1);
    }

    /// <summary>
    /// Whether a circle can overlap the clipping rectangle. Use it to skip complex drawings that aren't visible.
    /// </summary>
    public bool IsVisible(Vector2 center, float radius)
    {
        var view = ViewMatrix;
        var position = Vector2.Transform(center, view);
        var extent = new Vector2(radius * MathF.Sqrt(MathF.Max(view.M11 * view.M11 + view.M12 * view.M12, view.M21 * view.M21 + view.M22 * view.M22)));
        return Vector2.Clamp(position, _clipMin - extent, _clipMax + extent) == position;
    }

    /// <summary>
    /// Runs a drawing method. If it throws, resets the transform, tint, material and clip to their values before the call.
    /// </summary>
    internal void DrawSafely<T>(T painter, Action<T, DrawList> draw) where T : notnull
    {
        var (view, tint, material, clips) = (ViewMatrix, Tint, _material, _clipStack.Count);
        if (ExceptionGuard.Run(painter, this, draw))
            return;
        (ViewMatrix, Tint, Material) = (view, tint, material);
        while (_clipStack.Count > clips)
            PopClip();
    }

    private void SetClip(Rect clip)
    {
        _needsNewBatch = true;
        _clipRect = clip;
        (_clipMin, _clipMax) = (clip.Min, clip.Max);
    }

    /// <summary>Adds a quad. The corners are in counter-clockwise order, starting at the lower left.</summary>
    private void Add(int page, Sprite? sprite, Vector2 a, Vector2 b, Vector2 c, Vector2 d, float left, float bottom, float right, float top, uint color, uint effects)
    {
        var min = Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d));
        var max = Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d));
        if (color == 0 || min.X >= _clipMax.X || min.Y >= _clipMax.Y || max.X <= _clipMin.X || max.Y <= _clipMin.Y)
            return;
        effects |= GetPageSlot(page, sprite) << 24;
        _batchArea += (max.X - min.X) * (max.Y - min.Y);
        var corners = AllocateQuad();
        corners[0] = new Vertex { Position = a, TextureCoordinates = new Vector2(left, bottom), Color = color, Effects = effects };
        corners[1] = new Vertex { Position = b, TextureCoordinates = new Vector2(right, bottom), Color = color, Effects = effects };
        corners[2] = new Vertex { Position = c, TextureCoordinates = new Vector2(right, top), Color = color, Effects = effects };
        corners[3] = new Vertex { Position = d, TextureCoordinates = new Vector2(left, top), Color = color, Effects = effects };
    }

    private Span<Vertex> AllocateQuad()
    {
        var firstVertex = _quadCount * 4;
        if (firstVertex == _vertices.Length)
            Array.Resize(ref _vertices, firstVertex * 2);
        _quadCount++;
        _batches[_batchCount - 1].Count++;
        return _vertices.AsSpan(firstVertex, 4);
    }

    /// <summary>
    /// Returns the index of a texture page in the current batch. Starts a new batch if the current one is full, or if the
    /// material or the clipping rectangle has changed.
    /// </summary>
    private uint GetPageSlot(int page, Sprite? sprite)
    {
        if (!_needsNewBatch && (_material is null || _batches[_batchCount - 1].Sprite == sprite))
        {
            if (page == _lastPage)
                return _lastPageSlot;
            if (page < 0)
                return Batch.NoPage;
            ref var current = ref _batches[_batchCount - 1];
            for (var i = 0; i < current.PageCount; i++)
                if (current.Pages[i] == page)
                    return CacheSlot(page, i);
            // The shader for several pages is slower, so don't add a second page to a batch that covers much of the screen.
            if (current.PageCount < MaxPagesPerBatch && (current.PageCount > 1 || _batchArea < LargeBatchArea))
            {
                current.Pages[current.PageCount] = page;
                return CacheSlot(page, current.PageCount++);
            }
        }
        if (_batchCount == _batches.Length)
            Array.Resize(ref _batches, _batchCount * 2);
        ref var batch = ref _batches[_batchCount++];
        batch = new Batch { First = _quadCount, ClipRect = _clipRect, Material = _material, Sprite = _material is null ? null : sprite };
        (_needsNewBatch, _batchArea) = (false, 0);
        _lastPage = int.MinValue;
        if (page < 0)
            return Batch.NoPage;
        batch.Pages[0] = page;
        batch.PageCount = 1;
        if (sprite is not null && _material?.Mask is { } mask)
            batch.Pages[batch.PageCount++] = mask.PageIndex;
        return CacheSlot(page, 0);
    }

    private uint CacheSlot(int page, int slot)
    {
        _lastPage = page;
        return _lastPageSlot = (uint)slot;
    }

    private uint PackColor(Color color) => Tint == Color.White ? color.PackedValue : (color * Tint).PackedValue;
}
