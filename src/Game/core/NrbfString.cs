using System.Text;

namespace Bramwick.Core;

/// <summary>
/// File format of a saved battle: one string in the .NET binary serialization format (MS-NRBF). Only reads this layout
/// and rejects everything else, because deserializing arbitrary objects would be unsafe.
/// </summary>
internal static class NrbfString
{
    // stream header (root ID 1, header ID -1, version 1.0), then the start of a string record with ID 1
    private static readonly byte[] s_header = [0, 1, 0, 0, 0, 0xff, 0xff, 0xff, 0xff, 1, 0, 0, 0, 0, 0, 0, 0, 6, 1, 0, 0, 0];
    private const byte End = 11;
    private static readonly UTF8Encoding s_strictUtf8 = new(false, throwOnInvalidBytes: true);

    public static byte[] Write(string text)
    {
        using var stream = new MemoryStream();
        using var writer = new BinaryWriter(stream);
        writer.Write(s_header);
        writer.Write(text); // UTF-8, prefixed with its length as a 7-bit encoded integer
        writer.Write(End);
        return stream.ToArray();
    }

    public static string Read(byte[] file)
    {
        if (!file.AsSpan().StartsWith(s_header))
            throw new InvalidDataException("Not a saved string.");
        using var reader = new BinaryReader(new MemoryStream(file, s_header.Length, file.Length - s_header.Length));
        try
        {
            var length = reader.Read7BitEncodedInt();
            var textStart = s_header.Length + (int)reader.BaseStream.Position;
            if (length != file.Length - textStart - 1 || file[^1] != End)
                throw new InvalidDataException("The saved string has the wrong length.");
            return s_strictUtf8.GetString(file, textStart, length);
        }
        catch (Exception error) when (error is EndOfStreamException or FormatException or DecoderFallbackException)
        {
            throw new InvalidDataException("The saved string is damaged.", error);
        }
    }
}
