namespace Emberwatch.Engine;

/// <summary>
/// The changes that clips make to one part of a rig. To combine several clips, rotations and offsets are added, scales and alpha
/// are multiplied. <see cref="Front"/> moves the part forward in the drawing order.
/// </summary>
internal struct PartPose
{
    public static readonly PartPose Rest = new() { ScaleX = 1, ScaleY = 1, Alpha = 1 };

    public float Rotation, X, Y, ScaleX, ScaleY, Alpha, Front;

    /// <summary>Whether a clip sets the alpha. Hidden parts (<see cref="RigPart.IsHidden"/>) are only drawn in this case.</summary>
    public bool IsAlphaAnimated;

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
                IsAlphaAnimated = true;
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
        IsAlphaAnimated |= other.IsAlphaAnimated;
    }

    /// <summary>Interpolates from an older pose to this one. Alpha and drawing order change immediately.</summary>
    public void InterpolateFrom(in PartPose from, float progress)
    {
        Rotation = from.Rotation + (Rotation - from.Rotation) * progress;
        X = from.X + (X - from.X) * progress;
        Y = from.Y + (Y - from.Y) * progress;
        ScaleX = from.ScaleX + (ScaleX - from.ScaleX) * progress;
        ScaleY = from.ScaleY + (ScaleY - from.ScaleY) * progress;
    }
}
