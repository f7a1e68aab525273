namespace HVT;

/// <summary>Events that the game logic sends to the UI. They have no arguments unless noted.</summary>
public enum UiEvent
{
    Ingame_UpdateSkillPoint = 0,
    Ingame_UpdateSkillBoxPoint = 1,
    Ingame_UpdateExp = 2,
    Ingame_UpdateReward = 3,
    Ingame_UpdateGold = 4,
    Ingame_UpdateResearchPoint = 5,
    UpdateCurrency = 6,
    Ingame_PlayerSwitch = 7,
    Ingame_PlayerDead = 8,
    Ingame_GameStateChanged = 9, // event arguments: previous and new EGameState
    Ingame_MonsterDead = 10,
    Equipment_Changed = 11,
    Inventory_Changed = 12,
    LevelUp = 13, // event arguments: previous and new level
    UpdateExp = 14,
    ChangeNickName = 15,
    MailChanged = 16,
    DailyMissionChanged = 17,
    ProfileChanged = 18,
    UnlockChanged = 19, // event argument: array of the newly unlocked EUnlockContent
    PurchaseProduct = 20, // event argument: the purchased ProductCache
}
