using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>How a sprite fits into a rectangle with a different aspect ratio.</summary>
public enum Fit
{
    /// <summary>Shows the whole sprite in the center, without distortion.</summary>
    Contain,

    /// <summary>Fills the rectangle without distortion. Parts of the sprite may be cut off.</summary>
    Cover,

    Stretch,
}

/// <summary>Displays a sprite. If an image has a color but never had a sprite, it displays a plain area.</summary>
public sealed class Image : Graphic, IMeasured
{
    private Sprite? _sprite;
    private float _corner = 1;
    private bool _plain;
    private bool _hadSprite;

    public Sprite? Sprite
    {
        get => _sprite;
        set
        {
            _hadSprite = true;
            if (_sprite == value)
                return;
            _sprite = value;
            Resized();
        }
    }

    public override Color Color
    {
        get => base.Color;
        set
        {
            base.Color = value;
            _plain = true;
        }
    }

    /// <summary>Makes a plain area a vertical gradient, from <see cref="Color"/> at the top to this color at the bottom.</summary>
    public Color? ColorBelow { get; set; }

    public Fit Fit { get; set; }

    /// <summary>Scale of the corners of a nine-slice sprite.</summary>
    public float Corner { get => _corner; set { _corner = value; Resized(); } }

    /// <summary>Whether the center of a nine-slice sprite is drawn, or only its frame.</summary>
    public bool Center { get; set; } = true;

    /// <summary>Repeats the sprite at this scale. 0: not repeated.</summary>
    public float Tile { get; set; }

    /// <summary>Visible part from 0 to 1, for progress bars and cooldowns. Nine-slice sprites keep their round ends.</summary>
    public float FillAmount { get; set; } = 1;

    public FillFrom FillFrom { get; set; }

    Vector2 IMeasured.Measure(float width)
    {
        if (_sprite is not { } sprite)
            return Vector2.Zero;
        var size = sprite.Size * (sprite.Slice.IsEmpty ? 1 : _corner);
        return size.X > width && sprite.Slice.IsEmpty ? size * (width / size.X) : size;
    }

    protected internal override void Draw(DrawList list, in Matrix3x2 place)
    {
        var rect = Rect.Local;
        if (_sprite is not { } sprite)
        {
            if (!_hadSprite && _plain)
                DrawArea(list, rect, place);
        }
        else if (Tile > 0)
            list.Tiled(sprite, rect, place, Color, Look, Tile);
        else if (!sprite.Slice.IsEmpty)
            DrawSliced(list, sprite, rect, place);
        else if (Fit == Fit.Cover)
        {
            list.PushClip(rect, place);
            list.Stretched(sprite, Scaled(rect, sprite.Size, MathF.Max(rect.Width / sprite.Size.X, rect.Height / sprite.Size.Y)), place, Color, Look);
            list.PopClip();
        }
        else
        {
            if (Fit == Fit.Contain)
                rect = Scaled(rect, sprite.Size, MathF.Min(rect.Width / sprite.Size.X, rect.Height / sprite.Size.Y));
            list.Filled(sprite, rect, place, Color, FillAmount, FillFrom, Look);
        }
    }

    private void DrawArea(DrawList list, Rect rect, in Matrix3x2 place)
    {
        var share = Math.Clamp(FillAmount, 0, 1);
        if (share < 1)
            rect = Part(rect, share);
        if (ColorBelow is { } below)
            list.Area(rect, place, below, below, Color, Color, Look);
        else
            list.Area(rect, place, Color, Look);
    }

    private void DrawSliced(DrawList list, Sprite sprite, Rect rect, in Matrix3x2 place)
    {
        if (FillAmount >= 1)
        {
            list.Sliced(sprite, rect, place, Color, Look, _corner, Center);
            return;
        }
        if (FillAmount <= 0)
            return;
        var part = Part(rect, FillAmount);
        // If the bar is shorter than its two round ends, cut them off instead of squeezing them.
        var ends = new Vector2(sprite.Slice.Left + sprite.Slice.Right, sprite.Slice.Top + sprite.Slice.Bottom) * _corner;
        var whole = FillFrom switch
        {
            FillFrom.Left => part with { Width = MathF.Max(part.Width, ends.X) },
            FillFrom.Right => new Rect(MathF.Min(part.X, part.X + part.Width - ends.X), part.Y, MathF.Max(part.Width, ends.X), part.Height),
            FillFrom.Top => new Rect(part.X, MathF.Min(part.Y, part.Y + part.Height - ends.Y), part.Width, MathF.Max(part.Height, ends.Y)),
            _ => part with { Height = MathF.Max(part.Height, ends.Y) },
        };
        if (whole == part)
        {
            list.Sliced(sprite, part, place, Color, Look, _corner, Center);
            return;
        }
        list.PushClip(part, place);
        list.Sliced(sprite, whole, place, Color, Look, _corner, Center);
        list.PopClip();
    }

    private Rect Part(Rect rect, float share) => FillFrom switch
    {
        FillFrom.Left => rect with { Width = rect.Width * share },
        FillFrom.Right => rect with { X = rect.X + rect.Width * (1 - share), Width = rect.Width * share },
        FillFrom.Top => rect with { Y = rect.Y + rect.Height * (1 - share), Height = rect.Height * share },
        _ => rect with { Height = rect.Height * share },
    };

    private static Rect Scaled(Rect into, Vector2 size, float scale) => new(into.Center - size * scale / 2, into.Center + size * scale / 2);
}
