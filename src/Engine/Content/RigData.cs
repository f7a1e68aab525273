using System.Collections.Concurrent;
using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>A part of a rig that is animated separately. Part 0 of every rig is "root", which has no sprite.</summary>
public sealed class RigPart
{
    public required string Name { get; init; }
    public Sprite? Sprite { get; init; }
    internal string SpriteName { get; init; } = "";

    /// <summary>Index of the parent part, -1 for the root.</summary>
    public int Parent { get; internal set; } = -1;

    /// <summary>The joint that the part rotates around, in coordinates of its drawing.</summary>
    public Vector2 Pivot { get; init; }

    /// <summary>Position of the joint relative to the joint of the parent.</summary>
    public Vector2 Offset { get; internal set; }

    /// <summary>Scale of the part's drawing relative to the rig's.</summary>
    public float Scale { get; init; } = 1;

    /// <summary>Whether the part is only drawn while a clip sets its alpha.</summary>
    public bool Hidden { get; init; }

    /// <summary>Whether the part belongs to a held item, such as a weapon.</summary>
    public bool Held { get; init; }

    /// <summary>Named points of the drawing that the part belongs to.</summary>
    public IReadOnlyDictionary<string, Vector2> Anchors { get; init; } = Sprite.NoAnchors;
}

/// <summary>A drawing that is attached to a part of another rig, such as a weapon to a hand.</summary>
public sealed record RigHold(string Name, string On, string At, float Scale, RigPart[] Parts);

/// <summary>A clip that is assigned to a certain rig.</summary>
/// <param name="Targets">Index of the part that each track animates; -1 if the rig doesn't have that part.</param>
public sealed record RigClip(ClipData Data, int[] Targets);

/// <summary>
/// A drawing that consists of parts with joints, and its animation clips. Shared by all objects that look the same.
/// Coordinates are in units of the drawing, y pointing up. The origin is the point on the ground where the rig stands. Parts
/// are in drawing order.
/// </summary>
public sealed class RigData
{
    private readonly Dictionary<string, string> _joints;
    private readonly RigHold[] _holds;
    private readonly Dictionary<string, RigClip> _clips = [];
    private readonly ConcurrentDictionary<RigData, RigData> _armed = new();
    private readonly ConcurrentDictionary<string, (int Part, Vector2 Spot)?> _anchors = new();

    internal RigData(string name, Vector2 size, Vector2 ground, RigPart[] parts, Dictionary<string, string> joints, RigHold[] holds, IEnumerable<ClipData> clips)
    {
        (Name, Size, Ground, Limbs) = (name, size, ground, parts);
        (_joints, _holds) = (joints, holds);
        foreach (var part in parts.AsSpan(1))
        {
            part.Parent = joints.TryGetValue(part.Name, out var on) ? Math.Max(0, IndexOf(on)) : 0;
            part.Offset = part.Pivot - (part.Parent == 0 ? ground : parts[part.Parent].Pivot);
        }

        Solving = SolvingOrder(parts);
        foreach (var clip in clips)
            _clips[clip.Name] = Bind(clip);
    }

    /// <summary>For example "Monster/wolf", or with a weapon "Characters/rowan+Weapons/whip".</summary>
    public string Name { get; }

    public Vector2 Size { get; }

    /// <summary>Position of the origin, from the lower left corner of the drawing.</summary>
    public Vector2 Ground { get; }

    public IReadOnlyList<RigPart> Parts => Limbs;

    internal RigPart[] Limbs { get; }

    /// <summary>Clips by name, including those of a held weapon.</summary>
    public IReadOnlyDictionary<string, RigClip> Clips => _clips;

    /// <summary>Indices of the parts, sorted so that each part comes after its parent.</summary>
    internal int[] Solving { get; }

    public int IndexOf(string part)
    {
        for (var i = 0; i < Parts.Count; i++)
            if (Parts[i].Name == part)
                return i;
        return -1;
    }

