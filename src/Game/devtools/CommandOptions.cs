using System.Globalization;

namespace HVT;

/// <summary>Command line options, either "name=value" or only "name".</summary>
internal sealed class CommandOptions(IEnumerable<string> words)
{
    private readonly Dictionary<string, string> _values = words.Select(static it => it.Split('=', 2)).ToDictionary(static it => it[0], static it => it[^1]);

    public bool Has(string name) => _values.ContainsKey(name);

    public string Text(string name, string usual = "") => _values.GetValueOrDefault(name, usual);

    public int Number(string name, int usual) => Has(name) ? int.Parse(_values[name]) : usual;

    public float Fraction(string name, float usual) => Has(name) ? Fraction(_values[name]) : usual;

    /// <summary>Parses a comma-separated list of numbers.</summary>
    public List<float> Fractions(string name, string usual = "") => [.. Text(name, usual).Split(',', StringSplitOptions.RemoveEmptyEntries).Select(static it => Fraction(it))];

    private static float Fraction(string text) => float.Parse(text, CultureInfo.InvariantCulture);
}
