using System.Numerics;

namespace HVT;

/// <summary>A font for numbers, made of sprites. Outlines of adjacent characters overlap, so draw them from left to right.</summary>
public sealed class SpriteFont
{
    /// <summary>A character with its sprite and advance width. Unknown characters have neither.</summary>
    public readonly record struct Char(char text, Sprite? sprite, float width);

    /// <summary>Contains digits, K, M, and symbols like plus, comma and percent.</summary>
    public static readonly SpriteFont Digits = new();

    private readonly Dictionary<char, Char> characters = [];

    public Char GetCharacter(char text) => characters.TryGetValue(text, out var known) ? known : characters[text] = CreateCharacter(text);

    public float MeasureWidth(ReadOnlySpan<char> text)
    {
        var width = 0f;
        foreach (var letter in text)
            width += GetCharacter(letter).width;
        return width;
    }

    /// <summary>Draws the text centered on the origin.</summary>
    public void Draw(DrawList list, ReadOnlySpan<char> text, in Matrix3x2 transform, Color color, ColorEffects effects = default)
    {
        var x = -MeasureWidth(text) / 2;
        foreach (var letter in text)
        {
            var character = GetCharacter(letter);
            if (character.sprite is { } sprite)
                list.AddSprite(sprite, Matrix3x2.CreateTranslation(x + sprite.Pivot.X, sprite.Pivot.Y - sprite.Size.Y / 2) * transform, color, effects);
            x += character.width;
        }
    }

    private static Char CreateCharacter(char text)
    {
        var name = char.ToLowerInvariant(text) switch
        {
            '.' => "dot",
            ',' => "comma",
            ':' => "colon",
            '/' => "slash",
            '+' => "plus",
            '-' => "minus",
            '%' => "percent",
            var other => other.ToString(),
        };
        if (text == ' ')
            return new Char(text, null, 24);
        return Assets.HasSprite("Digits." + name) && Assets.FindSprite("Digits." + name) is { } sprite
            ? new Char(text, sprite, sprite.AdvanceWidth > 0 ? sprite.AdvanceWidth : sprite.Size.X)
            : new Char(text, null, 0);
    }
}
