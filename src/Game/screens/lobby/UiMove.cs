namespace HVT;

/// <summary>Opens the screen that a mission or challenge links to.</summary>
public static class UiMove
{
    /// <summary>Opens a screen by its name in the data tables, such as "openui_patrol". Ignores unknown names.</summary>
    public static void DoMove(string moveType)
    {
        if (Enum.TryParse<eUiMoveType>(moveType, out var parsedType))
            DoMove(parsedType);
    }

    public static void DoMove(eUiMoveType? moveType)
    {
        switch (moveType)
        {
            case eUiMoveType.openui_patrol:
                if (OpenTab(Canvas_Bottom.EBottomTab.World, EUnlockContent.patrol))
                    UiManager.Add<Canvas_Patrol>();
                break;
            case eUiMoveType.openui_world:
                OpenTab(Canvas_Bottom.EBottomTab.World, EUnlockContent.none);
                break;
            case eUiMoveType.openui_shop_acc or eUiMoveType.openui_shop_daily or eUiMoveType.openui_shop_special:
                if (OpenTab(Canvas_Bottom.EBottomTab.Shop, EUnlockContent.shop) && moveType == eUiMoveType.openui_shop_daily)
                    UiManager.Get<Canvas_Shop>().SetScroll(EProductCategory.Shop_Daily, 0); // scroll down to the daily products, which are below the offers and loot boxes
                break;
            case eUiMoveType.openui_equipment:
                OpenTab(Canvas_Bottom.EBottomTab.Gear, EUnlockContent.equipment);
                break;
            case eUiMoveType.openui_myroom:
                OpenTab(Canvas_Bottom.EBottomTab.MyRoom, EUnlockContent.camp);
                break;
            case eUiMoveType.openui_energy:
                UiManager.Add<Canvas_BuyEnergy>();
                break;
            case eUiMoveType.openui_challenge_bossRaid when Player.Challenge_BossRaid.CurrentSeasonCache is null:
                ToastMessageUtil.DoMessageByKey("outgame_challenge_bossraid_season_not_exist");
                break;
            case eUiMoveType.openui_challenge_bossRaid:
                UiManager.Add<Canvas_Challenge_BossRaid>();
                break;
            case eUiMoveType.openui_challenge_survival:
                UiManager.Add<Canvas_Challenge_Survival>();
                break;
        }
    }

    /// <summary>Opens a tab. If its feature is locked, tells the player when it unlocks, and returns false.</summary>
    private static bool OpenTab(Canvas_Bottom.EBottomTab tab, EUnlockContent content)
    {
        if (!Player.Unlock.IsContentsUnlocked(content))
        {
            ToastMessageUtil.DoMessage_Locked(content);
            return false;
        }
        UiManager.Clear();
        UiManager.Get<Canvas_Bottom>().SelectTab(tab);
        return true;
    }
}