    /// <summary>
    /// Finds the part that a named point moves with, and the point's position relative to the joint of that part. If several
    /// parts cover the point, the one with the closest center is chosen. Parts of held items take precedence.
    /// </summary>
    public (int Part, Vector2 Spot)? FindAnchor(string name) => _anchors.GetOrAdd(name, static (name, rig) =>
    {
        (int, Vector2)? best = null;
        var nearest = float.MaxValue;
        foreach (var held in (bool[])[true, false])
        {
            for (var i = 0; i < rig.Limbs.Length; i++)
            {
                var part = rig.Limbs[i];
                if (part.Sprite is not { } sprite || part.Hidden || part.Held != held || !part.Anchors.TryGetValue(name, out var point))
                    continue;
                var off = Vector2.Abs(point - (sprite.Min + sprite.Max) / 2) / (sprite.Max - sprite.Min);
                if (MathF.Max(off.X, off.Y) >= nearest)
                    continue;
                nearest = MathF.Max(off.X, off.Y);
                best = (i, point - part.Pivot);
            }

            if (best != null)
                break;
        }

        return best;
    }, this);

    /// <summary>
    /// Returns this rig with a weapon in its hand. Each part of the weapon is drawn just before the part that holds it, so that
    /// the hand covers the grip. The result is cached.
    /// </summary>
    public RigData Arm(RigData weapon) => _armed.GetOrAdd(weapon, Hold);

    private RigData Hold(RigData weapon)
    {
        var list = Parts.Select(part => new RigPart
        {
            Name = part.Name,
            Sprite = part.Sprite,
            Pivot = part.Pivot,
            Scale = part.Scale,
            Hidden = part.Hidden,
            Anchors = part.Anchors,
            Parent = part.Parent,
            Offset = part.Offset,
        }).ToList();
        var parents = list.ToDictionary(part => part, part => part.Parent < 0 ? null : list[part.Parent]);

        foreach (var hold in weapon._holds)
        {
            var holder = list.Find(part => part.Name == hold.On);
            if (holder == null || !holder.Anchors.TryGetValue(hold.At, out var anchor))
            {
                Assets.Report($"{weapon.Name}: '{hold.Name}' hangs on '{hold.On}' at '{hold.At}', which {Name} does not have.");
                continue;
            }

            RigPart? grip = null;
            foreach (var drawn in hold.Parts)
            {
                var on = grip == null ? holder : weapon._joints.TryGetValue(drawn.Name, out var name) ? list.Find(part => part.Name == name) ?? grip : grip;
                var part = new RigPart
                {
                    Name = grip == null ? hold.Name : drawn.Name,
                    Sprite = drawn.Sprite,
                    Pivot = drawn.Pivot,
                    Scale = hold.Scale,
                    Hidden = drawn.Hidden,
                    Held = true,
                    Anchors = drawn.Anchors,
                    Offset = (grip == null ? anchor : drawn.Pivot) - on.Pivot,
                };
                parents[part] = on;
                list.Insert(list.IndexOf(holder), part);
                grip ??= part;
            }
        }

        foreach (var part in list)
            part.Parent = parents[part] is { } parent ? list.IndexOf(parent) : -1;
        return new RigData(this, weapon, [.. list]);
    }

    private RigData(RigData hero, RigData weapon, RigPart[] parts)
    {
        Name = $"{hero.Name}+{weapon.Name}";
        (Size, Ground, Limbs, _joints, _holds) = (hero.Size, hero.Ground, parts, hero._joints, []);
        Solving = SolvingOrder(parts);
        foreach (var clip in hero._clips.Values.Concat(weapon._clips.Values))
            _clips[clip.Data.Name] = Bind(clip.Data);
    }

    private RigClip Bind(ClipData clip) => new(clip, [.. clip.Tracks.Select(track => IndexOf(track.Part))]);

    private static int[] SolvingOrder(RigPart[] parts)
    {
        int Depth(int part) => parts[part].Parent < 0 ? 0 : 1 + Depth(parts[part].Parent);
        return [.. Enumerable.Range(0, parts.Length).OrderBy(Depth)];
    }
}
