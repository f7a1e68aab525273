using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Lobby;

public sealed class WorldMapTests : LobbyTestBase
{
    public WorldMapTests() => Player.Stage.HandleNormalGameEnd(41012, win: true, EBossType.FinalBoss);

    private static Canvas_World World => UiManager.Get<Canvas_World>();

    [Fact]
    public void Repeated_taps_start_the_selected_battle_and_pay_once()
    {
        HeadlessHost.RunFor(1.1f); // runs the first daily reset
        World.SetStage(41002);
        var energy = GetBalance(Energy);
        Tap(World.btnPlay, wait: 0);
        World.OnClick_Stage(0);
        World.btnPlay.Press();
        HeadlessHost.RunFor(1);
        Assert.Equal((nameof(ESceneName.Ingame), 41002), (Scenes.Current, IngameManager.s_startData!.StageKey));
        Assert.Equal(energy - Table.Stage[41002].cost_energy, GetBalance(Energy));
        LogIn(); // as if the game had been closed during the battle
        Assert.Equal(1, Player.DailyMission.GetQuestValue(Table.Mission.Values.First(static row => row.mission_type == EQuestConditionGenerateType.play_stage).key_number));
    }

    [Theory]
    [InlineData(41003, 41003)] // already cleared
    [InlineData(41013, 41013)] // the next stage to clear
    [InlineData(41014, 41013)] // locked: opens the furthest stage of its chapter
    [InlineData(41050, 41013)] // in a locked chapter: opens the player's furthest stage
    [InlineData(42501, 41001)] // not on the world map
    [InlineData(7, 41001)] // an unknown key
    public void The_map_opens_at_an_existing_and_unlocked_stage(int stored, int shown)
    {
        World.SetStage(stored);
        Assert.Equal(shown, World.stage.SelectedStage.key_number);
        Assert.Equal(Table.Chapter[Table.Stage[shown].chapter_num].bg_type, LobbyBg.BG);
    }

    /// <summary>Skips the result screen: the selected stage must be correct even if the game was closed there.</summary>
    [Theory]
    [InlineData(41003, true, 41003)]
    [InlineData(41012, true, 41012)] // the last cleared stage, won once more
    [InlineData(41013, false, 41013)]
    [InlineData(41013, true, 41014)]
    [InlineData(41020, true, 41021)] // the last stage of its chapter
    [InlineData(41050, true, 41050)] // the last stage of all
    public void The_map_stays_at_the_chosen_stage_until_a_new_one_is_cleared(int chosen, bool won, int shown)
    {
        Player.Stage.HandleNormalGameEnd(chosen - 1, win: true, EBossType.FinalBoss);
        World.SetStage(chosen);
        Player.Stage.HandleNormalGameEnd(chosen, won, EBossType.FinalBoss);
        EnterLobby();
        Assert.Equal(shown, World.stage.SelectedStage.key_number);
    }

    [Fact]
    public void After_signing_in_again_the_furthest_stage_and_survival_step_are_selected()
    {
        World.SetStage(41003);
        Player.Challenge_Survival.OnSuccessStep(42517);
        GameManager.Instance.ClearStoredAccount();
        EnterLobby();
        Assert.Equal(41013, World.stage.SelectedStage.key_number);
        var screen = OpenView<Canvas_Challenge_Survival>();
        Assert.Contains("18", screen.text_currentStep.Value, StringComparison.Ordinal);
    }

    [Fact]
    public void Unknown_entries_of_a_newer_version_stay_in_the_save_and_the_lobby_still_works()
    {
        var (unknownStage, unknownProfile, unknownCurrency) = (StageInfo.LastStageKey + 1, 12345, 199999);
        (Save.Stage.Entity.triedStage, Save.Player.Entity.profile) = (unknownStage, unknownProfile);
        Save.Currency.Add(new CurrencyData(unknownCurrency, 7));
        Finish(Save.SaveChanges(false));
        LogIn();
        EnterLobby();
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        OpenView<Canvas_Bag>();
        Assert.Equal(StageInfo.LastStageKey, Player.Stage.GetHighestClearedStageKey());
        Assert.Equal((unknownStage, unknownProfile, 7), (Save.Stage.Entity.triedStage, Save.Player.Entity.profile, GetBalance(unknownCurrency)));
    }

    [Fact]
    public void Tapping_a_locked_stage_keeps_the_selection()
    {
        World.SetStage(41012);
        World.OnClick_Stage(5);
        Assert.Equal((41012, 41012), (World.stage.SelectedStage.key_number, Preferences.GetInt(PlayerStage.SelectedStagePreferenceKey)));
        World.OnClick_Stage(0);
        Assert.Equal((41011, 41011), (World.stage.SelectedStage.key_number, Preferences.GetInt(PlayerStage.SelectedStagePreferenceKey)));
    }

