namespace HVT;

public sealed partial class OutgameManager
{
    /// <summary>Dots that depend on what is in the purse.</summary>
    private static void RefreshDots()
    {
        if (!GameManager.Instance.IsInitialized)
            return;
        Player.Equipment.UpdateLevelUpAlert();
        Player.Character.UpdateAlert();
    }
}
