using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Reads and writes rigs in their binary format.</summary>
internal static class RigFile
{
    public sealed record Content(Vector2 Size, Vector2 GroundPoint, RigPart[] Parts, Dictionary<string, string> ParentNames, RigAttachment[] Attachments, List<ClipData> Clips);

    public static void Write(Stream stream, Content rig)
    {
        using var file = new BinaryWriter(stream);
        ContentIndex.Write(file, rig.Size);
        ContentIndex.Write(file, rig.GroundPoint);
        Write(file, rig.Parts);

        file.Write(rig.ParentNames.Count);
        foreach (var (part, parentName) in rig.ParentNames)
        {
            file.Write(part);
            file.Write(parentName);
        }

        file.Write(rig.Attachments.Length);
        foreach (var attachment in rig.Attachments)
        {
            file.Write(attachment.Name);
            file.Write(attachment.PartName);
            file.Write(attachment.AnchorName);
            file.Write(attachment.Scale);
            Write(file, attachment.Parts);
        }

        file.Write(rig.Clips.Count);
        foreach (var clip in rig.Clips)
            Write(file, clip);
    }

    public static RigData Read(Stream stream, string name)
    {
        using var file = new BinaryReader(stream);
        var (size, groundPoint, parts) = (ContentIndex.ReadPoint(file), ContentIndex.ReadPoint(file), ReadParts(file));

        var parentNames = new Dictionary<string, string>();
        for (var count = file.ReadInt32(); count > 0; count--)
            parentNames.Add(file.ReadString(), file.ReadString());

        var attachments = new RigAttachment[file.ReadInt32()];
        for (var i = 0; i < attachments.Length; i++)
            attachments[i] = new RigAttachment(file.ReadString(), file.ReadString(), file.ReadString(), file.ReadSingle(), ReadParts(file));

        var clips = new ClipData[file.ReadInt32()];
        for (var i = 0; i < clips.Length; i++)
            clips[i] = ReadClip(file);
        return new RigData(name, size, groundPoint, parts, parentNames, attachments, clips);
    }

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

    private static RigPart[] ReadParts(BinaryReader file)
    {
        var parts = new RigPart[file.ReadInt32()];
        for (var i = 0; i < parts.Length; i++)
        {
            var (name, sprite) = (file.ReadString(), file.ReadString());
            parts[i] = new RigPart
            {
                Name = name,
                SpriteName = sprite,
                Sprite = sprite.Length == 0 ? null : Assets.FindSprite(sprite),
                Pivot = ContentIndex.ReadPoint(file),
                IsHidden = file.ReadBoolean(),
                Anchors = ContentIndex.ReadAnchors(file),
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

    private static ClipData ReadClip(BinaryReader file)
    {
        var (name, length, loop) = (file.ReadString(), file.ReadSingle(), file.ReadBoolean());
        var tracks = new ClipTrack[file.ReadInt32()];
        for (var i = 0; i < tracks.Length; i++)
        {
            var (part, property) = (file.ReadString(), (ClipProperty)file.ReadByte());
            var keys = new ClipKey[file.ReadByte()];
            for (var k = 0; k < keys.Length; k++)
                keys[k] = new ClipKey(file.ReadSingle(), file.ReadSingle(), (ClipEase)file.ReadByte());
            tracks[i] = new ClipTrack(part, property, keys);
        }

        var events = new ClipEvent[file.ReadInt32()];
        for (var i = 0; i < events.Length; i++)
            events[i] = new ClipEvent(file.ReadSingle(), file.ReadString());
        return new ClipData(name, length, loop, tracks, events);
    }
}
