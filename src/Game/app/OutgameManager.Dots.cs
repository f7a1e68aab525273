namespace HVT;

public sealed partial class OutgameManager
{
    /// <summary>Dots that depend on what is in the purse, and on what costs nothing today.</summary>
    private static void RefreshDots()
    {
        if (!GameManager.Instance.IsInitialized)
            return;
        Player.Equipment.UpdateLevelUpAlert();
        Player.Character.UpdateAlert();
        AlertManager.SetAlert(eAlertType.Shop, Player.Unlock.IsContentsUnlocked(EUnlockContent.shop) && Player.Shop.HasGift());
    }
}
