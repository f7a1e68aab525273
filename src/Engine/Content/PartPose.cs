namespace Emberwatch.Engine;

/// <summary>What clips do to one part. Turns and shifts add up, scales and alpha multiply.</summary>
internal struct PartPose
{
    public static readonly PartPose Rest = new() { ScaleX = 1, ScaleY = 1, Alpha = 1 };

    public float Rotation, X, Y, ScaleX, ScaleY, Alpha, Front;

    /// <summary>A clip says how much of the part shows; a hidden part stays hidden without that.</summary>
    public bool HasAlpha;

    public void Add(ClipProperty property, float value)
    {
        switch (property)
        {
            case ClipProperty.Rotation:
                Rotation += value;
                break;
            case ClipProperty.X:
                X += value;
                break;
            case ClipProperty.Y:
                Y += value;
                break;
            case ClipProperty.ScaleX:
                ScaleX *= value;
                break;
            case ClipProperty.ScaleY:
                ScaleY *= value;
                break;
            case ClipProperty.Scale:
                ScaleX *= value;
                ScaleY *= value;
                break;
            case ClipProperty.Stretch:
                ScaleX /= value;
                ScaleY *= value;
                break;
            case ClipProperty.Front:
                Front += value;
                break;
            case ClipProperty.Alpha:
                Alpha *= value;
                HasAlpha = true;
                break;
        }
    }

    public void Add(in PartPose other)
    {
        Rotation += other.Rotation;
        X += other.X;
        Y += other.Y;
        ScaleX *= other.ScaleX;
        ScaleY *= other.ScaleY;
        Alpha *= other.Alpha;
        Front += other.Front;
        HasAlpha |= other.HasAlpha;
    }

    /// <summary>Comes this far from an older pose. What shows and what lies in front changes at once.</summary>
    public void MixFrom(in PartPose from, float share)
    {
        Rotation = from.Rotation + (Rotation - from.Rotation) * share;
        X = from.X + (X - from.X) * share;
        Y = from.Y + (Y - from.Y) * share;
        ScaleX = from.ScaleX + (ScaleX - from.ScaleX) * share;
        ScaleY = from.ScaleY + (ScaleY - from.ScaleY) * share;
    }
}
