using System.Text.RegularExpressions;

namespace Emberwatch.Engine;

/// <summary>
/// Reads a template and expands it to a complete tree: inserts included files with their parameters and slots, and replaces
/// constants by their values.
/// </summary>
internal sealed partial class TemplateReader
{
    /// <summary>
    /// Folder of reusable templates. An element with the name of one of them includes it, even if a component class has the same
    /// name. "PopupButton", for example, always gets the game's look.
    /// </summary>
    private const string KitFolder = "Kit/";
    private const int DeepestInclude = 16;

    private static readonly Dictionary<string, Mark> s_noParameters = [];
    private static readonly IReadOnlyList<Node> s_noContent = [];

    private readonly Dictionary<string, (Node Root, HashSet<string> Parameters)> _files = [];
    private int _depth;

    public Styles Styles { get; } = Styles.Current();

    public List<TemplateException> Faults { get; } = [];

    /// <summary>All files that were read, with their modification times.</summary>
    public Dictionary<string, DateTime> Sources { get; } = [];

    public Node? Read(string path)
    {
        if (File(path) is not { } file)
            return null;
        return Expand(file.Root, s_noParameters, s_noContent).FirstOrDefault();
    }

    private (Node Root, HashSet<string> Parameters)? File(string path)
    {
        if (_files.TryGetValue(path, out var known))
            return known;
        Sources[path] = TemplateFile.ChangedAt(path);
        if (TemplateFile.Read(path) is not { } root)
            return null;
        var parameters = new HashSet<string>();
        Collect(root, parameters);
        return _files[path] = (root, parameters);

        static void Collect(Node node, HashSet<string> into)
        {
            foreach (var mark in node.Marks)
                foreach (Match match in Parameter().Matches(mark.Value))
                    into.Add(match.Groups["name"].Value);
            foreach (var child in node.Children)
                Collect(child, into);
        }
    }

    /// <param name="kitRoot">Whether this is the root of a Kit template. Its name always stands for the component class.</param>
    private IEnumerable<Node> Expand(Node node, IReadOnlyDictionary<string, Mark> parameters, IReadOnlyList<Node> content, bool kitRoot = false)
    {
        var filled = new Node(node.Name, node.Place);
        foreach (var mark in node.Marks)
            if (Fill(mark, parameters) is { } whole)
                filled.Marks.Add(whole);
            else if (mark.Name == "if")
                return s_noContent;
        if (filled.Take("if")?.Value is "" or "false")
            return s_noContent;

        if (node.Name == "Slot")
        {
            var name = filled["name"];
            var given = content.Where(it => it["slot"] == name).Select(static it => it.Without("slot")).ToList();
            return given.Count > 0 ? given : Children(node, parameters, content);
        }
        if (!kitRoot && IncludedBy(filled) is { } path)
            return Include(filled, path, Children(node, parameters, content));
        filled.Children.AddRange(Children(node, parameters, content));
        return [filled];
    }

    private List<Node> Children(Node node, IReadOnlyDictionary<string, Mark> parameters, IReadOnlyList<Node> content) =>
        [.. node.Children.SelectMany(child => Expand(child, parameters, content))];

    private static string? IncludedBy(Node node)
    {
        if (node.Name == "Include")
            return node.Take("from")?.Value ?? throw new TemplateException(node.Place, "An include says what it puts in: from=\"UI/...\".");
        var kit = KitFolder + node.Name;
        return node.Place.File == kit || !TemplateFile.Exists(kit) ? null : kit; // in the Kit template itself, the name stands for the component class
    }

    private IReadOnlyList<Node> Include(Node by, string path, List<Node> content)
    {
        if (File(path) is not { } file)
        {
            Faults.Add(new TemplateException(by.Place, $"There is no template \"{path}\" to include."));
            return s_noContent;
        }
        if (++_depth > DeepestInclude)
            throw new TemplateException(by.Place, $"\"{path}\" includes itself.");
        var parameters = new Dictionary<string, Mark>();
        var own = new List<Mark>();
        foreach (var mark in by.Marks)
            if (file.Parameters.Contains(mark.Name))
                parameters[mark.Name] = mark;
            else
                own.Add(mark);
        var taken = new List<Node>(content);
        var made = Expand(file.Root, parameters, content, path.StartsWith(KitFolder, StringComparison.Ordinal)).ToList();
        _depth--;
        if (made.Count == 0)
            return made;
        var root = made[0];
        foreach (var mark in own)
        {
            root.Marks.RemoveAll(it => it.Name == mark.Name && mark.Name != "with");
            root.Marks.Add(mark);
        }
        if (!HasSlot(file.Root))
            root.Children.AddRange(taken);
        return made;

        static bool HasSlot(Node node) => node.Name == "Slot" || node.Children.Exists(HasSlot);
    }

    /// <summary>
    /// Replaces the parameters and constants in an attribute. Returns null if it consists only of a parameter that has no value:
    /// the component then keeps its default. Errors in a parameter's value are reported at the position where it was written.
    /// </summary>
    private Mark? Fill(Mark mark, IReadOnlyDictionary<string, Mark> parameters)
    {
        var (value, place) = (mark.Value, mark.Place);
        if (value.Contains('{'))
        {
            var absent = false;
            value = Parameter().Replace(value, match =>
            {
                if (parameters.TryGetValue(match.Groups["name"].Value, out var given))
                {
                    place = given.Place;
                    return given.Value;
                }
                absent |= !match.Groups["default"].Success;
                return match.Groups["default"].Value;
            });
            if (absent && (value.Length == 0 || mark.Name == "if"))
                return null;
        }
        if (value.Contains('$'))
            value = Constant().Replace(value, match => Styles.Constant(match.Groups["name"].Value) ?? Unknown(match));
        return mark with { Value = value, Place = place };

        string Unknown(Match match)
        {
            Faults.Add(new TemplateException(mark.Place, $"There is no constant \"{match.Value}\"."));
            return "";
        }
    }

    [GeneratedRegex(@"\{(?<name>[A-Za-z]\w*)(\|(?<default>[^}]*))?\}")]
    private static partial Regex Parameter();

    [GeneratedRegex(@"\$(?<name>[A-Za-z]\w*)")]
    private static partial Regex Constant();
}
