using System.Collections.Concurrent;

namespace Emberwatch.Engine;

/// <summary>
/// Objects as designers write them: the file content/templates/UI/Popup/Popup_common.xml is the template
/// "UI/Popup/Popup_common". Its form is told in content/templates/README.md.
/// </summary>
public sealed class Template
{
    private static readonly ConcurrentDictionary<string, Template> s_known = new();

    private Blueprint? _blueprint;

    private Template(string path) => Path = path;

    public string Path { get; }

    public static bool Exists(string path) => TemplateFile.Exists(path);

    /// <summary>Null when there is no such file. It is read at the first use.</summary>
    public static Template? Find(string path) =>
        s_known.TryGetValue(path, out var known) ? known : Exists(path) ? s_known.GetOrAdd(path, static path => new Template(path)) : null;

    /// <summary>Builds the objects of a template. When this returns, fields are filled and create and enable hooks have run.</summary>
    /// <param name="active">Left inactive, the hooks run at the first activation.</param>
    public static SceneObject Create(string path, SceneObject? parent = null, bool active = true) =>
        (Find(path) ?? throw new TemplateException($"There is no template \"{path}\".")).Create(parent, active);

    public SceneObject Create(SceneObject? parent = null, bool active = true) => Blueprint.Build(0, parent, active);

    /// <summary>Reads the template now, so that its first object comes as fast as later ones.</summary>
    public void Prepare() => _ = Blueprint;

    /// <summary>Reads all templates of a folder on another thread, so that no screen stumbles when it first opens.</summary>
    public static Task PrepareAll(string folder) => Task.Run(() =>
    {
        foreach (var path in Assets.TemplatesIn(folder))
            try
            {
                Find(path)?.Prepare();
            }
            catch (TemplateException error)
            {
                Log.Error("Template", error.Message);
            }
    });

    /// <summary>
    /// Builds an object that came from a template once more, with everything below it as it was written:
    /// what happened to the original since does not show in the copy.
    /// </summary>
    public static SceneObject Copy(SceneObject original, SceneObject? parent = null, bool active = true) =>
        original.Origin is Origin origin
            ? origin.Blueprint.Build(origin.Element, parent, active, evenIfHidden: true)
            : throw new ArgumentException($"{original} was not built from a template.", nameof(original));

    /// <summary>The path of the template that an object belongs to, empty for others.</summary>
    public static string PathOf(SceneObject it) => it.Origin is Origin origin ? origin.Blueprint.Path : "";

    /// <summary>A designer works on the files while the game runs.</summary>
    public static bool FollowsFiles => TemplateFile.Folder is not null;

    /// <summary>The files say something else by now than when the object was built.</summary>
    public static bool IsOutdated(SceneObject it) => FollowsFiles && it.Origin is Origin origin && Find(origin.Blueprint.Path)?.Blueprint != origin.Blueprint;

    /// <summary>Forgets everything read so far.</summary>
    internal static void Forget()
    {
        s_known.Clear();
        Styles.Forget();
    }

    /// <summary>While a designer works on the files, the next object shows the change.</summary>
    private Blueprint Blueprint
    {
        get
        {
            if (_blueprint is not null && (TemplateFile.Folder is null || _blueprint.Sources.All(static it => TemplateFile.ChangedAt(it.Key) == it.Value)))
                return _blueprint;
            try
            {
                var fresh = TemplateCompiler.Compile(Path) ?? throw new TemplateException($"The template \"{Path}\" is gone.");
                foreach (var fault in fresh.Faults)
                    Log.Error("Template", fault.Message);
                return _blueprint = fresh;
            }
            catch (TemplateException error) when (_blueprint is not null)
            {
                Log.Error("Template", error.Message); // half a file was saved: the last whole version stays
                return _blueprint;
            }
        }
    }
}
