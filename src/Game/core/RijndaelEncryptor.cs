using System.Security.Cryptography;
using System.Text;

namespace Bramwick.Core;

/// <summary>
/// Encrypts local files with a password: AES-256-CBC, with a random IV in the first 16 bytes. The key derivation is weak
/// (PBKDF2 with SHA-1 and 1000 iterations), so don't use it for anything new. Currently unused.
/// </summary>
public sealed class RijndaelEncryptor(string password)
{
    private const int k_InitializationVectorLength = 16;
    private const int k_KeyLength = 32;
    private const int KeyDerivationIterations = 1000;

    private readonly string m_Password = password;

    /// <summary>Returns a stream that encrypts into <paramref name="file"/>. Closing it writes the last block.</summary>
    public Stream GetWriteStream(Stream file)
    {
        using var aes = CreateAes();
        aes.IV = RandomNumberGenerator.GetBytes(k_InitializationVectorLength);
        file.Write(aes.IV);
        return new CryptoStream(file, aes.CreateEncryptor(), CryptoStreamMode.Write);
    }

    public Stream GetReadStream(Stream file)
    {
        using var aes = CreateAes();
        var iv = new byte[k_InitializationVectorLength];
        file.ReadExactly(iv);
        aes.IV = iv;
        return new CryptoStream(file, aes.CreateDecryptor(), CryptoStreamMode.Read);
    }

    public byte[] EncryptStringToBytes(string plainText)
    {
        if (string.IsNullOrEmpty(plainText))
            throw new ArgumentNullException(nameof(plainText));
        using var aes = CreateAes();
        return aes.EncryptCbc(Encoding.UTF8.GetBytes(plainText), new byte[k_InitializationVectorLength]);
    }

    public string DecryptStringFromBytes(byte[] cipherText)
    {
        if (cipherText is not { Length: > 0 })
            throw new ArgumentNullException(nameof(cipherText));
        using var aes = CreateAes();
        return Encoding.UTF8.GetString(aes.DecryptCbc(cipherText, new byte[k_InitializationVectorLength]));
    }

    private byte[] GetPasswordBytes() => Encoding.ASCII.GetBytes(m_Password);

    private Aes CreateAes()
    {
        var aes = Aes.Create();
        aes.Key = Rfc2898DeriveBytes.Pbkdf2(
            GetPasswordBytes(), Convert.FromHexString(GameConfig.LocalFileSalt), KeyDerivationIterations, HashAlgorithmName.SHA1, k_KeyLength);
        return aes;
    }
}
