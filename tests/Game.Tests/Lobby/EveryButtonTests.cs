using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Presses every button of the lobby. Each must change the UI, cause an error message or load another scene.</summary>
public sealed class EveryButtonTests : LobbyTestBase
{
    private const float MaxResponseTime = 0.5f; // seconds until a button must have had an effect

    /// <summary>Buttons that intentionally do nothing: they are already selected or look disabled.</summary>
    private static readonly string[] s_inactiveButtons =
    [
        "btn_daily/enableButton", "btn_weekly/enableButton", "Canvas_GameGuide/panel/Row/buttons1", "Canvas_AccessoryMerge/Object/Row/target",
        "btnUsing", "btnLock", "rewardSlot_left", "rewardSlot_center", "rewardSlot_right",
        "Canvas_Challenge_CharacterSelect/Row/Object/main", "Canvas_Challenge_CharacterSelect/Row/Object/sub1", "Canvas_Challenge_CharacterSelect/Row/Object/sub2",
        "btn_tap_levelDown/enableButton", "btn_selectMain/disableButton",
    ];

    /// <summary>Buttons for real-money purchases, which need a store.</summary>
    private static readonly string[] s_storeButtons = ["btn_Buy", "btn_OK"];

    public EveryButtonTests()
    {
        Player.Stage.HandleNormalGameEnd(41012, win: true, EBossType.FinalBoss);
        AddCurrency(Gold, 1_000_000);
        AddCurrency(Gem, 10_000);
    }