    [Fact]
    public void One_package_of_each_kind_is_offered_until_all_are_bought()
    {
        Assert.Equal([true, false, false], World.btnPackage.Select(static it => it.Object.Active));
        MarkAsBought(260001);
        World.OnPurchaseProduct([Player.Shop.GetProductCache(260001)]);
        Assert.Equal([false, true, false], World.btnPackage.Select(static it => it.Object.Active));
        Assert.Single(World.btnCharacterPackage, static it => it.Object.Active);
        MarkAsBought(260002, 260003, 260012, 260013);
        World.OnPurchaseProduct([Player.Shop.GetProductCache(260003)]);
        Assert.DoesNotContain(World.btnPackage.Concat(World.btnCharacterPackage), static it => it.Object.Active);
    }

    [Fact]
    public void The_return_key_presses_a_single_button_of_the_topmost_window()
    {
        Tap(World.btnStageList);
        TestInput.PressKey(Key.Right, 0.6f);
        TestInput.PressKey(Key.Return, 0.6f);
        Assert.Equal((nameof(ESceneName.Outgame), 2, false), (Scenes.Current, World.stage.SelectedStage.chapter_num, IsOpen<Canvas_ChapterList>()));
        TestInput.PressKey(Key.Return, 0.6f);
        Assert.Equal(nameof(ESceneName.Ingame), Scenes.Current);
    }

    [Fact]
    public void The_menu_captures_the_keyboard_and_closes_when_the_tab_changes()
    {
        Tap(World.btnHamburger.btn);
        TestInput.PressKey(Key.Return, 0.6f);
        Assert.Equal((nameof(ESceneName.Outgame), true), (Scenes.Current, World.objHamburger.IsActive));
        SelectTab(Canvas_Bottom.EBottomTab.Gear);
        SelectTab(Canvas_Bottom.EBottomTab.World);
        Assert.False(World.objHamburger.Object.Active);
        TestInput.PressKey(Key.Return, 0.6f);
        Assert.Equal(nameof(ESceneName.Ingame), Scenes.Current);
    }

    [Fact]
    public void The_lobby_and_the_camp_play_their_own_music()
    {
        SoundController.Instance.PlaySoundByKey(420005); // the victory music
        EnterLobby();
        Assert.Equal("Sounds/lobby", Music());
        SelectTab(Canvas_Bottom.EBottomTab.MyRoom);
        Assert.Equal("Sounds/camp", Music());
        SelectTab(Canvas_Bottom.EBottomTab.World);
        Assert.Equal("Sounds/lobby", Music());

        static string Music() => Bramwick.Sounds.SoundManager.Instance.MusicSources[1].source.Clip!.Name;
    }

    private static void MarkAsBought(params int[] productKeys)
    {
        foreach (var productKey in productKeys)
            Save.Product.Add(new ProductData { key = productKey, boughtCount = 1 });
    }
}

/// <summary>Starts with a new player, for whom most content is locked.</summary>
public sealed class LockedContentTests() : LobbyTestBase(level: 1)
{
    [Fact]
    public void Locked_content_shows_its_unlock_level_and_unlocks_at_that_level()
    {
        var world = UiManager.Get<Canvas_World>();
        Assert.False(world.btnPatrol.Object.Active);
        var lockActivator = world.btnPatrol.Object.Parent!.Get<LockActivator>()!;
        Tap(lockActivator.btn!);
        Assert.NotNull(UiManager.StaticRoot.toastMessage.GetInChildren<ToastMessage>());
        Assert.False(IsOpen<Canvas_Patrol>());

        Player.OutgamePlayer.LevelUp(2);
        HeadlessHost.RunFor(0.5f);
        Assert.True(lockActivator.obj_lock!.Active); // the unlock animation waits until the level-up window is closed
        Assert.True(HeadlessHost.RunUntil(() =>
        {
            if (UiManager.TopView is { } window)
                UiManager.Pop(window, true);
            return world.btnPatrol.Object.Active;
        }));
        Assert.False(lockActivator.obj_lock.Active);
    }

    [Theory]
    [InlineData("openui_patrol", false, Canvas_Bottom.EBottomTab.World)]
    [InlineData("openui_equipment", false, Canvas_Bottom.EBottomTab.World)]
    [InlineData("openui_world", true, Canvas_Bottom.EBottomTab.World)]
    [InlineData("nowhere", false, Canvas_Bottom.EBottomTab.World)]
    public void A_link_to_locked_content_doesnt_open_it(string moveType, bool closesWindows, Canvas_Bottom.EBottomTab tab)
    {
        UiManager.Add<Canvas_Noti>();
        UiMove.DoMove(moveType);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal((!closesWindows, tab), (IsOpen<Canvas_Noti>(), UiManager.Get<Canvas_Bottom>().CurSlot!.TabType));
    }
}
