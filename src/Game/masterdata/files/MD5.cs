using System.Text;

namespace Qel.Master.Crypto;

/// <summary>MD5 hashes for file names and checksums. Not for security.</summary>
public static class MD5
{
    public static byte[] Hash(string val) => System.Security.Cryptography.MD5.HashData(Encoding.UTF8.GetBytes(val));

    public static byte[] Hash(byte[] val, int offset, int count) => System.Security.Cryptography.MD5.HashData(val.AsSpan(offset, count));

    /// <summary>Returns 32 uppercase hexadecimal digits.</summary>
    public static string HashHex(string val) => Convert.ToHexString(Hash(val));
}
