/*
 * Stores a rig as one flat binary sequence and rebuilds it from there. The layout is size, ground
 * point, parts, parent names, attachments and clips, and each list is preceded by its count.
 * Nothing in the stream names or delimits a field, so every writing method and its reading
 * counterpart must handle the same fields in the same order and width. Change both together and
 * write existing data again.
 */
using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Reads and writes rigs in their binary format.</summary>
internal static class RigFile
{
    /// <summary>
    /// Parts needs at least the root at index 0, because the RigData constructor links the parts
    /// from index 1 on and throws if the array is empty.
    /// </summary>
    public sealed record Content(Vector2 Size, Vector2 GroundPoint, RigPart[] Parts, Dictionary<string, string> ParentNames, RigAttachment[] Attachments, List<ClipData> Clips);

    public static void Write(Stream stream, Content rig)
    {
        // Disposing the writer also closes the caller's stream.
        using var writer = new BinaryWriter(stream);
        ContentIndex.Write(writer, rig.Size);
        ContentIndex.Write(writer, rig.GroundPoint);
        Write(writer, rig.Parts);

        // Links are stored as names, not indices. The RigData constructor resolves them, and a
        // part without an entry becomes a child of the root.
        writer.Write(rig.ParentNames.Count);
        foreach (var (part, parentName) in rig.ParentNames)
        {
            writer.Write(part);
            writer.Write(parentName);
        }

        writer.Write(rig.Attachments.Length);
        foreach (var attachment in rig.Attachments)
        {
            writer.Write(attachment.Name);
            writer.Write(attachment.PartName);
            writer.Write(attachment.AnchorName);
            writer.Write(attachment.Scale);
            Write(writer, attachment.Parts);
        }

        writer.Write(rig.Clips.Count);
        foreach (var clip in rig.Clips)
            Write(writer, clip);
    }

    public static RigData Read(Stream stream, string name)
    {
        using var reader = new BinaryReader(stream);
        // Tuple elements are evaluated from left to right, so their order here is the order in the
        // stream.
        var (size, groundPoint, parts) = (ContentIndex.ReadPoint(reader), ContentIndex.ReadPoint(reader), ReadParts(reader));

        var parentNames = new Dictionary<string, string>();
        // Add throws if a part is listed twice.
        for (var count = reader.ReadInt32(); count > 0; count--)
            parentNames.Add(reader.ReadString(), reader.ReadString());

        var attachments = new RigAttachment[reader.ReadInt32()];
        for (var i = 0; i < attachments.Length; i++)
            attachments[i] = new RigAttachment(reader.ReadString(), reader.ReadString(), reader.ReadString(), reader.ReadSingle(), ReadParts(reader));

        var clips = new ClipData[reader.ReadInt32()];
        for (var i = 0; i < clips.Length; i++)
            clips[i] = ReadClip(reader);
        return new RigData(name, size, groundPoint, parts, parentNames, attachments, clips);
    }

    /// <summary>
    /// ParentIndex and Offset are left out because RigData derives them from parent names and
    /// pivots. Scale isn't stored either; held items get theirs from the attachment.
    /// </summary>
    private static void Write(BinaryWriter file, RigPart[] parts)
    {
        file.Write(parts.Length);
        foreach (var part in parts)
        {
            file.Write(part.Name);
            file.Write(part.SpriteName);
            ContentIndex.Write(file, part.Pivot);
            file.Write(part.IsHidden);
            ContentIndex.Write(file, part.Anchors);
        }
    }

    private static RigPart[] ReadParts(BinaryReader reader)
    {
        var parts = new RigPart[reader.ReadInt32()];
        for (var i = 0; i < parts.Length; i++)
        {
            // An empty sprite name means a part without a sprite, such as the root. The
            // initializers below read from the stream too, so reordering them breaks the format.
            var (name, sprite) = (reader.ReadString(), reader.ReadString());
            parts[i] = new RigPart
            {
                Name = name,
                SpriteName = sprite,
                Sprite = sprite.Length == 0 ? null : Assets.FindSprite(sprite),
                Pivot = ContentIndex.ReadPoint(reader),
                IsHidden = reader.ReadBoolean(),
                Anchors = ContentIndex.ReadAnchors(reader),
            };
        }

        return parts;
    }

    private static void Write(BinaryWriter file, ClipData clip)
    {
        file.Write(clip.Name);
        file.Write(clip.Length);
        file.Write(clip.Loop);
        file.Write(clip.Tracks.Length);
        foreach (var track in clip.Tracks)
        {
            file.Write(track.Part);
            file.Write((byte)track.Property);
            // The count is a single byte, which limits a track to 255 keyframes.
            file.Write((byte)track.Keys.Length);
            foreach (var key in track.Keys)
            {
                file.Write(key.Time);
                file.Write(key.Value);
                file.Write((byte)key.Ease);
            }
        }

        file.Write(clip.Events.Length);
        foreach (var item in clip.Events)
        {
            file.Write(item.Time);
            file.Write(item.Name);
        }
    }

    private static ClipData ReadClip(BinaryReader reader)
    {
        var (name, length, loop) = (reader.ReadString(), reader.ReadSingle(), reader.ReadBoolean());
        var tracks = new ClipTrack[reader.ReadInt32()];
        for (var i = 0; i < tracks.Length; i++)
        {
            var (part, property) = (reader.ReadString(), (ClipProperty)reader.ReadByte());
            var keys = new Keyframe[reader.ReadByte()];
            // Each keyframe takes 9 bytes: two floats and the easing byte. Three keyframes
            // therefore take 27.
            for (var k = 0; k < keys.Length; k++)
                keys[k] = new Keyframe(reader.ReadSingle(), reader.ReadSingle(), (ClipEase)reader.ReadByte());
            tracks[i] = new ClipTrack(part, property, keys);
        }

        var events = new ClipEvent[reader.ReadInt32()];
        for (var i = 0; i < events.Length; i++)
            events[i] = new ClipEvent(reader.ReadSingle(), reader.ReadString());
        return new ClipData(name, length, loop, tracks, events);
    }
}
