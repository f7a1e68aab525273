using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Start and end of an animated value: "0.8 > 1". If only the end is given ("1"), starts at the current value.</summary>
public sealed record Change(Vector4? From, Vector4 To)
{
    public static Change Parse(string text)
    {
        var ends = text.Split('>', StringSplitOptions.TrimEntries);
        return ends.Length switch
        {
            1 => new Change(null, Value(ends[0])),
            2 => new Change(Value(ends[0]), Value(ends[1])),
            _ => throw new FormatException("expected \"from > to\", or only the end value"),
        };
    }

    private static Vector4 Value(string text)
    {
        if (text.StartsWith('#'))
            return SequenceTrack.ToVector4(Color.Parse(text));
        return TemplateValues.ParseNumbers(text) switch
        {
            [var all] => new Vector4(all),
            [var x, var y] => new Vector4(x, y, 0, 0),
            _ => throw new FormatException("expected one number, two numbers or a color"),
        };
    }
}

/// <summary>One step of a <see cref="Sequence"/>. Can animate several properties of its target at once.</summary>
public sealed class SequenceStep
{
    /// <summary>The animated object. Null: the object that has the sequence or animator component.</summary>
    public SceneObject? Target;

    /// <summary>Seconds from the start of the sequence.</summary>
    public float StartTime;
    public float Duration = 0.2f;
    public Ease Ease = Tween.DefaultEase;

    /// <summary>
    /// How many times the value moves to the end value and back to the start value. 0: moves to the end value and stays there.
    /// </summary>
    public int PingPongCount;

    public Change? Scale;
    public Change? Rotation;

    /// <summary>Offset from the target's regular position. To return the target to that position, end at 0.</summary>
    public Change? Move;

    /// <summary>Opacity of the target's <see cref="UiGroup"/>; without one, of the image or text on the target.</summary>
    public Change? Alpha;
    public Change? Color;

    /// <summary>How much white is mixed into the target's color, 0 to 1.</summary>
    public Change? Flash;

    /// <summary>Activates (true) or deactivates (false) the target when the step starts. Null: does neither.</summary>
    public bool? Active;

    internal float GetProgress(float time)
    {
        var progress = Duration <= 0 ? 1 : Math.Clamp((time - StartTime) / Duration, 0, 1);
        return Ease.Evaluate(PingPongCount > 0 ? 1 - MathF.Abs(1 - progress * PingPongCount * 2 % 2) : progress);
    }
}

/// <summary>Animates one property of one object.</summary>
internal sealed class SequenceTrack(SceneObject target, SequenceStep step, SequenceTrack.Kind kind, Change change)
{
    public enum Kind { Scale, Rotation, Move, Alpha, Color, Flash }

    private Vector4 _startValue;
    private bool _hasStarted;

    /// <summary>
    /// Sets the property to its start value before the step begins. Not if an earlier step animates the same property: that step
    /// sets the value until then.
    /// </summary>
    public void ApplyStartValue(List<SequenceTrack> tracks)
    {
        _hasStarted = false;
        if (change.From is { } from && !tracks.Exists(it => it.Precedes(this)))
            Set(from);
    }

    private bool Precedes(SequenceTrack other) => other.Animates(target, kind) && step.StartTime < other.StartTime;

    private float StartTime => step.StartTime;

    private bool Animates(SceneObject otherTarget, Kind otherKind) => target == otherTarget && kind == otherKind;

    public void Show(float time)
    {
        if (!target.IsAlive() || !_hasStarted && time < step.StartTime)
            return;
        if (!_hasStarted)
            (_startValue, _hasStarted) = (change.From ?? Get(), true);
        Set(_startValue + (change.To - _startValue) * step.GetProgress(time));
    }

    internal static Vector4 ToVector4(Color color) => new(color.R, color.G, color.B, color.A);

    private Vector4 Get() => kind switch
    {
        Kind.Scale => new Vector4(target.LocalScale, 0, 0),
        Kind.Rotation => new Vector4(target.LocalRotation),
        Kind.Move => new Vector4(target.AnimationOffset, 0, 0),
        Kind.Alpha => new Vector4(target.Get<UiGroup>()?.Alpha ?? target.Get<Graphic>()?.Alpha ?? target.Get<Visual>()?.Alpha ?? 1),
        Kind.Color => ToVector4(target.Get<Graphic>()?.Color ?? target.Get<Visual>()?.Color ?? Color.White),
        _ => new Vector4(target.Get<Graphic>()?.Flash ?? target.Get<Visual>()?.ColorEffects.Flash ?? 0),
    };

    private void Set(Vector4 value)
    {
        var point = new Vector2(value.X, value.Y);
        switch (kind)
        {
            case Kind.Scale:
                target.LocalScale = point;
                break;
            case Kind.Rotation:
                target.LocalRotation = value.X;
                break;
            case Kind.Move:
                target.LocalPosition += point - target.AnimationOffset;
                target.AnimationOffset = point;
                break;
            case Kind.Alpha when target.Get<UiGroup>() is { } group:
                group.Alpha = value.X;
                break;
            default:
                if (target.Get<Graphic>() is { } graphic)
                    Set(graphic, value);
                else if (target.Get<Visual>() is { } visual)
                    Set(visual, value);
                break;
        }
    }

    private void Set(Graphic graphic, Vector4 value)
    {
        if (kind == Kind.Alpha)
            graphic.Alpha = value.X;
        else if (kind == Kind.Flash)
            graphic.Flash = value.X;
        else
            graphic.Color = new Color(value.X, value.Y, value.Z, value.W);
    }

    private void Set(Visual visual, Vector4 value)
    {
        if (kind == Kind.Alpha)
            visual.Alpha = value.X;
        else if (kind == Kind.Flash)
            visual.ColorEffects = visual.ColorEffects with { Flash = value.X };
        else
            visual.Color = new Color(value.X, value.Y, value.Z, value.W);
    }
}
