/*
 * Encrypts and decrypts one block in place, with round keys that the constructor expands from the
 * key. The static constructor fills both substitution tables first, because key expansion already
 * reads one. Encrypt applies the rounds in ascending order; Decrypt undoes each step in reverse,
 * with the inverse table and factors. A block holds exactly 4 x blockWords bytes, column by
 * column.
 */
namespace Bramwick.Core;

/// <summary>
/// Rijndael for blocks of 4 to 8 words of 32 bits. .NET only supports 4 words, which is AES. Slow, and not protected
/// against side-channel attacks. Currently unused.
/// </summary>
internal sealed class RijndaelCipher
{
    private static readonly byte[] s_sBox = new byte[256];
    private static readonly byte[] s_inverseSBox = new byte[256];

    private readonly int _columns;
    private readonly int _rounds;
    private readonly byte[] _roundKeys;

    static RijndaelCipher()
    {
        // Compute the S-box: the inverse q of each byte p in GF(2^8), followed by an affine transformation.
        byte p = 1, q = 1;
        // Tests at the end because p starts at 1, the value that also closes the cycle of 255
        // steps.
        do
        {
            p = (byte)(p ^ MultiplyByTwo(p)); // multiply by 3; the loop reaches every byte except 0 this way
            q = Multiply(q, 0xf6); // divide by 3, so that q stays the inverse of p
            var s = (byte)(q ^ byte.RotateLeft(q, 1) ^ byte.RotateLeft(q, 2) ^ byte.RotateLeft(q, 3) ^ byte.RotateLeft(q, 4) ^ 0x63);
            s_sBox[p] = s;
            s_inverseSBox[s] = p;
        }
        while (p != 1);
        // Zero has no inverse and the loop never reaches it; the affine step turns 0 into 0x63.
        s_sBox[0] = 0x63;
        s_inverseSBox[0x63] = 0;
    }

    public RijndaelCipher(ReadOnlySpan<byte> key, int blockWords)
    {
        var keyWords = key.Length / 4;
        _columns = blockWords;
        // A 32-byte key with 4-word blocks gives 8 + 6 = 14 rounds, so 15 round keys of 16 bytes:
        // 240 in total.
        _rounds = Math.Max(keyWords, blockWords) + 6;
        _roundKeys = new byte[4 * blockWords * (_rounds + 1)];
        key.CopyTo(_roundKeys);
        byte roundConstant = 1;
        Span<byte> word = stackalloc byte[4];
        for (var offset = key.Length; offset < _roundKeys.Length; offset += 4)
        {
            _roundKeys.AsSpan(offset - 4, 4).CopyTo(word);
            var wordIndex = offset / 4 % keyWords;
            // The tuple reads all four bytes before it writes any, so the rotation needs no
            // temporary copy.
            if (wordIndex == 0)
            {
                (word[0], word[1], word[2], word[3]) = ((byte)(s_sBox[word[1]] ^ roundConstant), s_sBox[word[2]], s_sBox[word[3]], s_sBox[word[0]]);
                roundConstant = MultiplyByTwo(roundConstant);
            }
            else if (keyWords > 6 && wordIndex == 4)
                SubstituteBytes(word, s_sBox);
            for (var i = 0; i < 4; i++)
                _roundKeys[offset + i] = (byte)(_roundKeys[offset + i - key.Length] ^ word[i]);
        }
    }

    public void Encrypt(Span<byte> block)
    {
        AddRoundKey(block, 0);
        for (var round = 1; round <= _rounds; round++)
        {
            SubstituteBytes(block, s_sBox);
            ShiftRows(block, 1);
            if (round < _rounds)
                MixColumns(block, 2, 3, 1, 1);
            AddRoundKey(block, round);
        }
    }

    public void Decrypt(Span<byte> block)
    {
        for (var round = _rounds; round > 0; round--)
        {
            AddRoundKey(block, round);
            // Encrypt's last round doesn't mix columns, so the first pass here skips it too.
            // Otherwise, the round key must come off before unmixing.
            if (round < _rounds)
                MixColumns(block, 14, 11, 13, 9);
            ShiftRows(block, -1);
            SubstituteBytes(block, s_inverseSBox);
        }
        AddRoundKey(block, 0);
    }

    /// <summary>
    /// XOR is its own inverse, so both directions share this. The block's length is also the stride
    /// into the round keys.
    /// </summary>
    private void AddRoundKey(Span<byte> block, int round)
    {
        for (var i = 0; i < block.Length; i++)
            block[i] ^= _roundKeys[round * block.Length + i];
    }

    private static void SubstituteBytes(Span<byte> bytes, byte[] box)
    {
        foreach (ref var value in bytes)
            value = box[value];
    }

    private void ShiftRows(Span<byte> block, int direction)
    {
        Span<byte> source = stackalloc byte[block.Length];
        block.CopyTo(source);
        for (var row = 1; row < 4; row++)
        {
            // Rows 1 to 3 shift by 1, 2, 3 columns, but by 1, 2, 4 with 7 columns and 1, 3, 4 with
            // 8. Adding _columns below keeps the index from going negative: for direction -1,
            // column 0 with shift 1 of 4 reads column 3.
            var shift = row + (_columns == 8 && row > 1 ? 1 : 0) + (_columns == 7 && row > 2 ? 1 : 0);
            for (var column = 0; column < _columns; column++)
                block[4 * column + row] = source[4 * ((column + direction * shift + _columns) % _columns) + row];
        }
    }

    /// <summary>
    /// Multiplies each column by a matrix whose rows are a, b, c, d, rotated right once more per
    /// row. Factors 14, 11, 13, 9 undo 2, 3, 1, 1.
    /// </summary>
    private static void MixColumns(Span<byte> block, byte a, byte b, byte c, byte d)
    {
        for (var offset = 0; offset < block.Length; offset += 4)
        {
            var (w, x, y, z) = (block[offset], block[offset + 1], block[offset + 2], block[offset + 3]);
            block[offset] = (byte)(Multiply(w, a) ^ Multiply(x, b) ^ Multiply(y, c) ^ Multiply(z, d));
            block[offset + 1] = (byte)(Multiply(w, d) ^ Multiply(x, a) ^ Multiply(y, b) ^ Multiply(z, c));
            block[offset + 2] = (byte)(Multiply(w, c) ^ Multiply(x, d) ^ Multiply(y, a) ^ Multiply(z, b));
            block[offset + 3] = (byte)(Multiply(w, b) ^ Multiply(x, c) ^ Multiply(y, d) ^ Multiply(z, a));
        }
    }

    /// <summary>
    /// Reduces on overflow to stay within a byte: 0x80 becomes 0x1b.
    /// </summary>
    private static byte MultiplyByTwo(byte value) => (byte)((value << 1) ^ (value >= 0x80 ? 0x1b : 0));

    /// <summary>
    /// Adds, by XOR, a doubled once per bit position of b: for b = 3, a ^ 2a.
    /// </summary>
    private static byte Multiply(byte a, byte b)
    {
        byte product = 0;
        for (; b != 0; b >>= 1, a = MultiplyByTwo(a))
            if ((b & 1) != 0)
                product ^= a;
        return product;
    }
}
