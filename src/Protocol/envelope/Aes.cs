using System.Security.Cryptography;
using SystemAes = System.Security.Cryptography.Aes;

namespace Qel.Network.Crypto;

/// <summary>AES with a separate key and initialization vector for each message. Thread-safe.</summary>
public sealed class Aes
{
    private readonly SystemAes _aesManaged;

    public Aes(CipherMode mode, PaddingMode padding, int keySize)
    {
        _aesManaged = SystemAes.Create();
        _aesManaged.Mode = mode;
        _aesManaged.Padding = padding;
        _aesManaged.KeySize = keySize;
    }

    public byte[] Encrypt(byte[] plain, byte[] key, byte[] iv)
    {
        using var transform = _aesManaged.CreateEncryptor(key, iv);
        return transform.TransformFinalBlock(plain, 0, plain.Length);
    }

    public byte[] Decrypt(byte[] cipher, int offset, int length, byte[] key, byte[] iv)
    {
        using var transform = _aesManaged.CreateDecryptor(key, iv);
        return transform.TransformFinalBlock(cipher, offset, length);
    }
}
