using System.Text;
using Emberwatch.Engine;
using Newtonsoft.Json.Linq;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>
/// Collects all tokens and other secrets that the services send, and checks that none of them is in the log or in a file.
/// </summary>
internal sealed class Secrets
{
    private static readonly string[] s_names = ["access_token", "refresh_token", "id_token", "receipt", "mail", "code", "email"];

    private readonly string _folder;
    private readonly HashSet<string> _known = [];
    private readonly StringBuilder _log = new();
    private readonly Action<LogLevel, string, string> _before = Log.Sink;

    public Secrets(string folder)
    {
        _folder = folder;
        Log.Sink = (_, _, message) =>
        {
            lock (_log)
                _log.AppendLine(message);
        };
    }

    /// <param name="answer">JSON, or an HTML page with a form.</param>
    public void Learn(string answer)
    {
        lock (_known)
            if (answer.StartsWith('{'))
                _known.UnionWith(JObject.Parse(answer).Descendants().OfType<JProperty>()
                    .Where(static member => s_names.Contains(member.Name) && member.Value.Type == JTokenType.String && ((string)member.Value!).Length > 6)
                    .Select(static member => (string)member.Value!));
            else
                _known.UnionWith(PageText.Read(answer).Fields.Where(static field => s_names.Contains(field.Name)).Select(static field => field.Value));
    }

    public void Learn(IEnumerable<string> secrets)
    {
        lock (_known)
            _known.UnionWith(secrets.Where(static secret => secret.Length > 6));
    }

    public void AssertKept()
    {
        Log.Sink = _before;
        var places = Directory.EnumerateFiles(_folder, "*", SearchOption.AllDirectories)
            .Select(path => (Place: Path.GetRelativePath(_folder, path), Text: Encoding.Latin1.GetString(File.ReadAllBytes(path)))).Append(("the log", _log.ToString())).ToList();
        foreach (var secret in _known)
            foreach (var form in Forms(secret))
                foreach (var (place, text) in places)
                    Assert.False(text.Contains(form, StringComparison.Ordinal), $"{form[..6]}... stands in {place}.");
    }

    /// <summary>The secret as plain text, URL-encoded, and in Base64 at each of the three possible alignments.</summary>
    private static IEnumerable<string> Forms(string secret)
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
