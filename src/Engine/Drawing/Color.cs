using System.Globalization;
using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>RGBA color with components from 0 to 1. Alpha is not premultiplied.</summary>
public readonly record struct Color(float R, float G, float B, float A = 1)
{
    public static readonly Color White = new(1, 1, 1);
    public static readonly Color Black = new(0, 0, 0);
    public static readonly Color Clear = new(1, 1, 1, 0);
    public static readonly Color Red = new(1, 0, 0);
    public static readonly Color Green = new(0, 1, 0);

    /// <summary>Dark plum: the outline color of all sprites and texts.</summary>
    public static readonly Color Ink = Parse("#2a1d33");

    public Color Fade(float alpha) => this with { A = A * alpha };

    public static Color Lerp(Color from, Color to, float amount) => FromVector(Vector4.Lerp(from.Vector, to.Vector, Math.Clamp(amount, 0, 1)));

    public static Color operator *(Color one, Color other) => FromVector(one.Vector * other.Vector);

    /// <summary>Parses "#rgb", "#rgba", "#rrggbb" or "#rrggbbaa".</summary>
    public static Color Parse(ReadOnlySpan<char> text) =>
        TryParse(text, out var color) ? color : throw new FormatException($"\"{text}\" is not a color: use #rrggbb or #rrggbbaa.");

    public static bool TryParse(ReadOnlySpan<char> text, out Color color)
    {
        color = White;
        if (text.Length is not (4 or 5 or 7 or 9) || text[0] != '#' || !uint.TryParse(text[1..], NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var bits))
            return false;
        if (text.Length < 7)
        {
            if (text.Length == 4)
                bits = bits << 4 | 0xf;
            color = new Color((bits >> 12) / 15f, (bits >> 8 & 15) / 15f, (bits >> 4 & 15) / 15f, (bits & 15) / 15f);
            return true;
        }
        if (text.Length == 7)
            bits = bits << 8 | 0xff;
        color = new Color((bits >> 24) / 255f, (bits >> 16 & 255) / 255f, (bits >> 8 & 255) / 255f, (bits & 255) / 255f);
        return true;
    }

    public override string ToString() => $"#{ToByte(R):x2}{ToByte(G):x2}{ToByte(B):x2}{ToByte(A):x2}";

    /// <summary>32-bit RGBA with premultiplied alpha, as the GPU reads it.</summary>
    internal uint PackedValue
    {
        get
        {
            var rgba = Vector4.Clamp(Vector, Vector4.Zero, Vector4.One);
            rgba = new Vector4(rgba.X * rgba.W, rgba.Y * rgba.W, rgba.Z * rgba.W, rgba.W) * 255 + new Vector4(0.5f);
            return (uint)rgba.X | (uint)rgba.Y << 8 | (uint)rgba.Z << 16 | (uint)rgba.W << 24;
        }
    }

    private Vector4 Vector => new(R, G, B, A);

    private static Color FromVector(Vector4 vector) => new(vector.X, vector.Y, vector.Z, vector.W);

    private static int ToByte(float component) => (int)(Math.Clamp(component, 0, 1) * 255 + 0.5f);
}
