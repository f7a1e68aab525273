using System.Buffers;
using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;

namespace Bramwick.Core;

/// <summary>
/// Encrypts the data tables with AES-256-CBC. Their file format requires an all-zero IV.
/// The content builder compiles this file too, so it can't depend on other game code.
/// </summary>
public static class AesEncryption
{
    public const string DefaultContentKey = "vubatrenolqimsefowyzcagtuhprilmo";

    /// <summary>
    /// Environment variable that replaces the default key. Needs 32 characters, and the same value in the content builder
    /// and the game.
    /// </summary>
    public const string ContentKeyVariable = "EMBERWATCH_CONTENT_KEY";

    private static readonly byte[] key = Encoding.UTF8.GetBytes(
        Environment.GetEnvironmentVariable(ContentKeyVariable) is { Length: > 0 } configured ? configured : DefaultContentKey);

    private static readonly byte[] iv = new byte[16];

    private static byte[] ContentKey => key.Length == 32 ? key : throw new CryptographicException($"{ContentKeyVariable} needs 32 characters.");

    public static string Decrypt(string text) => Decrypt(Convert.FromBase64String(text), ContentKey, iv);

    /// <summary>
    /// Decrypts a Base64-encoded file. Overwrites <paramref name="base64"/>, because it decodes in place to save memory.
    /// </summary>
    public static byte[] DecryptFile(byte[] base64)
    {
        if (Base64.DecodeFromUtf8InPlace(base64, out var decodedLength) != OperationStatus.Done)
            throw new FormatException("The file is not valid Base64.");
        return DecryptBytes(base64.AsSpan(0, decodedLength), ContentKey, iv);
    }

    public static string Decrypt(byte[] ciphertext, byte[] key, byte[] iv) => Encoding.UTF8.GetString(DecryptBytes(ciphertext, key, iv));

    private static byte[] DecryptBytes(ReadOnlySpan<byte> ciphertext, byte[] key, byte[] iv)
    {
        using var aes = Aes.Create();
        aes.Key = key;
        return aes.DecryptCbc(ciphertext, iv);
    }

    public static byte[] Encrypt(string text) => Encrypt(text, ContentKey, iv);

    public static byte[] Encrypt(string plaintext, byte[] key, byte[] iv)
    {
        using var aes = Aes.Create();
        aes.Key = key;
        return aes.EncryptCbc(Encoding.UTF8.GetBytes(plaintext), iv);
    }
}
