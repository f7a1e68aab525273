using System.Buffers.Binary;
using System.Security.Cryptography;

namespace Emberwatch.Server.Persistence;

/// <summary>A snapshot of the whole database, stored with a checksum.</summary>
/// <param name="Changes">Number of committed transactions that the snapshot contains.</param>
internal sealed record SafeCopy(byte[] Image, long Changes, DateTimeOffset Saved)
{
    private const int Tail = 2 * sizeof(long) + SHA256.HashSizeInBytes;

    /// <summary>Reads a copy and verifies it. Throws if the file exists, but can't be opened now.</summary>
    public static Found Read(string path, out SafeCopy? copy)
    {
        copy = null;
        byte[] file;
        try
        {
            file = File.ReadAllBytes(path);
        }
        catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException)
        {
            return Found.Nothing;
        }
        if (file.Length == 0)
            return Found.Nothing;
        if (file.Length < Tail || !SHA256.HashData(file.AsSpan(..^SHA256.HashSizeInBytes)).AsSpan().SequenceEqual(file.AsSpan(^SHA256.HashSizeInBytes..)))
            return Found.Damaged;
        var tail = file.AsSpan(^Tail..);
        var found = new SafeCopy(file[..^Tail], BinaryPrimitives.ReadInt64LittleEndian(tail),
            DateTimeOffset.FromUnixTimeMilliseconds(BinaryPrimitives.ReadInt64LittleEndian(tail[sizeof(long)..])));
        copy = Salvage.From(found);
        return copy == found ? Found.Whole : copy is null ? Found.Damaged : Found.Torn;
    }

    public void Write(string path)
    {
        var file = new byte[Image.Length + Tail];
        Image.CopyTo(file, 0);
        var tail = file.AsSpan(^Tail..);
        BinaryPrimitives.WriteInt64LittleEndian(tail, Changes);
        BinaryPrimitives.WriteInt64LittleEndian(tail[sizeof(long)..], Saved.ToUnixTimeMilliseconds());
        SHA256.HashData(file.AsSpan(..^SHA256.HashSizeInBytes), file.AsSpan(^SHA256.HashSizeInBytes..));
        PrivateFiles.Write(path, file);
    }
}