    /// <summary>
    /// All screens, each with an action that opens it. The settings and the battle pass are missing, because their buttons call
    /// services that don't run in this test.
    /// </summary>
    public static TheoryData<string, Action> Screens { get; } = new()
    {
        { "world map", static () => { } },
        { "menu", static () => UiManager.Get<Canvas_World>().objHamburger.Show() },
        { "chapters", static () => UiManager.Add<Canvas_ChapterList>().SetChapter(1) },
        { "guide", static () => UiManager.Add<Canvas_GameGuide>() },
        { "news", static () => UiManager.Add<Canvas_Noti>() },
        { "languages", static () => UiManager.Add<Canvas_Language>() },
        { "profile", static () => UiManager.Add<Canvas_Profile>() },
        { "nickname", static () => UiManager.Add<Canvas_ChangeNickName>() },
        { "challenges", static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.Challenge) },
        { "boss raid", static () => UiManager.Add<Canvas_Challenge_BossRaid>() },
        { "survival", static () => UiManager.Add<Canvas_Challenge_Survival>() },
        { "party selection", static () => UiManager.Add<Canvas_Challenge_CharacterSelect>() },
        { "dungeons", static () => UiManager.Add<Canvas_DailyEventDungeon>() },
        { "raid shop", static () => UiManager.Add<Canvas_Challenge_BossRaidShop>() },
        { "raid ranking", static () => UiManager.Add<Canvas_Challenge_BossRaidRank>() },
        { "energy", static () => UiManager.Add<Canvas_BuyEnergy>() },
        { "gear", static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.Gear) },
        { "gear description", static () => UiManager.Add<Canvas_EquipDescription>().Setup(AnyGear) },
        { "level reset", static () => UiManager.Add<Canvas_EquipLevelDown>().Setup(AnyGear, Canvas_EquipLevelDown.ELevelDownState.LevelDown) },
        { "heroes", static () => UiManager.Add<Canvas_CharacterMain>().Setup() },
        { "shop", static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.Shop) },
        { "package", static () => UiManager.Add<Canvas_Package1>().Setup(260001) },
        { "merge", static () => UiManager.Add<Canvas_EquipMerge>() },
        { "bag", static () => UiManager.Add<Canvas_Bag>() },
        { "daily missions", static () => UiManager.Add<Canvas_DailyMission>() },
        { "weekly missions", static () => UiManager.Add<Canvas_DailyMission>().OnClick_Weekly() },
        { "calendar", static () => UiManager.Add<Canvas_Attend>() },
        { "welcome calendar", static () => UiManager.Add<Canvas_AttendWelcome>() },
        { "mail", static () => UiManager.Add<Canvas_Mail>() },
        { "stage rewards", static () => UiManager.Add<Canvas_StageReward>() },
        { "patrol", static () => UiManager.Add<Canvas_Patrol>() },
        { "patrol boost", static () => UiManager.Add<Canvas_PatrolBoost>() },
        { "camp", static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.MyRoom) },
        { "talents", static () => UiManager.Add<Canvas_Camp_Growth>() },
        { "research", static () => UiManager.Add<Canvas_Camp_Research>() },
        { "expeditions", static () => UiManager.Add<Canvas_Camp_Expedition>() },
        { "puzzle", static () => UiManager.Add<Canvas_Puzzle>().Setup(1) },
        { "raid rank rewards", static () => UiManager.Add<Canvas_Challenge_BossRaidRankRewards>() },
        { "expedition heroes", static () => UiManager.Add<Canvas_Camp_ExpeditionChoose>().Setup(Player.Camp_Expedition.SlotCaches[1].ExpeditionCache!) },
        { "completed puzzle", static () => UiManager.Add<Canvas_Puzzle>().Setup(3) },
    };

    [Theory]
    [MemberData(nameof(Screens), DisableDiscoveryEnumeration = true)]
    public void Every_button_has_an_effect(string screen, Action open)
    {
        OpenScreen(open);
        var changingObjects = FindChangingObjects();
        var brokenButtons = new List<string>();
        var count = GetButtons().Count;
        Assert.True(count > 0, $"The screen \"{screen}\" has no button.");
        for (var i = 0; i < count; i++)
        {
            OpenScreen(open);
            if (GetButtons().ElementAtOrDefault(i) is { } button && !Array.Exists(s_storeButtons, GetPath(button).EndsWith) && !HasEffect(button, changingObjects) && !IsInactive(button))
                brokenButtons.Add(GetPath(button));
        }
        Assert.True(brokenButtons.Count == 0, "Buttons without effect: " + string.Join(", ", brokenButtons));
    }

    private static EquipmentItem AnyGear => Player.Equipment.Inventory.Concat(Player.Equipment.EquippedItems).First().Equipment;

    private static void OpenScreen(Action open)
    {
        EnterLobby();
        open();
        HeadlessHost.RunFor(0.6f);
    }

    private bool HasEffect(Button button, HashSet<string> changingObjects)
    {
        var (before, scene, errorCount) = (new UiSnapshot(), Scenes.Current, Errors.Count);
        button.Press();
        HeadlessHost.RunFor(MaxResponseTime);
        return Scenes.Current != scene || Errors.Count > errorCount || new UiSnapshot().FindChangesSince(before).Any(it => !changingObjects.Contains(it.GetFullPath()));
    }

    /// <summary>Finds objects that change without input, such as countdowns. They don't count as an effect of a button.</summary>
    private static HashSet<string> FindChangingObjects()
    {
        var before = new UiSnapshot();
        HeadlessHost.RunFor(1.2f);
        return [.. new UiSnapshot().FindChangesSince(before).Select(static it => it.GetFullPath())];
    }

    /// <summary>All buttons of the topmost view that are enabled and not covered.</summary>
    private static List<Button> GetButtons()
    {
        var top = UiManager.LastView?.Object ?? UiManager.SceneRoot.Object;
        return top.GetAllInChildren<Button>().FindAll(static button => button.IsClickable && TestInput.CanTap(button));
    }

    private static bool IsInactive(Button button) =>
        button.Object.GetInParents<Bottom_Tab>() is { IsOn: true }
        || button.Object.GetInParents<ProfileSlot>() is { obj_selected.Active: true }
        || button.Object.GetInParents<WorldStageSlot>() is { obj_Select.Active: true } or { obj_Lock.Active: true }
        || button.Object.GetInParents<EquipmentSlot_Equip>() is { Accessory: null }
        || button.Object.GetInParents<Challenge_Slot>() is { obj_commingSoon.Active: true }
        || button.Object.GetInParents<CharacterMain_CharacterSlot>() is { obj_dim.Active: true }
        || button.Object.GetInParents<CharacterMain_CharacterSlot>() is { obj_selected.Active: true }
        || button.Object.GetInParents<CharacterMain_SkillSlot>() is not null
        || Array.Exists(s_inactiveButtons, GetPath(button).EndsWith);

    private static string GetPath(Button button) => button.Object.GetFullPath();
}
