using System.Text;
using Newtonsoft.Json.Linq;

namespace Vey.Engine.Http;

/// <summary>Creates HTTP requests. The returned client sends them.</summary>
public static class VeyHttp
{
    private const string FormContentType = "application/x-www-form-urlencoded";
    private const string Json = "application/json";

    public static VeyHttpClient Get(string url, IDictionary<string, object?>? formData) => new(new HttpRequest("GET", AppendQuery(url, formData)) { ContentType = FormContentType });

    /// <summary>
    /// Creates a POST request. An empty form gets a dummy field, because some servers reject forms without fields.
    /// </summary>
    public static VeyHttpClient Post(string url, IDictionary<string, object?>? formData)
    {
        url = VeyHttpUtil.ConvertFormatForPath(url, formData);
        var fields = (formData ?? new Dictionary<string, object?>()).Where(static field => field.Value is not null)
            .Select(static field => KeyValuePair.Create(field.Key, field.Value.ToParamValue())).DefaultIfEmpty(KeyValuePair.Create("dummy", "dummy"));
        var body = string.Join('&', fields.Select(static field => $"{Escape(field.Key)}={Escape(field.Value)}"));
        return new(new HttpRequest("POST", url) { ContentType = FormContentType, Body = Encoding.UTF8.GetBytes(body) });

        static string Escape(string text) => Uri.EscapeDataString(text).Replace("%20", "+", StringComparison.Ordinal);
    }

    public static VeyHttpClient PostJson(string url, string? jsonBody) => Method("POST", url, jsonBody);

    public static VeyHttpClient Put(string url, string? jsonBody) => Method("PUT", url, jsonBody);

    public static VeyHttpClient Patch(string url, string? jsonBody) => Method("PATCH", url, jsonBody);

    public static VeyHttpClient Method(string method, string url, string? jsonBody) =>
        new(new HttpRequest(method, url) { ContentType = Json, Body = Encoding.UTF8.GetBytes(jsonBody ?? "") });

    public static VeyHttpClient Delete(string url, IDictionary<string, object?>? formData) => new(new HttpRequest("DELETE", AppendQuery(url, formData)));

    private static string AppendQuery(string url, IDictionary<string, object?>? formData)
    {
        if (formData.IsEmpty())
            return url;
        url = VeyHttpUtil.ConvertFormatForPath(url, formData);
        return url + (url.Contains('?', StringComparison.Ordinal) ? '&' : '?') + formData.ToQueryString();
    }

    public sealed class Response : VeyBaseResult
    {
        public required long ResponseCode { get; init; }

        public required IReadOnlyDictionary<string, string> Headers { get; init; }

        public required string Text { get; init; }

        /// <summary>The response body as bytes; null if <see cref="Text"/> contains it.</summary>
        public byte[]? Data { get; init; }

        public T ToObject<T>() => Text.FromJson<T>();

        public JToken ToJson() => Text.FromJson<JToken>();
    }
}
