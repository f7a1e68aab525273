namespace Bramwick.Core;

/// <summary>Converts the units of the data tables, and draws random elements from lists.</summary>
public static partial class ExtensionMethods
{
    /// <summary>
    /// Converts ten-thousandths to a fraction. Multiplies by 0.01 twice, because saved values were rounded in the same way.
    /// </summary>
    public static float ToRate(this int value) => (float)value * 0.01f * 0.01f;

    public static float ToRate(this long value) => (float)value * 0.01f * 0.01f;

    /// <summary>Converts a fraction to ten-thousandths, rounding half to even.</summary>
    public static int ToIntRate(this float value) => (int)Math.Round((double)(value * 10000f));

    /// <summary>Converts milliseconds to seconds.</summary>
    public static float ToTime(this int value) => value * 0.001f;
}
