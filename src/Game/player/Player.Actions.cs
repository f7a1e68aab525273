namespace HVT;

public static partial class Player
{
    /// <summary>Handles errors that the caller doesn't handle itself.</summary>
    public static PlayerErrorHandleDelegate DefaultErrorHandler { get; private set; } = PlayerErrorHandler.HandleError;

    public static bool IsRegNationKR => GetNation_Tarn().Equals("kr", StringComparison.OrdinalIgnoreCase);

    public static bool IsRegNationJapan => GetNation_Tarn().Equals("jp", StringComparison.OrdinalIgnoreCase);

    /// <summary>Country in which the platform account was registered; empty without an account.</summary>
    public static string GetNation_Tarn() => QelHelper.tarnLoginInfo?.tarn_RegNation ?? "";

    public static void SetDefaultErrorHandler(PlayerErrorHandleDelegate handler) => DefaultErrorHandler = handler;

    public static void HandleError(EPlayerError error, PlayerErrorHandleDelegate? handler = null)
    {
        if (handler?.Invoke(error) != true)
            DefaultErrorHandler(error);
    }

    /// <summary>Reports why an action failed. Always returns false, so that the action can return the result.</summary>
    public static bool FailWith(EPlayerError error, PlayerErrorHandleDelegate? handler = null)
    {
        HandleError(error, handler);
        return false;
    }

    /// <summary>
    /// Reports why an action failed. Always returns null, so that an action that returns rewards can return the result.
    /// </summary>
    public static List<ItemData>? FailWithNull(EPlayerError error)
    {
        HandleError(error);
        return null;
    }

    public static void Add(ItemData[] items) => Add(items.ToList());

    /// <summary>
    /// Grants currencies and equipment. The caller has to save. An equipment entry gives one item, whatever its amount. Items
    /// that exist only in battle are ignored.
    /// </summary>
    [System.Runtime.CompilerServices.OverloadResolutionPriority(1)]
    public static void Add(List<ItemData> items)
    {
        var currencies = items.FindAll(static item => item.type == EItemType.Currency);
        if (currencies.Count > 0 || items.Count == 0)
            Currency.Add(currencies);
        var pieces = items.FindAll(static item => item.type == EItemType.Equip);
        if (pieces.Count > 0)
            Equipment.AddItemsToInventory(pieces.ConvertAll(static piece => new EquipmentData(piece.key)));
    }

    /// <summary>Updates the notification dots of a lobby feature.</summary>
    public static void UpdateContentAlert(EUnlockContent content)
    {
        switch (content)
        {
            case EUnlockContent.shop:
                Shop.UpdateAlert();
                break;
            case EUnlockContent.equipment:
                Equipment.UpdateHighTierAlert();
                Equipment.UpdateLevelUpAlert();
                Equipment.UpdateMergeAlert();
                break;
            case EUnlockContent.challenge:
                Challenge_BossRaid.UpdateAlert();
                Challenge_Survival.UpdateAlert();
                break;
            case EUnlockContent.daily_mission:
                DailyMission.UpdateAlert();
                break;
            case EUnlockContent.daily_attend or EUnlockContent.daily_attendWelcome:
                DailyAttendance.UpdateAlert();
                break;
            case EUnlockContent.stage_reward:
                Stage.UpdateAlert();
                break;
            case EUnlockContent.patrol:
                Patrol.UpdateAlert();
                break;
            case EUnlockContent.daily_event:
                EventDungeon.UpdateAlert();
                break;
            case EUnlockContent.camp:
                Camp_Growth.UpdateAlert();
                Camp_Research.UpdateAlert();
                break;
            case EUnlockContent.camp_growth:
                Camp_Growth.UpdateAlert();
                break;
            case EUnlockContent.camp_research:
                Camp_Research.UpdateAlert();
                break;
        }
    }
}
