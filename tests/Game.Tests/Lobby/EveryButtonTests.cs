using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Presses every button of the lobby. A button without a visible effect, an error or a scene change is broken.</summary>
public sealed class EveryButtonTests : InLobby
{
    private const float Patience = 0.5f; // seconds until a button must have had an effect

    /// <summary>Buttons that intentionally do nothing: they are already selected or look disabled.</summary>
    private static readonly string[] s_still =
    [
        "btn_daily/enableButton", "btn_weekly/enableButton", "Canvas_GameGuide/panel/Row/buttons1", "Canvas_AccessoryMerge/Object/Row/target",
        "btnUsing", "btnLock", "rewardSlot_left", "rewardSlot_center", "rewardSlot_right",
        "Canvas_Challenge_CharacterSelect/Row/Object/main", "Canvas_Challenge_CharacterSelect/Row/Object/sub1", "Canvas_Challenge_CharacterSelect/Row/Object/sub2",
        "btn_tap_levelDown/enableButton", "btn_selectMain/disableButton",
    ];

    /// <summary>Buttons for real-money purchases, which need a store.</summary>
    private static readonly string[] s_store = ["btn_Buy", "btn_OK"];

    public EveryButtonTests()
    {
        Player.Stage.HandleNormalGameEnd(41012, win: true, EBossType.FinalBoss);
        Give(Gold, 1_000_000);
        Give(Gem, 10_000);
    }

