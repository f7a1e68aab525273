/*
 * Encrypts UTF-8 text to Base64 and back. Both directions get the cipher and the first chaining
 * block from Create, then work through the data in place, block by block, with XorInto linking
 * each block to the ciphertext before it.
 */
using System.Text;

namespace Bramwick.Core;

/// <summary>
/// Rijndael with 256-bit blocks in CBC mode. Obfuscation only: the key is also the IV, so equal texts give equal results,
/// and tampering isn't detected. Currently unused.
/// </summary>
public static class EncryptAES256
{
    private const int BlockLength = 32;

    public static string Encrypt256(string text, string key)
    {
        var cipher = Create(key, out var previous);
        var plain = Encoding.UTF8.GetBytes(text);
        // Padding is 1 to 32 bytes, each holding the padding length: 40 bytes of text get 24 bytes
        // of value 24. Text that already fills its blocks gets a whole extra block, so Decrypt256
        // can always read the length from the last byte.
        var padding = BlockLength - plain.Length % BlockLength;
        var data = new byte[plain.Length + padding];
        plain.CopyTo(data, 0);
        data.AsSpan(plain.Length).Fill((byte)padding);
        for (var offset = 0; offset < data.Length; offset += BlockLength)
        {
            var block = data.AsSpan(offset, BlockLength);
            XorInto(block, previous);
            cipher.Encrypt(block);
            block.CopyTo(previous);
        }
        return Convert.ToBase64String(data);
    }

    public static string Decrypt256(string text, string key)
    {
        var cipher = Create(key, out var previous);
        var data = Convert.FromBase64String(text);
        if (data.Length == 0 || data.Length % BlockLength != 0)
            throw new System.Security.Cryptography.CryptographicException("The length of the ciphertext is not a multiple of the block size.");
        for (var offset = 0; offset < data.Length; offset += BlockLength)
        {
            var block = data.AsSpan(offset, BlockLength);
            // Decryption overwrites the block, but the next one needs this ciphertext for its XOR,
            // so it is copied first.
            var encryptedBlock = block.ToArray();
            cipher.Decrypt(block);
            XorInto(block, previous);
            previous = encryptedBlock;
        }
        var padding = data[^1];
        // The range is checked before slicing. As the data has at least 32 bytes, the start can't
        // be negative.
        if (padding is 0 or > BlockLength || data.AsSpan(data.Length - padding).ContainsAnyExcept(padding))
            throw new System.Security.Cryptography.CryptographicException("Invalid padding: the key is wrong, or the ciphertext is damaged.");
        return Encoding.UTF8.GetString(data, 0, data.Length - padding);
    }

    private static RijndaelCipher Create(string key, out byte[] iv)
    {
        iv = AppUtil.GetKeyBytes(key, BlockLength);
        // The cipher takes the block size in 4-byte words, here 8.
        return new RijndaelCipher(iv, BlockLength / 4);
    }

    private static void XorInto(Span<byte> block, ReadOnlySpan<byte> other)
    {
        for (var i = 0; i < block.Length; i++)
            block[i] ^= other[i];
    }
}
