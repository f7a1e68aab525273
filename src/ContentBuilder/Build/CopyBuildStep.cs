/*
 * Creates one build step for each content folder handled here. The local CreateStep lists the
 * folder's files and wraps an action that is called for each file when the step runs; most actions
 * go through Copy, while tables are encrypted and maps choose their path by the kind of file.
 */
using System.Text;
using Bramwick.Core;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>Build steps for files that are copied unchanged, and for the data tables, which are encrypted.</summary>
internal static class CopyBuildStep
{
    private static readonly string[] MapFileKinds = ["area", "node", "tilemap"];

    public static IEnumerable<BuildStep> CreateSteps(string content, string version)
    {
        var tables = CreateStep("tables", "*.json", (file, output) =>
        {
            // The result of the parsing isn't used: it only checks the text before encryption
            // makes it unreadable.
            var text = File.ReadAllText(file);
            Json.Parse(file, text);
            var name = "Json/" + Path.GetFileNameWithoutExtension(file);
            output.Add(name, name + ".txt", Encoding.ASCII.GetBytes(Convert.ToBase64String(AesEncryption.Encrypt(text))));
        });
        yield return tables with { Version = version + Convert.ToHexString(AesEncryption.Encrypt("")) }; // a new encryption key changes the version, so that the step runs again

        yield return CreateStep("strings", "*.json", (file, output) => Copy(file, ContentIndex.StringsPrefix + Path.GetFileNameWithoutExtension(file), output));
        // Keeps subfolders in the path, as templates do; the steps that use only the file name
        // flatten them.
        yield return CreateStep("texts", "*.txt", (file, output) => Copy(file, GetRelativeName("texts", file), output));
        yield return CreateStep("fonts", "*.ttf", (file, output) => Copy(file, ContentIndex.FontPrefix + Path.GetFileNameWithoutExtension(file), output));
        yield return CreateStep("master", "*.json", (file, output) => Copy(file, "Master/" + Path.GetFileNameWithoutExtension(file), output));
        yield return CreateStep("templates", "*.xml", (file, output) => Copy(file, ContentIndex.TemplatePrefix + GetRelativeName("templates", file), output));

        yield return CreateStep("maps", "*_*", (file, output) =>
        {
            var map = Path.GetFileName(Path.GetDirectoryName(file))!;
            var name = Path.GetFileNameWithoutExtension(file);
            // The kind follows the last underscore: harbor/harbor_east_node.json has the kind
            // "node" and becomes "Maps/harbor/harbor_east_node".
            var kind = name[(name.LastIndexOf('_') + 1)..];
            if (kind == "data")
                Copy(file, "MapData/" + map, output);
            else if (MapFileKinds.Contains(kind))
                Copy(file, $"Maps/{map}/{name}", output);
            else
                throw new ContentException(file, $"unknown kind of map file: expected data, {string.Join(", ", MapFileKinds)}.");
        });

        // Returns the path relative to the folder, without file extension.
        string GetRelativeName(string folder, string file) =>
            Path.ChangeExtension(Path.GetRelativePath(Path.Combine(content, folder), file), null).Replace('\\', '/');

        // The folder also names the step, and the build names its cache entry after that, so each
        // folder can have only one step. A missing folder gives a step without inputs. The files
        // are sorted because the hash of the inputs depends on their order.
        BuildStep CreateStep(string folder, string pattern, Action<string, BuildStepOutput> make)
        {
            var from = Path.Combine(content, folder);
            var files = Directory.Exists(from) ? Directory.GetFiles(from, pattern, SearchOption.AllDirectories).Order(StringComparer.Ordinal).ToList() : [];
            return new BuildStep(folder, version, files, output => files.ForEach(file => make(file, output)));
        }
    }

    private static void Copy(string file, string path, BuildStepOutput output)
    {
        var bytes = File.ReadAllBytes(file);
        // Checks JSON, but the bytes written below are those of the source file, not a reformatted
        // copy.
        if (file.EndsWith(".json", StringComparison.Ordinal))
            Json.Parse(file, Encoding.UTF8.GetString(bytes));
        // Only the stored file has the extension: "Master/units" is kept in "Master/units.json".
        output.Add(path, path + Path.GetExtension(file), bytes);
    }
}
