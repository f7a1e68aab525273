namespace HVT;

/// <summary>General analytics events, such as login and purchase.</summary>
public enum AFDefaultEventType
{
    af_none = 0,
    af_app_opened = 1,
    af_complete_registration = 2,
    af_login = 3,
    af_purchase = 4,
    af_level_achieved = 5,
    af_tutorial_completion = 6,
}

/// <summary>Onboarding funnel: a new player's progress through the first chapter.</summary>
public enum NRUEventTrackingType
{
    NRU_None = 0,
    NRU_01_frist_loading = 1,
    NRU_02_tarn_login = 2,
    NRU_03_terms_agree = 3,
    NRU_04_first_stage_start = 4,
    NRU_05_first_guide_show = 5,
    NRU_06_first_skill_select_show = 6,
    NRU_07_first_skill_select_done = 7,
    NRU_08_midguard_meet = 8,
    NRU_09_midguard_kill = 9,
    NRU_10_midboss_meet = 10,
    NRU_11_midboss_kill = 11,
    NRU_12_finalguard_meet = 12,
    NRU_13_finalguard_kill = 13,
    NRU_14_finalboss_meet = 14,
    NRU_15_finalboss_kill = 15,
    NRU_16_first_stage_clear = 16,
    NRU_17_2_midboss_meet = 17,
    NRU_18_2_midboss_kill = 18,
    NRU_19_2_finalboss_meet = 19,
    NRU_20_2_finalboss_kill = 20,
    NRU_21_3_midboss_meet = 21,
    NRU_22_3_midboss_kill = 22,
    NRU_23_3_finalboss_meet = 23,
    NRU_24_3_finalboss_kill = 24,
    NRU_25_4_midboss_meet = 25,
    NRU_26_4_midboss_kill = 26,
    NRU_27_4_finalboss_meet = 27,
    NRU_28_4_finalboss_kill = 28,
}

/// <summary>Names of analytics events. "xx" in a name is replaced by the stage number.</summary>
public enum StageEventTrackingType
{
    stage_xx_1start = 1,
    stage_update = 2,
}

public enum IngameTrackingType
{
    ingame_skill_select_xx = 1,
    ingame_skill_refresh_ad = 2,
    ingame_skill_refresh_free = 3,
    ingame_skill_refresh_gem = 4,
}

public enum OutgameTrackingType
{
    outgame_guide_complete_xx = 1,
    outgame_growth_complete_xx = 2,
    outgame_patrol_normal = 3,
    outgame_patrol_boost_ad = 4,
    outgame_patrol_boost_energy = 5,
    outgame_stage_reward_xx = 6,
    outgame_mission_daily_xx = 7,
    outgame_mission_weekly_xx = 8,
    outgame_attend_xx = 9,
    outgame_attend_special_xx = 10,
    outgame_event_dailychallenge_start = 11,
    outgame_event_dailychallenge_success = 12,
    outgame_event_dailychallenge_fail = 13,
    outgame_event_goldmine_start = 14,
    outgame_event_goldmine_success = 15,
    outgame_event_goldmine_fail = 16,
    outgame_event_ruin_start = 17,
    outgame_event_ruin_success = 18,
    outgame_event_ruin_fail = 19,
    outgame_event_lab_start = 20,
    outgame_event_lab_success = 21,
    outgame_event_lab_fail = 22,
    outgame_challenge_boss_start = 23,
    outgame_challenge_survival_start_xx = 24,
    outgame_challenge_survival_success_xx = 25,
    outgame_challenge_survival_fail_xx = 26,
    camp_growth_get_xx = 27,
    camp_donation_gold = 28,
    camp_donation_gem = 29,
    camp_research_start = 30,
    camp_research_complete = 31,
    camp_research_unlock = 32,
    camp_expedition_start_xx = 33,
    camp_expedition_suceess_xx = 34,
}

public enum ShopTrackingType
{
    None = 0,
    shop_dailyshop_free_xx = 1,
    shop_dailyshop_ad_xx = 2,
    shop_dailyshop_gold_xx = 3,
    shop_dailyshop_gem_xx = 4,
    shop_characterbox_gem_xx = 5,
    shop_characterbox_5_gem_xx = 6,
    shop_rarebox_ad_xx = 7,
    shop_rarebox_gem_xx = 8,
    shop_rarebox_ticket_xx = 9,
    shop_rarebox_10_gem_xx = 10,
    shop_rarebox_10_ticket_xx = 11,
    shop_normalbox_free_xx = 12,
    shop_normalbox_ad_xx = 13,
    shop_normalbox_gem_xx = 14,
    shop_normalbox_ticket_xx = 15,
    shop_goldshop_free_xx = 16,
    shop_goldshop_ad_xx = 17,
    shop_goldshop_gem_xx = 18,
    shop_iap_start_xx = 19,
    shop_iap_success_xx = 20,
    shop_iap_fail_xx = 21,
}

public enum VideoAdTrackingType
{
    videoad_xx_start = 1,
    videoad_xx_success = 2,
    videoad_xx_fail = 3,
}
