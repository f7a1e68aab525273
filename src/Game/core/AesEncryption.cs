using System.Buffers;
using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;

namespace Bramwick.Core;

/// <summary>
/// The cipher of the master tables: AES-256-CBC with an all-zero IV, which the table format fixes.
/// The content builder compiles this same file, so it must lean on nothing else of the game.
/// </summary>
public static class AesEncryption
{
    public const string DefaultContentKey = "vubatrenolqimsefowyzcagtuhprilmo";

    /// <summary>32 characters; set it for the builder and the game alike, or the tables will not open.</summary>
    public const string ContentKeyVariable = "EMBERWATCH_CONTENT_KEY";

    private static readonly byte[] key = Encoding.UTF8.GetBytes(
        Environment.GetEnvironmentVariable(ContentKeyVariable) is { Length: > 0 } configured ? configured : DefaultContentKey);

    private static readonly byte[] iv = new byte[16];

    private static byte[] ContentKey => key.Length == 32 ? key : throw new CryptographicException($"{ContentKeyVariable} needs 32 characters.");

    public static string Decrypt(string text) => Decrypt(Convert.FromBase64String(text), ContentKey, iv);

    /// <summary>Deciphers a whole file without making strings of it; the buffer is used up.</summary>
    public static byte[] DecryptFile(byte[] base64)
    {
        if (Base64.DecodeFromUtf8InPlace(base64, out var length) != OperationStatus.Done)
            throw new FormatException("The file is no Base64 text.");
        return DecryptBytes(base64.AsSpan(0, length), ContentKey, iv);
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
