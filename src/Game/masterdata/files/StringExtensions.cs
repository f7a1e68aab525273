using System.Diagnostics.CodeAnalysis;

namespace Qel.Extensions;

/// <summary>Comparisons by character, without the rules of any language. Nobody uses it yet.</summary>
public static class StringExtensions
{
    public static bool IsNullOrEmpty([NotNullWhen(false)] this string? s) => string.IsNullOrEmpty(s);

    public static bool IsNullOrWhiteSpace([NotNullWhen(false)] this string? s) => string.IsNullOrWhiteSpace(s);

    /// <summary>An empty text starts with nothing, not even with nothing.</summary>
    public static bool FastStartsWith([NotNullWhen(true)] this string? s, string value) => s is { Length: > 0 } && s.StartsWith(value, StringComparison.Ordinal);

    /// <inheritdoc cref="FastStartsWith"/>
    public static bool FastEndsWith([NotNullWhen(true)] this string? s, string value) => s is { Length: > 0 } && s.EndsWith(value, StringComparison.Ordinal);
}
