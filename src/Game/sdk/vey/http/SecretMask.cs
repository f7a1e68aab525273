using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Vey.Engine.Http;

/// <summary>Masks secrets and personal data in log messages, recognized by the name of the form field or JSON member.</summary>
internal static class SecretMask
{
    private const string Mask = "*****";

    private static readonly string[] s_secretNameParts = ["token", "secret", "password", "key", "jwt", "receipt", "authorization", "cookie", "mail"];

    // Personal data. Only masked if the whole name matches, because many harmless names contain these words.
    private static readonly string[] s_secretNames = ["code", "name", "user"];

    public static bool IsSecret(string name) =>
        Array.Exists(s_secretNameParts, part => name.Contains(part, StringComparison.OrdinalIgnoreCase)) || Array.Exists(s_secretNames, it => name.Equals(it, StringComparison.OrdinalIgnoreCase));

    public static string MaskUrl(string url) => url.Split('?', 2) is [var address, var query] ? $"{address}?{MaskForm(query)}" : url;

    public static string MaskForm(string form) => string.Join('&', form.Split('&').Select(static field =>
        field.Split('=', 2) is [var name, _] && IsSecret(Uri.UnescapeDataString(name.Replace('+', ' '))) ? $"{name}={Mask}" : field));

    /// <summary>Masks secrets in JSON. Other text is replaced with its length, because a secret can be anywhere in it.</summary>
    public static string MaskJson(string text)
    {
        try
        {
            using var reader = new JsonTextReader(new StringReader(text)) { DateParseHandling = DateParseHandling.None };
            var json = JToken.Load(reader);
            MaskSecrets(json);
            return json.ToString(Formatting.None);
        }
        catch (JsonException)
        {
            return $"{text.Length} characters";
        }
    }

    private static void MaskSecrets(JToken json)
    {
        foreach (var child in json.Children())
            if (child is JProperty { Value: not { Type: JTokenType.Null } } member && IsSecret(member.Name))
                member.Value = Mask;
            else
                MaskSecrets(child);
    }
}
