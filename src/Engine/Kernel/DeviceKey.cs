using System.Security.Cryptography;
using System.Text;

namespace Emberwatch.Engine;

/// <summary>Encrypts strings with a key that is stored on this device and that only the current user can read.</summary>
internal static class DeviceKey
{
    private const string FileName = "preferences.key";
    private const int KeySize = 32;
    private const int NonceSize = 12;
    private const int TagSize = 16;

    private static byte[]? s_temporaryKey;

    /// <summary>Whether the key file can't be read. A temporary key replaces it, so new secrets are lost at the next start.</summary>
    public static bool IsUnreadable => s_temporaryKey is not null;

    /// <param name="name">Associated data: the string can only be decrypted with the same name.</param>
    public static string Encrypt(string text, string name)
    {
        var plaintext = Encoding.UTF8.GetBytes(text);
        var box = new byte[NonceSize + TagSize + plaintext.Length];
        RandomNumberGenerator.Fill(box.AsSpan(0, NonceSize));
        using var cipher = new AesGcm(ReadKey() ?? CreateKey(), TagSize);
        cipher.Encrypt(box.AsSpan(0, NonceSize), plaintext, box.AsSpan(NonceSize + TagSize), box.AsSpan(NonceSize, TagSize), Encoding.UTF8.GetBytes(name));
        return Convert.ToBase64String(box);
    }

    /// <summary>
    /// Decrypts a string. Returns null if it was encrypted with another key or under another name, or if the data is damaged.
    /// </summary>
    public static string? Decrypt(string encrypted, string name)
    {
        var box = new byte[encrypted.Length];
        if (!Convert.TryFromBase64String(encrypted, box, out var length) || length < NonceSize + TagSize || ReadKey() is not { } key)
            return null;
        var plaintext = new byte[length - NonceSize - TagSize];
        using var cipher = new AesGcm(key, TagSize);
        try
        {
            cipher.Decrypt(box.AsSpan(0, NonceSize), box.AsSpan(NonceSize + TagSize, plaintext.Length), box.AsSpan(NonceSize, TagSize), plaintext, Encoding.UTF8.GetBytes(name));
            return Encoding.UTF8.GetString(plaintext);
        }
        catch (CryptographicException)
        {
            return null;
        }
    }

    private static byte[]? ReadKey()
    {
        var path = Storage.GetPath(FileName);
        try
        {
            var key = File.Exists(path) && File.ReadAllBytes(path) is { Length: KeySize } content ? content : null;
            s_temporaryKey = null;
            return key;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            if (s_temporaryKey is null)
                Log.Error("Preferences", $"{path} can't be read: {error.Message}");
            return s_temporaryKey ??= RandomNumberGenerator.GetBytes(KeySize);
        }
    }

    private static byte[] CreateKey()
    {
        var key = RandomNumberGenerator.GetBytes(KeySize);
        Storage.WriteAtomic(Storage.GetPath(FileName), key, ownerOnly: true);
        return key;
    }
}
