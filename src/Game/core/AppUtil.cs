using System.Security.Cryptography;
using System.Text;

namespace Bramwick.Core;

/// <summary>Abbreviates numbers, truncates text, and obfuscates strings.</summary>
public static partial class AppUtil
{
    private const string UnitLetters = "ABCDEFGHIJ";

    /// <summary>
    /// Abbreviates a number to three digits and a letter for the power of 1000: 12,345 becomes "12.3a". Truncates,
    /// never rounds.
    /// </summary>
    public static string Get3NumDisplyString(float num, bool useUpperCase = false)
    {
        var a = MathF.Abs(num);
        var text = a switch
        {
            < 10f => (Math.Floor((decimal)a * 100) / 100).ToString("0.00"),
            < 100f => (Math.Floor((decimal)a * 10) / 10).ToString("0.0"),
            < 1000f => ((long)a).ToString(),
            _ => Get3NumDisplyString((long)a, useUpperCase),
        };
        return num < 0 ? "-" + text : text;
    }

    public static string Get3NumDisplyString(long gold, bool useUpperCase = false)
    {
        var text = gold.ToString();
        if (gold < 1000)
            return text;
        var left = text.Length % 3;
        var unit = GetUnitSuffix(left == 0 ? text.Length / 3 - 1 : text.Length / 3);
        if (!useUpperCase)
            unit = unit.ToLowerInvariant();
        return left == 0 ? text[..3] + unit : $"{text[..left]}.{text[left..3]}{unit}";
    }

    /// <summary>Truncates text that has <paramref name="max"/> characters or more, and appends "..".</summary>
    public static string GetEllipsisText(string text, int max)
    {
        if (text.Length < max)
            return text;
        return max - 2 < 1 ? text[..max] : text[..(max - 2)] + "..";
    }

    /// <summary>Obfuscation only, not secure: the key is also the IV, so equal texts give equal results.</summary>
    public static string Encrypt(string text, string key)
    {
        using var aes = Aes.Create();
        aes.Key = GetKeyBytes(key, 16);
        return Convert.ToBase64String(aes.EncryptCbc(Encoding.UTF8.GetBytes(text), aes.Key));
    }

    public static string Decrypt(string text, string key)
    {
        using var aes = Aes.Create();
        aes.Key = GetKeyBytes(key, 16);
        return Encoding.UTF8.GetString(aes.DecryptCbc(Convert.FromBase64String(text), aes.Key));
    }

    /// <summary>The UTF-8 bytes of the key, truncated or zero-padded to the given length.</summary>
    internal static byte[] GetKeyBytes(string key, int length)
    {
        var bytes = Encoding.UTF8.GetBytes(key);
        Array.Resize(ref bytes, length);
        return bytes;
    }

    // Letters for powers of 1000: none, A to J, AA to AJ, BA to BJ and so on, up to JJ.
    private static string GetUnitSuffix(int index) => index switch
    {
        0 => "",
        <= 10 => UnitLetters[index - 1].ToString(),
        _ => $"{UnitLetters[(index - 1) / 10 - 1]}{UnitLetters[(index - 1) % 10]}",
    };
}
