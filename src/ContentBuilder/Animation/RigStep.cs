/*
 * Turns drawings and their animation clips into serialized rigs. Make returns a step whose
 * callback enumerates All and stores each rig as bytes under its name. All yields the rigs of
 * figures first, then those of weapons, and both take their drawn parts from Parts.
 */
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>Creates rigs from drawings with parts and their animation clips.</summary>
internal static class RigStep
{
    /// <summary>Distance of the feet from the lower edge of a drawing.</summary>
    private const float Sole = 3;

    public static Step Make(string content, string version)
    {
        // The ordinal sort covers both kinds of file, so the order of inputs doesn't depend on the
        // file system or the culture.
        var inputs = Directory.GetFiles(Path.Combine(content, "art"), "*.svg", SearchOption.AllDirectories)
            .Concat(Directory.GetFiles(Path.Combine(content, "animation"), "*.json", SearchOption.AllDirectories)).Order(StringComparer.Ordinal).ToList();
        return new Step("rigs", version, inputs, output =>
        {
            var library = new ClipLibrary(Path.Combine(content, "animation"));
            foreach (var (name, rig) in All(content, library))
            {
                using var file = new MemoryStream();
                RigFile.Write(file, rig);
                output.Add(ContentIndex.Rigs + name, $"{ContentIndex.Rigs}{name}.rig", file.ToArray());
            }
        });
    }

    /// <summary>
    /// As an iterator, this does nothing until it is enumerated. If a rig fails, the exception
    /// reaches the callback after the earlier rigs were added to the output.
    /// </summary>
    public static IEnumerable<(string Name, RigFile.Content Rig)> All(string content, ClipLibrary library)
    {
        var drawings = Directory.GetFiles(Path.Combine(content, "art"), "*.svg", SearchOption.AllDirectories).Order(StringComparer.Ordinal).Select(Drawing.Load)
            .ToDictionary(drawing => $"{drawing.Atlas}/{drawing.Name}");
        // Drawings of the Weapons atlas are left out even if they have parts: they get into a rig
        // only as items held in Weapon.
        foreach (var (name, drawing) in drawings)
            if (drawing.Parts.Any() && drawing.Atlas != "Weapons")
                yield return (name, Rig(drawing, library.Load(name)));

        // This folder must exist, even if it is empty, or GetFiles throws. Files in its subfolders
        // don't become rigs.
        foreach (var file in Directory.GetFiles(Path.Combine(content, "animation", "Weapons"), "*.json").Order(StringComparer.Ordinal))
        {
            var name = "Weapons/" + Path.GetFileNameWithoutExtension(file);
            yield return (name, Weapon(library.Load(name), drawings));
        }
    }

    private static RigFile.Content Rig(Drawing drawing, Moves moves)
    {
        var ground = new Vector2(drawing.Size.X / 2, Sole);
        var root = new RigPart { Name = "root", Pivot = ground };
        return new RigFile.Content(drawing.Size, ground, [root, .. Parts(drawing)], moves.Joints, [], moves.Clips);
    }

    private static RigFile.Content Weapon(Moves moves, Dictionary<string, Drawing> drawings)
    {
        var holds = moves.Holds.Select(held => drawings.TryGetValue(held.Sprite, out var drawing)
            ? new RigHold(held.Name, held.On, held.At, held.Scale, [.. Parts(drawing)])
            : throw new ContentFault(moves.File, $"'{held.Name}': there is no drawing '{held.Sprite}'."));
        // A weapon as a whole has no drawing, so its size and ground are zero and its root has no
        // sprite. The visible parts are all in the holds.
        return new RigFile.Content(Vector2.Zero, Vector2.Zero, [new RigPart { Name = "root" }], moves.Joints, [.. holds], moves.Clips);
    }

    private static IEnumerable<RigPart> Parts(Drawing drawing) => drawing.Parts.Any()
        ? drawing.Parts.Select(part => Part(drawing, part, $"{drawing.SpriteName}/{part}", drawing.PartPivot(part), drawing.PartHidden(part)))
        : [Part(drawing, drawing.Name, drawing.SpriteName, drawing.Pivot ?? drawing.Size / 2, false)];

    /// <summary>
    /// Each part gets the anchors of the whole drawing, not just those near it.
    /// </summary>
    private static RigPart Part(Drawing drawing, string name, string sprite, Vector2 pivot, bool hidden) =>
        new() { Name = name, SpriteName = sprite, Pivot = pivot, Hidden = hidden, Anchors = drawing.Anchors };
}
