using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;
using Newtonsoft.Json.Linq;

namespace Vey.Engine.Iap;

public static class VeyIapUtil
{
    public static VeyException BuildPurchaseException(StorePurchaseFailure reason, string? message) => reason switch
    {
        StorePurchaseFailure.UserCancelled => new VeyCancelException("User cancelled purchase"),
        StorePurchaseFailure.ExistingPurchasePending or StorePurchaseFailure.DuplicateTransaction => new VeyIapPurchasePendingException(reason, message),
        _ => new VeyIapPurchaseException(Enum.IsDefined(reason) ? reason : StorePurchaseFailure.Unknown, message),
    };

    public static string HashString(string input) => Convert.ToHexStringLower(GetHash(input));

    public static byte[] GetHash(string input) => SHA256.HashData(Encoding.UTF8.GetBytes(input));

    /// <summary>Reads the content of a receipt. The signature is not verified.</summary>
    internal static JObject ReadReceipt(string receipt) => receipt.Split('.') is [_, var content, _]
        ? JObject.Parse(Encoding.UTF8.GetString(Base64Url.DecodeFromChars(content)))
        : throw new FormatException("The receipt isn't a JSON web token.");
}
