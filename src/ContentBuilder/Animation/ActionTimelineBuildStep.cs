/*
 * Turns the animation files of monsters and weapons into JSON timelines that name their event
 * types for Json.NET. CreateStep lists the inputs and returns a build step; when that step runs,
 * it loads each rig through ClipLibrary, which resolves inherited clips, and CreateTimeline writes
 * one action per clip. The two folders differ only in their output folder and hit effect.
 */
using System.Text;
using Emberwatch.Engine;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Emberwatch.ContentBuilder;

/// <summary>
/// Creates the action timelines of monsters and weapons: one action per animation clip, with the same length. The clip's "hit"
/// events become markers, its "effect" events spawn visual effects.
/// </summary>
internal static class ActionTimelineBuildStep
{
    private const string AssemblyName = "Emberwatch";

    /// <summary>Template names of the hit effects.</summary>
    private const string MonsterHitEffect = "fx_impact_red", WeaponHitEffect = "fx_impact_ember";

    public static BuildStep CreateStep(string content, string version)
    {
        var animation = Path.Combine(content, "animation");
        // Subfolders count as inputs as well, because a rig can inherit clips from a file under
        // "families". Ordinal order keeps the list the same on every machine.
        var inputs = Directory.GetFiles(animation, "*.json", SearchOption.AllDirectories).Order(StringComparer.Ordinal).ToList();
        return new BuildStep("actors", version, inputs, output =>
        {
            var library = new ClipLibrary(animation);
            foreach (var (folder, target, effect) in (ReadOnlySpan<(string, string, string)>)[("Monster", "Monster", MonsterHitEffect), ("Weapons", "Weapon", WeaponHitEffect)])
            {
                foreach (var file in Directory.GetFiles(Path.Combine(animation, folder), "*.json").Order(StringComparer.Ordinal))
                {
                    var name = Path.GetFileNameWithoutExtension(file);
                    var rigAnimation = library.Load($"{folder}/{name}");

                    var assetPath = $"Actors/{target}/{name}";
                    output.Add(assetPath, assetPath + ".json", Encoding.UTF8.GetBytes(CreateTimeline(name, rigAnimation, effect)));
                }
            }
        });
    }

    /// <summary>
    /// The tag numbers the effects of a clip by time, starting at 1 and capped at 3: four effects
    /// get the tags 1, 2, 3 and 3.
    /// </summary>
    private static string CreateTimeline(string rigName, RigAnimation animation, string effect) => new JObject
    {
        ["RendererName"] = rigName,
        ["ActionDataList"] = new JArray(animation.Clips.Select(clip => new JObject
        {
            ["Name"] = clip.Name,
            ["Duration"] = clip.Length,
            ["Animations"] = new JArray(CreateEvent("Bramwick.ActionTool.AnimationEventData", 0, ("AnimationName", clip.Name))),
            ["ArtData"] = new JArray(GetEventTimes(clip, "effect").Select((time, i) =>
                CreateEvent("EffectEventData", time, ("PrefabName", effect), ("Tag", Math.Min(i + 1, 3)), ("Duration", 0.8)))),
            ["GameDesignData"] = new JArray(GetEventTimes(clip, "hit").Select(time => CreateEvent("CustomMarkerEventData", time, ("signal", 0)))),
        })),
    }.ToString(Formatting.None);

    /// <summary>
    /// Sorts the times because ClipLibrary accepts events in any order, and the effect tags depend
    /// on the position.
    /// </summary>
    private static IEnumerable<float> GetEventTimes(ClipData clip, string name) => clip.Events.Where(item => item.Name == name).Select(item => item.Time).Order();

    private static JObject CreateEvent(string type, float time, params (string Name, JToken Value)[] properties)
    {
        // "$type" comes first because Json.NET by default expects it before the other members. It
        // holds the type and assembly name, as in "EffectEventData, Emberwatch", so both must
        // match the classes that are loaded.
        var record = new JObject { ["$type"] = $"{type}, {AssemblyName}", ["Time"] = time };
        foreach (var (name, value) in properties)
            record[name] = value;
        return record;
    }
}
