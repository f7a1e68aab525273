using System.Collections.Concurrent;

namespace Emberwatch.Engine;

/// <summary>
/// A template from which objects are built, written in XML. "UI/Popup/Popup_common" is the path of
/// content/templates/UI/Popup/Popup_common.xml. See content/templates/README.md for the format.
/// </summary>
public sealed class Template
{
    private static readonly ConcurrentDictionary<string, Template> s_templates = new();

    private Blueprint? _blueprint;

    private Template(string path) => Path = path;

    public string Path { get; }

    public static bool Exists(string path) => TemplateFile.Exists(path);

    /// <summary>Returns null if there is no such template. The file is read at the first use.</summary>
    public static Template? Find(string path) =>
        s_templates.TryGetValue(path, out var known) ? known : Exists(path) ? s_templates.GetOrAdd(path, static path => new Template(path)) : null;

    /// <summary>Builds the objects of a template. When this returns, their create and enable hooks have run.</summary>
    /// <param name="active">If false, hooks run later, at the first activation.</param>
    public static SceneObject Create(string path, SceneObject? parent = null, bool active = true) =>
        (Find(path) ?? throw new TemplateException($"There is no template \"{path}\".")).Create(parent, active);

    public SceneObject Create(SceneObject? parent = null, bool active = true) => Blueprint.Build(0, parent, active);

    /// <summary>Compiles the template now instead of when the first object is created.</summary>
    public void Precompile() => _ = Blueprint;

    /// <summary>Compiles all templates of a folder on another thread, so that screens open without a hitch.</summary>
    public static Task PrecompileAll(string folder) => Task.Run(() =>
    {
        foreach (var path in Assets.GetTemplatePaths(folder))
            try
            {
                Find(path)?.Precompile();
            }
            catch (TemplateException error)
            {
                Log.Error("Template", error.Message);
            }
    });

    /// <summary>
    /// Builds another instance of an object, including its descendants, from its template. Changes made to the original
    /// after it was built are not copied.
    /// </summary>
    public static SceneObject Copy(SceneObject original, SceneObject? parent = null, bool active = true) =>
        original.TemplateOrigin is TemplateOrigin origin
            ? origin.Blueprint.Build(origin.ElementIndex, parent, active, ignoreActiveAttribute: true)
            : throw new ArgumentException($"{original} was not built from a template.", nameof(original));

    /// <summary>Whether changed template files are reloaded while the game runs (hot reload).</summary>
    public static bool IsHotReloadEnabled => TemplateFile.SourceFolder is not null;

    /// <summary>Whether the template was changed after the object was built.</summary>
    public static bool IsOutdated(SceneObject sceneObject) => IsHotReloadEnabled && sceneObject.TemplateOrigin is TemplateOrigin origin && Find(origin.Blueprint.Path)?.Blueprint != origin.Blueprint;

    internal static void ClearCache()
    {
        s_templates.Clear();
        Styles.Clear();
    }

    /// <summary>The compiled template. With hot reload, it is compiled again whenever one of its files has changed.</summary>
    private Blueprint Blueprint
    {
        get
        {
            if (_blueprint is not null && (TemplateFile.SourceFolder is null || _blueprint.Sources.All(static it => TemplateFile.GetModificationTime(it.Key) == it.Value)))
                return _blueprint;
            try
            {
                var fresh = TemplateCompiler.Compile(Path) ?? throw new TemplateException($"The template \"{Path}\" no longer exists.");
                foreach (var fault in fresh.Errors)
                    Log.Error("Template", fault.Message);
                return _blueprint = fresh;
            }
            catch (TemplateException error) when (_blueprint is not null)
            {
                Log.Error("Template", error.Message); // keep the last valid version: the editor may not have saved the whole file yet
                return _blueprint;
            }
        }
    }
}
