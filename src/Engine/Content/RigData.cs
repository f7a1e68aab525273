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
    public int ParentIndex { get; internal set; } = -1;

    /// <summary>The joint that the part rotates around, in coordinates of its drawing.</summary>
    public Vector2 Pivot { get; init; }

    /// <summary>Position of the joint relative to the joint of the parent.</summary>
    public Vector2 Offset { get; internal set; }

    /// <summary>Scale of the sprite. Always 1, except for held items, which can be drawn larger or smaller.</summary>
    public float Scale { get; init; } = 1;

    /// <summary>Whether the part is only drawn while a clip sets its alpha.</summary>
    public bool IsHidden { get; init; }

    /// <summary>Whether the part belongs to a held item, such as a weapon.</summary>
    public bool IsHeld { get; init; }

    /// <summary>Named points of the whole drawing, such as "muzzle". All parts of a drawing have the same anchors.</summary>
    public IReadOnlyDictionary<string, Vector2> Anchors { get; init; } = Sprite.NoAnchors;
}

/// <summary>A drawing that is attached to a part of another rig, such as a weapon to a hand.</summary>
public sealed record RigAttachment(string Name, string PartName, string AnchorName, float Scale, RigPart[] Parts);

/// <summary>A clip whose tracks are matched to the parts of a rig.</summary>
/// <param name="PartIndices">Index of the part that each track animates; -1 if the rig doesn't have that part.</param>
public sealed record RigClip(ClipData Data, int[] PartIndices);

/// <summary>
/// A drawing that consists of parts with joints, and its animation clips. Shared by all objects that look the same.
/// Coordinates are in units of the drawing, y pointing up. The origin is the point on the ground where the rig stands. Parts
/// are in drawing order.
/// </summary>
public sealed class RigData
{
    private readonly Dictionary<string, string> _parentNames;
    private readonly RigAttachment[] _attachments;
    private readonly Dictionary<string, RigClip> _clips = [];
    private readonly ConcurrentDictionary<RigData, RigData> _rigsWithWeapon = new();
    private readonly ConcurrentDictionary<string, (int Part, Vector2 Offset)?> _anchors = new();

    internal RigData(string name, Vector2 size, Vector2 groundPoint, RigPart[] parts, Dictionary<string, string> parentNames, RigAttachment[] attachments, IEnumerable<ClipData> clips)
    {
        (Name, Size, GroundPoint, PartArray) = (name, size, groundPoint, parts);
        (_parentNames, _attachments) = (parentNames, attachments);
        foreach (var part in parts.AsSpan(1))
        {
            part.ParentIndex = parentNames.TryGetValue(part.Name, out var parentName) ? Math.Max(0, IndexOf(parentName)) : 0;
            part.Offset = part.Pivot - (part.ParentIndex == 0 ? groundPoint : parts[part.ParentIndex].Pivot);
        }

        ParentFirstOrder = SortParentsFirst(parts);
        foreach (var clip in clips)
            _clips[clip.Name] = Bind(clip);
    }

    /// <summary>For example "Monster/wolf", or with a weapon "Characters/rowan+Weapons/whip".</summary>
    public string Name { get; }

    public Vector2 Size { get; }

    /// <summary>The point on the ground where the rig stands, relative to the lower left corner of the drawing.</summary>
    public Vector2 GroundPoint { get; }

    public IReadOnlyList<RigPart> Parts => PartArray;

    internal RigPart[] PartArray { get; }

    /// <summary>Clips by name, including those of a held weapon.</summary>
    public IReadOnlyDictionary<string, RigClip> Clips => _clips;

    /// <summary>Indices of the parts, sorted so that each part comes after its parent.</summary>
    internal int[] ParentFirstOrder { get; }

    public int IndexOf(string part)
    {
        for (var i = 0; i < Parts.Count; i++)
            if (Parts[i].Name == part)
                return i;
        return -1;
    }

