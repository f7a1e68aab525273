/*
 * Builds the rigs of characters and weapons from SVG drawings and JSON clips. CreateStep only
 * lists the input files; the callback of its step enumerates BuildRigs and adds each rig to the
 * output. BuildRigs first loads all drawings, as both kinds of rig need them: CreateRig uses the
 * parts of one drawing, while CreateWeapon looks up a drawing for each held item.
 */
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>Build step that creates the rigs for skeletal animation, each from the parts of an SVG drawing and its animation clips.</summary>
internal static class RigBuildStep
{
    /// <summary>
    /// Distance from the lower edge of a drawing up to the character's soles, which touch the ground. In units of the drawing.
    /// </summary>
    private const float GroundY = 3;

    public static BuildStep CreateStep(string content, string version)
    {
        var inputs = Directory.GetFiles(Path.Combine(content, "art"), "*.svg", SearchOption.AllDirectories)
            .Concat(Directory.GetFiles(Path.Combine(content, "animation"), "*.json", SearchOption.AllDirectories)).Order(StringComparer.Ordinal).ToList();
        return new BuildStep("rigs", version, inputs, output =>
        {
            var library = new ClipLibrary(Path.Combine(content, "animation"));
            foreach (var (name, rig) in BuildRigs(content, library))
            {
                using var file = new MemoryStream();
                RigFile.Write(file, rig);
                output.Add(ContentIndex.RigPrefix + name, $"{ContentIndex.RigPrefix}{name}.rig", file.ToArray());
            }
        });
    }

    public static IEnumerable<(string Name, RigFile.Content Rig)> BuildRigs(string content, ClipLibrary library)
    {
        // AtlasName is the name of the parent folder, so art/a/Hero/Knight.svg and
        // art/b/Hero/Knight.svg would both get the key "Hero/Knight", and ToDictionary would
        // throw.
        var drawings = Directory.GetFiles(Path.Combine(content, "art"), "*.svg", SearchOption.AllDirectories).Order(StringComparer.Ordinal).Select(Drawing.Load)
            .ToDictionary(drawing => $"{drawing.AtlasName}/{drawing.Name}");
        foreach (var (name, drawing) in drawings)
            if (drawing.PartNames.Any() && drawing.AtlasName != "Weapons")
                yield return (name, CreateRig(drawing, library.Load(name)));

        foreach (var file in Directory.GetFiles(Path.Combine(content, "animation", "Weapons"), "*.json").Order(StringComparer.Ordinal))
        {
            // StripCommand puts the same prefix before a weapon to find its rig: whip.json becomes
            // "Weapons/whip".
            var name = "Weapons/" + Path.GetFileNameWithoutExtension(file);
            yield return (name, CreateWeapon(library.Load(name), drawings));
        }
    }

    private static RigFile.Content CreateRig(Drawing drawing, RigAnimation animation)
    {
        // A drawing 80 units wide has its ground point at (40, 3), as y points up from the lower
        // edge.
        var ground = new Vector2(drawing.Size.X / 2, GroundY);
        var root = new RigPart { Name = "root", Pivot = ground };
        return new RigFile.Content(drawing.Size, ground, [root, .. CreateParts(drawing)], animation.Joints, [], animation.Clips);
    }

    private static RigFile.Content CreateWeapon(RigAnimation animation, Dictionary<string, Drawing> drawings)
    {
        // The query is lazy, so a missing drawing throws only when the holds are spread into the
        // list below.
        var holds = animation.HeldItems.Select(held => drawings.TryGetValue(held.Sprite, out var drawing)
            ? new RigAttachment(held.Name, held.PartName, held.Anchor, held.Scale, [.. CreateParts(drawing)])
            : throw new ContentException(animation.File, $"'{held.Name}': there is no drawing '{held.Sprite}'."));
        return new RigFile.Content(Vector2.Zero, Vector2.Zero, [new RigPart { Name = "root" }], animation.Joints, [.. holds], animation.Clips);
    }

    /// <summary>
    /// Sprite names must have the form that AtlasPageBuildStep.CreateSprite writes to the index,
    /// "Atlas.Name/part" or "Atlas.Name". A drawing without parts becomes a single visible part,
    /// which turns around its center if it has no pivot: (20, 10) for a size of 40 by 20.
    /// </summary>
    private static IEnumerable<RigPart> CreateParts(Drawing drawing) => drawing.PartNames.Any()
        ? drawing.PartNames.Select(part => CreatePart(drawing, part, $"{drawing.SpriteName}/{part}", drawing.GetPartPivot(part), drawing.IsPartHidden(part)))
        : [CreatePart(drawing, drawing.Name, drawing.SpriteName, drawing.Pivot ?? drawing.Size / 2, false)];

    private static RigPart CreatePart(Drawing drawing, string name, string sprite, Vector2 pivot, bool hidden) =>
        new() { Name = name, SpriteName = sprite, Pivot = pivot, IsHidden = hidden, Anchors = drawing.Anchors };
}
