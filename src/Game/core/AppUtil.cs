using System.Globalization;
using System.Security.Cryptography;
using System.Text;

namespace Bramwick.Core;

/// <summary>Short texts for numbers and names, and a small text cipher.</summary>
public static partial class AppUtil
{
    private const string UnitLetters = "ABCDEFGHIJ";

    /// <summary>Three digits and a letter for each thousand: 12.3A. Digits are cut, never rounded.</summary>
    public static string Get3NumDisplyString(float num, bool upper = false)
    {
        var a = MathF.Abs(num);
        var text = a switch
        {
            < 10f => (Math.Floor((decimal)a * 100) / 100).ToString("0.00", CultureInfo.InvariantCulture),
            < 100f => (Math.Floor((decimal)a * 10) / 10).ToString("0.0", CultureInfo.InvariantCulture),
            < 1000f => ((long)a).ToString(),
            _ => Get3NumDisplyString((long)a, upper),
        };
        return num < 0 ? "-" + text : text;
    }

    public static string Get3NumDisplyString(long gold, bool upper = false)
    {
        var text = gold.ToString();
        if (gold < 1000)
            return text;
        var left = text.Length % 3;
        var unit = UnitName(left == 0 ? text.Length / 3 - 1 : text.Length / 3);
        if (!upper)
            unit = unit.ToLowerInvariant();
        return left == 0 ? text[..3] + unit : $"{text[..left]}.{text[left..3]}{unit}";
    }

    /// <summary>A text as long as the limit is shortened too.</summary>
    public static string GetEllipsisText(string text, int max)
    {
        if (text.Length < max)
            return text;
        return max - 2 < 1 ? text[..max] : text[..(max - 2)] + "..";
    }

    /// <summary>Hides a text from a glance and no more: the key serves as IV too, so equal texts look equal.</summary>
    public static string Encrypt(string text, string key)
    {
        using var aes = Aes.Create();
        aes.Key = FitKey(key, 16);
        return Convert.ToBase64String(aes.EncryptCbc(Encoding.UTF8.GetBytes(text), aes.Key));
    }

    public static string Decrypt(string text, string key)
    {
        using var aes = Aes.Create();
        aes.Key = FitKey(key, 16);
        return Encoding.UTF8.GetString(aes.DecryptCbc(Convert.FromBase64String(text), aes.Key));
    }

    /// <summary>The key's bytes, cut or filled up with zeros.</summary>
    internal static byte[] FitKey(string key, int length)
    {
        var bytes = Encoding.UTF8.GetBytes(key);
        Array.Resize(ref bytes, length);
        return bytes;
    }

    // "", A to J, AA to AJ, BA to JJ
    private static string UnitName(int index) => index switch
    {
        0 => "",
        <= 10 => UnitLetters[index - 1].ToString(),
        _ => $"{UnitLetters[(index - 1) / 10 - 1]}{UnitLetters[(index - 1) % 10]}",
    };
}
