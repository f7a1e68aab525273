namespace HVT;

/// <summary>Command line options, either "name=value" or only "name".</summary>
internal sealed class CommandOptions(IEnumerable<string> words)
{
    private readonly Dictionary<string, string> _values = words.Select(static it => it.Split('=', 2)).ToDictionary(static it => it[0], static it => it[^1]);

    public bool Has(string name) => _values.ContainsKey(name);

    public string GetText(string name, string defaultValue = "") => _values.GetValueOrDefault(name, defaultValue);

    public int GetInt(string name, int defaultValue) => Has(name) ? int.Parse(_values[name]) : defaultValue;

    public float GetFloat(string name, float defaultValue) => Has(name) ? float.Parse(_values[name]) : defaultValue;

    /// <summary>Parses a comma-separated list of numbers.</summary>
    public List<float> GetFloats(string name, string defaultValue = "") => [.. GetText(name, defaultValue).Split(',', StringSplitOptions.RemoveEmptyEntries).Select(static it => float.Parse(it))];
}