    /// <summary>
    /// Finds a named point, such as "muzzle", and the nearest part, with which the point moves. The offset is relative to the
    /// joint of that part. Points of held items take precedence over those of the character.
    /// </summary>
    public (int Part, Vector2 Offset)? FindAnchor(string name) => _anchors.GetOrAdd(name, static (name, rig) =>
    {
        (int, Vector2)? best = null;
        var minDistance = float.MaxValue;
        foreach (var isHeld in (bool[])[true, false])
        {
            for (var i = 0; i < rig.PartArray.Length; i++)
            {
                var part = rig.PartArray[i];
                if (part.Sprite is not { } sprite || part.IsHidden || part.IsHeld != isHeld || !part.Anchors.TryGetValue(name, out var point))
                    continue;
                var distance = Vector2.Abs(point - (sprite.Min + sprite.Max) / 2) / (sprite.Max - sprite.Min);
                if (MathF.Max(distance.X, distance.Y) >= minDistance)
                    continue;
                minDistance = MathF.Max(distance.X, distance.Y);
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
    public RigData WithWeapon(RigData weapon) => _rigsWithWeapon.GetOrAdd(weapon, AttachWeapon);

    private RigData AttachWeapon(RigData weapon)
    {
        var list = Parts.Select(part => new RigPart
        {
            Name = part.Name,
            Sprite = part.Sprite,
            Pivot = part.Pivot,
            Scale = part.Scale,
            IsHidden = part.IsHidden,
            Anchors = part.Anchors,
            ParentIndex = part.ParentIndex,
            Offset = part.Offset,
        }).ToList();
        var parents = list.ToDictionary(part => part, part => part.ParentIndex < 0 ? null : list[part.ParentIndex]);

        foreach (var attachment in weapon._attachments)
        {
            var holder = list.Find(part => part.Name == attachment.PartName);
            if (holder == null || !holder.Anchors.TryGetValue(attachment.AnchorName, out var anchor))
            {
                Assets.WarnOnce($"{weapon.Name}: can't attach '{attachment.Name}', because {Name} has no part '{attachment.PartName}' with an anchor '{attachment.AnchorName}'.");
                continue;
            }

            RigPart? weaponRoot = null;
            foreach (var attachedPart in attachment.Parts)
            {
                var parentPart = weaponRoot == null ? holder : weapon._parentNames.TryGetValue(attachedPart.Name, out var name) ? list.Find(part => part.Name == name) ?? weaponRoot : weaponRoot;
                var part = new RigPart
                {
                    Name = weaponRoot == null ? attachment.Name : attachedPart.Name,
                    Sprite = attachedPart.Sprite,
                    Pivot = attachedPart.Pivot,
                    Scale = attachment.Scale,
                    IsHidden = attachedPart.IsHidden,
                    IsHeld = true,
                    Anchors = attachedPart.Anchors,
                    Offset = (weaponRoot == null ? anchor : attachedPart.Pivot) - parentPart.Pivot,
                };
                parents[part] = parentPart;
                list.Insert(list.IndexOf(holder), part);
                weaponRoot ??= part;
            }
        }

        foreach (var part in list)
            part.ParentIndex = parents[part] is { } parent ? list.IndexOf(parent) : -1;
        return new RigData(this, weapon, [.. list]);
    }

    private RigData(RigData hero, RigData weapon, RigPart[] parts)
    {
        Name = $"{hero.Name}+{weapon.Name}";
        (Size, GroundPoint, PartArray, _parentNames, _attachments) = (hero.Size, hero.GroundPoint, parts, hero._parentNames, []);
        ParentFirstOrder = SortParentsFirst(parts);
        foreach (var clip in hero._clips.Values.Concat(weapon._clips.Values))
            _clips[clip.Data.Name] = Bind(clip.Data);
    }

    private RigClip Bind(ClipData clip) => new(clip, [.. clip.Tracks.Select(track => IndexOf(track.Part))]);

    private static int[] SortParentsFirst(RigPart[] parts)
    {
        int Depth(int part) => parts[part].ParentIndex < 0 ? 0 : 1 + Depth(parts[part].ParentIndex);
        return [.. Enumerable.Range(0, parts.Length).OrderBy(Depth)];
    }
}
