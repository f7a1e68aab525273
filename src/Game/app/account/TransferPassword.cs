using System.Security.Cryptography;

namespace HVT;

/// <summary>With it and the player's id a guest's account can be taken back. Every account has its own, kept on the device.</summary>
internal static class TransferPassword
{
    private const string Key = "TransferPassword";
    private const int Digits = 9;

    public static string Current => Preferences.GetText(Key);

    /// <summary>Gives the account one, and a new name at the game server if the device has lost it.</summary>
    /// <returns>Whether the account can be taken back.</returns>
    public static async Task<bool> Ensure(string userId)
    {
        if (Current.Length == 0 || GameManager.Instance.GuestId.Value != userId || QelHelper.firebaseCustomToken.Length == 0)
        {
            var password = RandomNumberGenerator.GetString("0123456789", Digits);
            if (await QelHelper.SetPasswordAsync(password))
                Preferences.SetSecret(Key, password);
        }
        if (QelHelper.firebaseCustomToken.Length == 0)
            await QelHelper.RenewCustomTokenAsync(userId, Current);
        return Current.Length > 0 && QelHelper.firebaseCustomToken.Length > 0;
    }

    public static void Forget() => Preferences.Delete(Key);
}
