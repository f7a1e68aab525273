using System.Security.Cryptography;

namespace HVT;

/// <summary>The password that, together with the player id, recovers a guest account. Stored on the device.</summary>
internal static class TransferPassword
{
    private const string Key = "TransferPassword";
    private const int DigitCount = 9;

    public static string Current => Preferences.GetText(Key);

    /// <summary>Creates a transfer password if the account has none, and a new custom token if the device has lost it.</summary>
    /// <returns>Whether the account can be recovered.</returns>
    public static async Task<bool> EnsureExistsAsync(string userId)
    {
        if (Current.Length == 0 || GameManager.Instance.GuestId.Value != userId || QelHelper.firebaseCustomToken.Length == 0)
        {
            var password = RandomNumberGenerator.GetString("0123456789", DigitCount);
            if (await QelHelper.SetPasswordAsync(password))
                Preferences.SetSecret(Key, password);
        }
        if (QelHelper.firebaseCustomToken.Length == 0)
            await QelHelper.RenewCustomTokenAsync(userId, Current);
        return Current.Length > 0 && QelHelper.firebaseCustomToken.Length > 0;
    }

    public static void Delete() => Preferences.Delete(Key);
}
