using System.Text.RegularExpressions;

namespace Vey.Engine.Http;

public static class VeyHttpExtension
{
    public static string ToQueryString(this IEnumerable<KeyValuePair<string, object?>> formData) =>
        string.Join('&', formData.Select(static field => $"{Uri.EscapeDataString(field.Key)}={Uri.EscapeDataString(field.Value.ToParamValue())}"));

    public static string ToParamValue(this object? value) => value switch
    {
        null => "",
        bool flag => flag ? "true" : "false",
        _ => Convert.ToString(value) ?? "",
    };
}

public static partial class VeyHttpUtil
{
    /// <summary>Language and region, such as "en-US".</summary>
    public static string Locale => DeviceProfile.Current.Culture.Name;

    /// <summary>Replaces placeholders such as "{id}" with the form field of that name, which is removed from the form.</summary>
    public static string ConvertFormatForPath(string url, IDictionary<string, object?>? formData)
    {
        if (formData.IsEmpty())
            return url;
        foreach (Match match in PlaceholderRegex().Matches(url))
            if (formData.Remove(match.Groups[1].Value, out var value))
                url = url.Replace(match.Value, EscapePathSegment(value.ToParamValue()), StringComparison.Ordinal);
        return url;
    }

    /// <summary>Escapes a value so that it can't change the path. Rejects "." and "..", which can't be escaped.</summary>
    private static string EscapePathSegment(string value) =>
        value is "." or ".." ? throw new VeyException("A path segment can't be \".\" or \"..\".") : Uri.EscapeDataString(value);

    public static Dictionary<string, string> ParseUrlParams(string url)
    {
        var parameters = new Dictionary<string, string>();
        foreach (var piece in url[(url.IndexOf('?', StringComparison.Ordinal) is >= 0 and var queryStart ? queryStart + 1 : url.Length)..].Split('&'))
            if (piece.Split('=', 2) is [var name, var value])
                parameters.Add(Uri.UnescapeDataString(name), Uri.UnescapeDataString(value));
        return parameters;
    }

    [GeneratedRegex("{(.+?)}")]
    private static partial Regex PlaceholderRegex();
}
