namespace Bramwick.Core;

/// <summary>Units of the master tables, and random choice from lists.</summary>
public static partial class ExtensionMethods
{
    /// <summary>Ten-thousandths to a fraction. Two multiplications on purpose: saved and compared values carry their rounding.</summary>
    public static float ToRate(this int value) => (float)value * 0.01f * 0.01f;

    public static float ToRate(this long value) => (float)value * 0.01f * 0.01f;

    /// <summary>A fraction to ten-thousandths, halves to the even neighbour.</summary>
    public static int ToIntRate(this float value) => (int)Math.Round((double)(value * 10000f));

    /// <summary>Milliseconds to seconds.</summary>
    public static float ToTime(this int value) => value * 0.001f;
}
