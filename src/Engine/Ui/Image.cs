using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>How a sprite fits into a rectangle with a different aspect ratio.</summary>
public enum Fit
{
    /// <summary>Scales the sprite to fit inside the rectangle, preserving its aspect ratio.</summary>
    Contain,

    /// <summary>Scales the sprite to cover the rectangle, preserving its aspect ratio. The parts outside are clipped.</summary>
    Cover,

    Stretch,
}

/// <summary>Displays a sprite, or a rectangle in a single color if only the color was ever set.</summary>
public sealed class Image : Graphic, IMeasurable
{
    private Sprite? _sprite;
    private float _cornerScale = 1;
    private bool _wasColorSet;
    private bool _wasSpriteSet;

    public Sprite? Sprite
    {
        get => _sprite;
        set
        {
            _wasSpriteSet = true;
            if (_sprite == value)
                return;
            _sprite = value;
            MarkLayoutDirty();
        }
    }

    public override Color Color
    {
        get => base.Color;
        set
        {
            base.Color = value;
            _wasColorSet = true;
        }
    }

    /// <summary>
    /// For images without a sprite: fills the rectangle with a gradient from <see cref="Color"/> at the top to this color.
    /// </summary>
    public Color? BottomColor { get; set; }

    public Fit Fit { get; set; }

    /// <summary>Scale of the corners of a nine-slice sprite.</summary>
    public float CornerScale { get => _cornerScale; set { _cornerScale = value; MarkLayoutDirty(); } }

    /// <summary>Whether the center of a nine-slice sprite is drawn, or only its frame.</summary>
    public bool Center { get; set; } = true;

    /// <summary>Tiles the sprite at this scale. 0: no tiling.</summary>
    public float TileScale { get; set; }

    /// <summary>Visible fraction, for progress bars and cooldowns. Nine-slice sprites keep their round ends.</summary>
    public float FillAmount { get; set; } = 1;

    public FillFrom FillFrom { get; set; }

    Vector2 IMeasurable.Measure(float width)
    {
        if (_sprite is not { } sprite)
            return Vector2.Zero;
        var size = sprite.Size * (sprite.SliceBorders.IsEmpty ? 1 : _cornerScale);
        return size.X > width && sprite.SliceBorders.IsEmpty ? size * (width / size.X) : size;
    }

    protected internal override void Draw(DrawList list, in Matrix3x2 transform)
    {
        var rect = Rect.Local;
        if (_sprite is not { } sprite)
        {
            if (!_wasSpriteSet && _wasColorSet)
                DrawColorFill(list, rect, transform);
        }
        else if (TileScale > 0)
            list.AddTiledSprite(sprite, rect, transform, Color, ColorEffects, TileScale);
        else if (!sprite.SliceBorders.IsEmpty)
            DrawSliced(list, sprite, rect, transform);
        else if (Fit == Fit.Cover)
        {
            list.PushClip(rect, transform);
            list.AddStretchedSprite(sprite, GetCenteredRect(rect, sprite.Size, MathF.Max(rect.Width / sprite.Size.X, rect.Height / sprite.Size.Y)), transform, Color, ColorEffects);
            list.PopClip();
        }
        else
        {
            if (Fit == Fit.Contain)
                rect = GetCenteredRect(rect, sprite.Size, MathF.Min(rect.Width / sprite.Size.X, rect.Height / sprite.Size.Y));
            list.AddFilledSprite(sprite, rect, transform, Color, FillAmount, FillFrom, ColorEffects);
        }
    }

    private void DrawColorFill(DrawList list, Rect rect, in Matrix3x2 transform)
    {
        var fraction = Math.Clamp(FillAmount, 0, 1);
        if (fraction < 1)
            rect = GetFilledPart(rect, fraction);
        if (BottomColor is { } bottomColor)
            list.AddRect(rect, transform, bottomColor, bottomColor, Color, Color, ColorEffects);
        else
            list.AddRect(rect, transform, Color, ColorEffects);
    }

    private void DrawSliced(DrawList list, Sprite sprite, Rect rect, in Matrix3x2 transform)
    {
        if (FillAmount >= 1)
        {
            list.AddSlicedSprite(sprite, rect, transform, Color, ColorEffects, _cornerScale, Center);
            return;
        }
        if (FillAmount <= 0)
            return;
        var part = GetFilledPart(rect, FillAmount);
        // If the bar is shorter than its two round ends, clip the ends instead of squeezing them.
        var ends = new Vector2(sprite.SliceBorders.Left + sprite.SliceBorders.Right, sprite.SliceBorders.Top + sprite.SliceBorders.Bottom) * _cornerScale;
        var whole = FillFrom switch
        {
            FillFrom.Left => part with { Width = MathF.Max(part.Width, ends.X) },
            FillFrom.Right => new Rect(MathF.Min(part.X, part.X + part.Width - ends.X), part.Y, MathF.Max(part.Width, ends.X), part.Height),
            FillFrom.Top => new Rect(part.X, MathF.Min(part.Y, part.Y + part.Height - ends.Y), part.Width, MathF.Max(part.Height, ends.Y)),
            _ => part with { Height = MathF.Max(part.Height, ends.Y) },
        };
        if (whole == part)
        {
            list.AddSlicedSprite(sprite, part, transform, Color, ColorEffects, _cornerScale, Center);
            return;
        }
        list.PushClip(part, transform);
        list.AddSlicedSprite(sprite, whole, transform, Color, ColorEffects, _cornerScale, Center);
        list.PopClip();
    }

    private Rect GetFilledPart(Rect rect, float fraction) => FillFrom switch
    {
        FillFrom.Left => rect with { Width = rect.Width * fraction },
        FillFrom.Right => rect with { X = rect.X + rect.Width * (1 - fraction), Width = rect.Width * fraction },
        FillFrom.Top => rect with { Y = rect.Y + rect.Height * (1 - fraction), Height = rect.Height * fraction },
        _ => rect with { Height = rect.Height * fraction },
    };

    private static Rect GetCenteredRect(Rect container, Vector2 size, float scale) => new(container.Center - size * scale / 2, container.Center + size * scale / 2);
}
