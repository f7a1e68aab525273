using System.Diagnostics.CodeAnalysis;

namespace Qel.Extensions;

/// <summary>Ordinal string comparisons. Currently unused.</summary>
public static class StringExtensions
{
    public static bool IsNullOrEmpty([NotNullWhen(false)] this string? s) => string.IsNullOrEmpty(s);

    public static bool IsNullOrWhiteSpace([NotNullWhen(false)] this string? s) => string.IsNullOrWhiteSpace(s);

    /// <summary>Ordinal comparison. Always false for a null or empty string.</summary>
    public static bool FastStartsWith([NotNullWhen(true)] this string? s, string value) => s is { Length: > 0 } && s.StartsWith(value, StringComparison.Ordinal);

    /// <inheritdoc cref="FastStartsWith"/>
    public static bool FastEndsWith([NotNullWhen(true)] this string? s, string value) => s is { Length: > 0 } && s.EndsWith(value, StringComparison.Ordinal);
}