    /// <summary>
    /// Opens each screen. Settings and pass are missing because their buttons call services that don't run here.
    /// </summary>
    public static TheoryData<string, Action> Screens { get; } = new()
    {
        { "world map", static () => { } },
        { "menu", static () => UiManager.Get<Canvas_World>().objHamburger.Show() },
        { "chapters", static () => UiManager.Add<Canvas_ChapterList>().SetChapter(1) },
        { "guide", static () => UiManager.Add<Canvas_GameGuide>() },
        { "news", static () => UiManager.Add<Canvas_Noti>() },
        { "languages", static () => UiManager.Add<Canvas_Language>() },
        { "faces", static () => UiManager.Add<Canvas_Profile>() },
        { "new name", static () => UiManager.Add<Canvas_ChangeNickName>() },
        { "trials", static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.Challenge) },
        { "hunt", static () => UiManager.Add<Canvas_Challenge_BossRaid>() },
        { "vigil", static () => UiManager.Add<Canvas_Challenge_Survival>() },
        { "watch", static () => UiManager.Add<Canvas_Challenge_CharacterSelect>() },
        { "caves", static () => UiManager.Add<Canvas_DailyEventDungeon>() },
        { "moon shop", static () => UiManager.Add<Canvas_Challenge_BossRaidShop>() },
        { "league", static () => UiManager.Add<Canvas_Challenge_BossRaidRank>() },
        { "spark", static () => UiManager.Add<Canvas_BuyEnergy>() },
        { "gear", static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.Gear) },
        { "a piece of gear", static () => UiManager.Add<Canvas_EquipDescription>().Setup(AnyPiece) },
        { "reset", static () => UiManager.Add<Canvas_EquipLevelDown>().Setup(AnyPiece, Canvas_EquipLevelDown.ELevelDownState.LevelDown) },
        { "heroes", static () => UiManager.Add<Canvas_CharacterMain>().Setup() },
        { "shop", static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.Shop) },
        { "package", static () => UiManager.Add<Canvas_Package1>().Setup(260001) },
        { "merging", static () => UiManager.Add<Canvas_EquipMerge>() },
        { "bag", static () => UiManager.Add<Canvas_Bag>() },
        { "tasks", static () => UiManager.Add<Canvas_DailyMission>() },
        { "tasks of the week", static () => UiManager.Add<Canvas_DailyMission>().OnClick_Weekly() },
        { "calendar", static () => UiManager.Add<Canvas_Attend>() },
        { "newcomer's calendar", static () => UiManager.Add<Canvas_AttendWelcome>() },
        { "mail", static () => UiManager.Add<Canvas_Mail>() },
        { "loot", static () => UiManager.Add<Canvas_StageReward>() },
        { "patrol", static () => UiManager.Add<Canvas_Patrol>() },
        { "swift patrol", static () => UiManager.Add<Canvas_PatrolBoost>() },
        { "camp", static () => UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.MyRoom) },
        { "talents", static () => UiManager.Add<Canvas_Camp_Growth>() },
        { "research", static () => UiManager.Add<Canvas_Camp_Research>() },
        { "trails", static () => UiManager.Add<Canvas_Camp_Expedition>() },
        { "picture", static () => UiManager.Add<Canvas_Puzzle>().Setup(1) },
        { "league prizes", static () => UiManager.Add<Canvas_Challenge_BossRaidRankRewards>() },
        { "who goes", static () => UiManager.Add<Canvas_Camp_ExpeditionChoose>().Setup(Player.Camp_Expedition.SlotCaches[1].ExpeditionCache!) },
        { "chapters' picture", static () => UiManager.Add<Canvas_Puzzle>().Setup(3) },
    };

    [Theory]
    [MemberData(nameof(Screens), DisableDiscoveryEnumeration = true)]
    public void Every_button_answers(string screen, Action open)
    {
        GoInto(open);
        var restless = Restless();
        var dead = new List<string>();
        var count = Buttons().Count;
        Assert.True(count > 0, $"The screen \"{screen}\" has no button.");
        for (var i = 0; i < count; i++)
        {
            GoInto(open);
            if (Buttons().ElementAtOrDefault(i) is { } button && !Array.Exists(s_store, NameOf(button).EndsWith) && !Answers(button, restless) && !IsStill(button))
                dead.Add(NameOf(button));
        }
        Assert.True(dead.Count == 0, "Nothing happens on " + string.Join(", ", dead));
    }

    private static EquipmentItem AnyPiece => Player.Equipment.Inventory.Concat(Player.Equipment.EquippedItems).First().Equipment;

    private static void GoInto(Action open)
    {
        EnterLobby();
        open();
        HeadlessHost.Run(0.6f);
    }

    private bool Answers(Button button, HashSet<string> restless)
    {
        var (before, scene, said) = (new Glance(), Scenes.Current, Errors.Count);
        button.Press();
        HeadlessHost.Run(Patience);
        return Scenes.Current != scene || Errors.Count > said || new Glance().ChangedSince(before).Any(it => !restless.Contains(it.GetFullPath()));
    }

    /// <summary>Objects that change without input, such as clocks. They don't count as an effect of a button.</summary>
    private static HashSet<string> Restless()
    {
        var before = new Glance();
        HeadlessHost.Run(1.2f);
        return [.. new Glance().ChangedSince(before).Select(static it => it.GetFullPath())];
    }

    /// <summary>All buttons of the topmost view that are enabled and not covered.</summary>
    private static List<Button> Buttons()
    {
        var top = UiManager.LastView?.Object ?? UiManager.SceneRoot.Object;
        return top.GetAllInChildren<Button>().FindAll(static button => button.IsUsable && Finger.Reaches(button));
    }

    private static bool IsStill(Button button) =>
        button.Object.GetInParents<Bottom_Tab>() is { IsOn: true }
        || button.Object.GetInParents<ProfileSlot>() is { obj_selected.Active: true }
        || button.Object.GetInParents<WorldStageSlot>() is { obj_Select.Active: true } or { obj_Lock.Active: true }
        || button.Object.GetInParents<EquipmentSlot_Equip>() is { Accessory: null }
        || button.Object.GetInParents<Challenge_Slot>() is { obj_commingSoon.Active: true }
        || button.Object.GetInParents<CharacterMain_CharacterSlot>() is { obj_dim.Active: true }
        || button.Object.GetInParents<CharacterMain_CharacterSlot>() is { obj_selected.Active: true }
        || button.Object.GetInParents<CharacterMain_SkillSlot>() is not null
        || Array.Exists(s_still, NameOf(button).EndsWith);

    private static string NameOf(Button button) => button.Object.GetFullPath();
}
