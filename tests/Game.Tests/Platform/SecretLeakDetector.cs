using System.Text;
using Emberwatch.Engine;
using Newtonsoft.Json.Linq;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>
/// Collects all tokens and other secrets that the services send, and checks that none of them is in the log or in a file.
/// </summary>
internal sealed class SecretLeakDetector
{
    private static readonly string[] s_secretFields = ["access_token", "refresh_token", "id_token", "receipt", "mail", "code", "email"];

    private readonly string _folder;
    private readonly HashSet<string> _secrets = [];
    private readonly StringBuilder _log = new();
    private readonly Action<LogLevel, string, string> _originalSink = Log.Sink;

    public SecretLeakDetector(string folder)
    {
        _folder = folder;
        Log.Sink = (_, _, message) =>
        {
            lock (_log)
                _log.AppendLine(message);
        };
    }

    /// <param name="response">JSON, or an HTML page with a form.</param>
    public void Add(string response)
    {
        lock (_secrets)
            if (response.StartsWith('{'))
                _secrets.UnionWith(JObject.Parse(response).Descendants().OfType<JProperty>()
                    .Where(static member => s_secretFields.Contains(member.Name) && member.Value.Type == JTokenType.String && ((string)member.Value!).Length > 6)
                    .Select(static member => (string)member.Value!));
            else
                _secrets.UnionWith(WebPage.Parse(response).FormFields.Where(static field => s_secretFields.Contains(field.Name)).Select(static field => field.Value));
    }

    public void Add(IEnumerable<string> secrets)
    {
        lock (_secrets)
            _secrets.UnionWith(secrets.Where(static secret => secret.Length > 6));
    }

    public void AssertNoLeaks()
    {
        Log.Sink = _originalSink;
        var sources = Directory.EnumerateFiles(_folder, "*", SearchOption.AllDirectories)
            .Select(path => (Source: Path.GetRelativePath(_folder, path), Text: Encoding.Latin1.GetString(File.ReadAllBytes(path)))).Append(("the log", _log.ToString())).ToList();
        foreach (var secret in _secrets)
            foreach (var form in GetEncodings(secret))
                foreach (var (place, text) in sources)
                    Assert.False(text.Contains(form, StringComparison.Ordinal), $"{place} contains the secret {form[..6]}...");
    }

    /// <summary>Returns the secret as plain text, URL-encoded, and in Base64 at each of the three possible alignments.</summary>
    private static IEnumerable<string> GetEncodings(string secret)
    {
        yield return secret;
        yield return Uri.EscapeDataString(secret);
        for (var before = 0; before < 3; before++)
        {
            var encoded = Convert.ToBase64String(Encoding.UTF8.GetBytes(new string(' ', before) + secret));
            yield return encoded[(before == 0 ? 0 : 4)..^4];
        }
    }
}
