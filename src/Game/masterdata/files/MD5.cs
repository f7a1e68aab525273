using System.Text;

namespace Qel.Master.Crypto;

/// <summary>Makes file names of texts; it protects nothing.</summary>
public static class MD5
{
    public static byte[] Hash(string val) => System.Security.Cryptography.MD5.HashData(Encoding.UTF8.GetBytes(val));

    public static byte[] Hash(byte[] val, int offset, int count) => System.Security.Cryptography.MD5.HashData(val.AsSpan(offset, count));

    /// <summary>32 digits, upper case.</summary>
    public static string HashHex(string val) => Convert.ToHexString(Hash(val));
}
