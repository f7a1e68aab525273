namespace HVT;

/// <summary>The reasons why a player's action can fail.</summary>
public enum EPlayerError
{
    None = 0,
    _AlreadyBought = 1,
    _AlreadyReceived = 2,
    _AlreadyCompleted = 3,
    _AlreadyLearned = 4,
    _AlreadyProgressing = 5,
    _CannotRewardToday = 6,
    _MaxLevel = 7,
    _MaxRank = 8,
    _NeedLevel = 9,
    _Network = 10,
    _ShortCurrency = 11,
    _ShortGems = 12,
    _ShortGold = 13,
    _ShortKey = 14,
    _ShortScroll = 15,
    _ConditionNotCompleted = 16,
    _NotProgressing = 17,
    _NotCorrectOrderReward = 18,
    _Locked = 19,
    _Unknown = 20,
    Purchase_Processing = 21,
    IAP_UserCancel = 22,
    Ad_noAd = 23,
    Ad_limit = 24,
    Ad_network = 25,
    Ad_userCancel = 26,
    Ad_etc = 27,
    BossRaid_RequirePlayCount = 28,
    Patrol_NoBosstAd = 29,
    Patrol_NoBosstEnergy = 30,
    Mail_NoRewards = 31,
    Nickname_Short = 32,
    Nickname_Long = 33,
    Nickname_Same = 34,
    Nickname_BadWord = 35,
    Nickname_SpecialText = 36,
    EventGrowth_Premium = 37,
    Camp_Expedition_CharacterCount = 38,
    Camp_Expedition_CharacterProgressing = 39,
    Dungeon_CannotToday = 40,
    Camp_Growth_Inorder = 41,
    Camp_Growth_AlreadyLearn = 42,
    Camp_Research_InventoryFull = 43,
}

/// <summary>Handles an error. Returns false to leave it to the default handler.</summary>
public delegate bool PlayerErrorHandleDelegate(EPlayerError error);

/// <summary>Shows a toast message for each error.</summary>
public static class PlayerErrorHandler
{
    public static bool HandleError(EPlayerError error)
    {
        if (GetTextKeyOrNull(error) is not { } key)
        {
            ToastMessage.DoMessage(((int)error).ToString(), UiSound.Error);
            return false;
        }
        if (key.Length > 0)
            ToastMessage.DoMessage(LocalizationManager.GetLocalizedString(key), UiSound.Error);
        return true;
    }

    /// <summary>Localization key of the error message. Empty if the error has no message, null if the error is unknown.</summary>
    private static string? GetTextKeyOrNull(EPlayerError error) => error switch
    {
        EPlayerError.None or EPlayerError.Mail_NoRewards => "",
        EPlayerError._AlreadyBought => "toast_popup_common_alreadyBought",
        EPlayerError._AlreadyReceived => "toast_popup_common_alreadyReceived",
        EPlayerError._AlreadyCompleted => "toast_popup_common_alreadyCompleted",
        EPlayerError._AlreadyLearned => "toast_popup_common_alreadyLearned",
        EPlayerError._AlreadyProgressing => "toast_popup_common_alreadyProgressing",
        EPlayerError._CannotRewardToday => "toast_popup_common_cannotRewardToday",
        EPlayerError._MaxLevel => "toast_popup_common_maxLevel",
        EPlayerError._MaxRank => "toast_popup_common_maxRank",
        EPlayerError._NeedLevel => "toast_popup_common_need_levelup",
        EPlayerError._Network => "toast_popup_common_network",
        EPlayerError._ShortCurrency => "toast_popup_common_shortCurrency",
        EPlayerError._ShortGems => "toast_popup_common_shortGems",
        EPlayerError._ShortGold => "toast_popup_common_shortGold",
        EPlayerError._ShortKey => "toast_popup_common_shortKey",
        EPlayerError._ShortScroll => "toast_popup_common_shortScroll",
        EPlayerError._ConditionNotCompleted => "toast_popup_common_conditionNotCompleted",
        EPlayerError._NotProgressing => "toast_popup_common_noProgressing",
        EPlayerError._NotCorrectOrderReward => "toast_popup_common_claim_inorder",
        EPlayerError._Locked => "toast_popup_common_locked",
        EPlayerError._Unknown => "toast_popup_common_unknown",
        EPlayerError.Purchase_Processing or EPlayerError.IAP_UserCancel or EPlayerError.BossRaid_RequirePlayCount => "",
        EPlayerError.Ad_noAd => "toast_popup_noAd",
        EPlayerError.Ad_limit => "toast_popup_noAd_limit",
        EPlayerError.Ad_network => "toast_popup_noAd_network",
        EPlayerError.Ad_userCancel => "toast_popup_common_ad_watch_stoppped",
        EPlayerError.Ad_etc => "toast_popup_noAd_etc",
        EPlayerError.Patrol_NoBosstAd => "toast_popup_noboost_ad",
        EPlayerError.Patrol_NoBosstEnergy => "toast_popup_noboost_energy",
        EPlayerError.Nickname_Short => "toast_popup_nickname_short",
        EPlayerError.Nickname_Long => "toast_popup_nickname_long",
        EPlayerError.Nickname_Same => "toast_popup_nickname_same",
        EPlayerError.Nickname_BadWord => "toast_popup_nickname_bad_word",
        EPlayerError.Nickname_SpecialText => "toast_popup_nickname_special_text",
        EPlayerError.EventGrowth_Premium => "toast_popup_eventgrowth_premium",
        EPlayerError.Camp_Expedition_CharacterCount => "toast_popup_expedition_character_count",
        EPlayerError.Camp_Expedition_CharacterProgressing => "toast_popup_expedition_processing",
        EPlayerError.Dungeon_CannotToday => "toast_popup_dungeon_cannotToday",
        EPlayerError.Camp_Growth_Inorder => "toast_popup_camp_growth_inorder",
        EPlayerError.Camp_Growth_AlreadyLearn => "outgame_talent_upgradeall_alreadydone",
        EPlayerError.Camp_Research_InventoryFull => "toast_popup_relic_full",
        _ => null,
    };
}
