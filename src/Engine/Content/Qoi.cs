using System.Buffers.Binary;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>The lossless QOI image format ("Quite OK Image") with four channels. Decoding is faster than reading from disk.</summary>
public static class Qoi
{
    private const uint Magic = 0x716f6966;
    private const int Header = 14;

    /// <param name="pixels">RGBA, top row first.</param>
    public static byte[] Encode(ReadOnlySpan<byte> pixels, int width, int height)
    {
        var data = new byte[Header + width * height * 5 + 8];
        BinaryPrimitives.WriteUInt32BigEndian(data, Magic);
        BinaryPrimitives.WriteInt32BigEndian(data.AsSpan(4), width);
        BinaryPrimitives.WriteInt32BigEndian(data.AsSpan(8), height);
        data[12] = 4;

        Span<Pixel> seenPixels = stackalloc Pixel[64];
        seenPixels.Clear();
        var last = new Pixel { A = 255 };
        var (offset, run) = (Header, 0);
        foreach (var pixel in MemoryMarshal.Cast<byte, Pixel>(pixels))
        {
            if (pixel.Value == last.Value)
            {
                if (++run < 62)
                    continue;
                data[offset++] = (byte)(0xc0 | (run - 1));
                run = 0;
                continue;
            }

            if (run > 0)
            {
                data[offset++] = (byte)(0xc0 | (run - 1));
                run = 0;
            }

            ref var slot = ref seenPixels[pixel.Hash];
            var (r, g, b) = ((sbyte)(pixel.R - last.R), (sbyte)(pixel.G - last.G), (sbyte)(pixel.B - last.B));
            var (rg, bg) = (r - g, b - g);
            if (slot.Value == pixel.Value)
            {
                data[offset++] = (byte)pixel.Hash;
            }
            else if (pixel.A != last.A)
            {
                data[offset++] = 0xff;
                (data[offset], data[offset + 1], data[offset + 2], data[offset + 3]) = (pixel.R, pixel.G, pixel.B, pixel.A);
                offset += 4;
            }
            else if (r is >= -2 and <= 1 && g is >= -2 and <= 1 && b is >= -2 and <= 1)
            {
                data[offset++] = (byte)(0x40 | (r + 2) << 4 | (g + 2) << 2 | (b + 2));
            }
            else if (g is >= -32 and <= 31 && rg is >= -8 and <= 7 && bg is >= -8 and <= 7)
            {
                data[offset++] = (byte)(0x80 | (g + 32));
                data[offset++] = (byte)((rg + 8) << 4 | (bg + 8));
            }
            else
            {
                data[offset++] = 0xfe;
                (data[offset], data[offset + 1], data[offset + 2]) = (pixel.R, pixel.G, pixel.B);
                offset += 3;
            }

            slot = pixel;
            last = pixel;
        }

        if (run > 0)
            data[offset++] = (byte)(0xc0 | (run - 1));
        data[offset + 7] = 1;
        return data[..(offset + 8)];
    }

    public static (int Width, int Height) GetSize(ReadOnlySpan<byte> data) =>
        data.Length >= Header + 8 && BinaryPrimitives.ReadUInt32BigEndian(data) == Magic
            ? (BinaryPrimitives.ReadInt32BigEndian(data[4..]), BinaryPrimitives.ReadInt32BigEndian(data[8..]))
            : throw new InvalidDataException("Not a QOI image.");

    /// <param name="output">Buffer with four bytes per pixel.</param>
    public static void Decode(ReadOnlySpan<byte> data, Span<byte> output)
    {
        var pixels = MemoryMarshal.Cast<byte, Pixel>(output);
        Span<Pixel> seenPixels = stackalloc Pixel[64];
        seenPixels.Clear();
        var last = new Pixel { A = 255 };
        var offset = Header;
        for (var i = 0; i < pixels.Length; i++)
        {
            var code = data[offset++];
            if (code >= 0xfe)
            {
                (last.R, last.G, last.B) = (data[offset], data[offset + 1], data[offset + 2]);
                offset += 3;
                if (code == 0xff)
                    last.A = data[offset++];
            }
            else if (code >= 0xc0)
            {
                var run = Math.Min(code & 0x3f, pixels.Length - 1 - i);
                pixels.Slice(i, run + 1).Fill(last);
                i += run;
                continue;
            }
            else if (code >= 0x80)
            {
                var green = (code & 0x3f) - 32;
                var secondByte = data[offset++];
                last.R = (byte)(last.R + green - 8 + (secondByte >> 4));
                last.G = (byte)(last.G + green);
                last.B = (byte)(last.B + green - 8 + (secondByte & 15));
            }
            else if (code >= 0x40)
            {
                last.R = (byte)(last.R + (code >> 4 & 3) - 2);
                last.G = (byte)(last.G + (code >> 2 & 3) - 2);
                last.B = (byte)(last.B + (code & 3) - 2);
            }
            else
            {
                pixels[i] = last = seenPixels[code];
                continue;
            }

            seenPixels[last.Hash] = last;
            pixels[i] = last;
        }
    }

    [StructLayout(LayoutKind.Explicit)]
    private struct Pixel
    {
        [FieldOffset(0)] public uint Value;
        [FieldOffset(0)] public byte R;
        [FieldOffset(1)] public byte G;
        [FieldOffset(2)] public byte B;
        [FieldOffset(3)] public byte A;

        public readonly int Hash => (R * 3 + G * 5 + B * 7 + A * 11) & 63;
    }
}
