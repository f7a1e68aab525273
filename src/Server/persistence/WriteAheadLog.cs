using System.Buffers.Binary;

namespace Emberwatch.Server.Persistence;

/// <summary>
/// Checks SQLite's write-ahead log for damage. SQLite silently discards everything after a damaged frame, even committed
/// transactions. File format: sqlite.org/fileformat2.html, chapter 4.
/// </summary>
internal static class WriteAheadLog
{
    private const int Header = 32;
    private const int FrameHeader = 24;

    /// <summary>Whether the log contains a committed transaction that can't be read.</summary>
    public static bool IsBroken(string path) => Read(path, FileShare.Read).IsBroken;

    /// <summary>Reads the log. Also returns the number of intact transactions, and the pages that they have written.</summary>
    /// <param name="share">Has to allow writing while SQLite uses the log.</param>
    public static (bool IsBroken, HashSet<int> Pages, int Transactions) Read(string path, FileShare share = FileShare.ReadWrite)
    {
        var (pages, open, transactions) = (new HashSet<int>(), new List<int>(), 0);
        if (!File.Exists(path))
            return (false, pages, 0);
        using var file = new FileStream(path, FileMode.Open, FileAccess.Read, share);
        var bytes = new byte[file.Length];
        file.ReadExactly(bytes);
        ReadOnlySpan<byte> log = bytes;
        if (log.Length <= Header)
            return (false, pages, 0);
        var isBigEndian = (log[3] & 1) != 0;
        var size = BinaryPrimitives.ReadInt32BigEndian(log[8..]);
        var sums = Add((0, 0), log[..24], isBigEndian);
        if (size < 512 || sums != Sums(log[24..]))
            return (true, pages, 0);
        for (var at = Header; log.Length - at >= FrameHeader + size; at += FrameHeader + size)
        {
            var frame = log.Slice(at, FrameHeader + size);
            sums = Add(Add(sums, frame[..8], isBigEndian), frame[FrameHeader..], isBigEndian);
            if (sums != Sums(frame[16..]))
                return (HoldsMore(log, at, size), pages, transactions);
            open.Add(BinaryPrimitives.ReadInt32BigEndian(frame));
            if (BinaryPrimitives.ReadInt32BigEndian(frame[4..]) == 0)
                continue;
            pages.UnionWith(open);
            open.Clear();
            transactions++;
        }
        return (false, pages, transactions);
    }

    /// <summary>
    /// Whether a committed transaction follows a damaged frame. Ignores frames of an earlier log, and of a transaction that was
    /// never committed.
    /// </summary>
    private static bool HoldsMore(ReadOnlySpan<byte> log, int from, int size)
    {
        for (var at = from; log.Length - at >= FrameHeader; at += FrameHeader + size)
            if (log.Slice(at + 8, 8).SequenceEqual(log.Slice(16, 8)) && BinaryPrimitives.ReadInt32BigEndian(log[(at + 4)..]) != 0)
                return true;
        return false;
    }

    private static (uint, uint) Sums(ReadOnlySpan<byte> at) => (BinaryPrimitives.ReadUInt32BigEndian(at), BinaryPrimitives.ReadUInt32BigEndian(at[4..]));

    private static (uint, uint) Add((uint A, uint B) sums, ReadOnlySpan<byte> bytes, bool isBigEndian)
    {
        for (; bytes.Length >= 8; bytes = bytes[8..])
        {
            var (a, b) = isBigEndian ? Sums(bytes) : (BinaryPrimitives.ReadUInt32LittleEndian(bytes), BinaryPrimitives.ReadUInt32LittleEndian(bytes[4..]));
            sums.A += a + sums.B;
            sums.B += b + sums.A;
        }
        return sums;
    }
}
