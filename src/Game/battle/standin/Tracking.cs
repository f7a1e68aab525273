/*
 * Defines the events that a battle can report and the manager that receives them. The Send methods
 * have empty bodies, so calling them changes nothing.
 */
namespace HVT;

/// <summary>
/// The explicit values keep each number fixed when members are added or reordered.
/// </summary>
public enum StageEventTrackingType
{
    stage_xx_1start = 1,
    stage_update = 2,
}

public enum IngameTrackingType
{
    ingame_skill_refresh_ad = 2,
    ingame_skill_refresh_free = 3,
    ingame_skill_refresh_gem = 4,
}

public enum AFDefaultEventType
{
    af_tutorial_completion = 6,
}

/// <summary>
/// The number in each name is also its value, e.g. NRU_16_first_stage_clear is 16.
/// </summary>
public enum NRUEventTrackingType
{
    NRU_06_first_skill_select_show = 6,
    NRU_07_first_skill_select_done = 7,
    NRU_08_midguard_meet = 8,
    NRU_16_first_stage_clear = 16,
    NRU_17_2_midboss_meet = 17,
    NRU_21_3_midboss_meet = 21,
    NRU_25_4_midboss_meet = 25,
}

/// <summary>Listens to what the makers would like to count. Nobody counts yet.</summary>
public sealed class TrackingEventManager : Singleton<TrackingEventManager>
{
    public void SendTrackingEventStage(StageEventTrackingType type, int stageKey, string what, int damage, int maxHp) { }

    public void SendTrackingEventNRU(NRUEventTrackingType type) { }

    public void SendTrackingEventDefault(AFDefaultEventType type) { }

    public void SendTrackingEventIngame(IngameTrackingType type, string text, int value) { }
}
