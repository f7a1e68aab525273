using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Lobby;

public sealed class WorldMapTests : InLobby
{
    public WorldMapTests() => Player.Stage.HandleNormalGameEnd(41012, win: true, EBossType.FinalBoss);

    private static Canvas_World World => UiManager.Get<Canvas_World>();

    [Fact]
    public void A_hasty_finger_pays_one_fight_and_gets_the_one_it_chose()
    {
        HeadlessHost.Run(1.1f); // runs the first daily reset
        World.SetStage(41002);
        var energy = Held(Energy);
        Tap(World.btnPlay, wait: 0);
        World.OnClick_Stage(0);
        World.btnPlay.Press();
        HeadlessHost.Run(1);
        Assert.Equal((nameof(ESceneName.Ingame), 41002), (Scenes.Current, IngameManager.s_startData!.StageKey));
        Assert.Equal(energy - Table.Stage[41002].cost_energy, Held(Energy));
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
    public void The_map_opens_at_a_beacon_that_exists(int stored, int shown)
    {
        World.SetStage(stored);
        Assert.Equal(shown, World.stage.SelectedStage.key_number);
        Assert.Equal(Table.Chapter[Table.Stage[shown].chapter_num].bg_type, LobbyBg.BG);
    }

    /// <summary>Also applies if the game was closed on the result screen.</summary>
    [Theory]
    [InlineData(41003, true, 41003)]
    [InlineData(41012, true, 41012)] // the last cleared stage, won once more
    [InlineData(41013, false, 41013)]
    [InlineData(41013, true, 41014)]
    [InlineData(41020, true, 41021)] // the last stage of its chapter
    [InlineData(41050, true, 41050)] // the last stage of all
    public void The_map_stays_at_the_chosen_beacon_until_a_new_one_is_lit(int chosen, bool won, int shown)
    {
        Player.Stage.HandleNormalGameEnd(chosen - 1, win: true, EBossType.FinalBoss);
        World.SetStage(chosen);
        Player.Stage.HandleNormalGameEnd(chosen, won, EBossType.FinalBoss);
        EnterLobby();
        Assert.Equal(shown, World.stage.SelectedStage.key_number);
    }

    [Fact]
    public void Who_signs_in_again_finds_the_furthest_beacon_and_the_first_night_not_yet_won()
    {
        World.SetStage(41003);
        Player.Challenge_Survival.OnSuccessStep(42517);
        GameManager.Instance.ForgetAccount();
        EnterLobby();
        Assert.Equal(41013, World.stage.SelectedStage.key_number);
        var vigil = GoInto<Canvas_Challenge_Survival>();
        Assert.Contains("18", vigil.text_currentStep.Value, StringComparison.Ordinal);
    }

    [Fact]
    public void What_this_copy_does_not_know_waits_in_the_save_and_the_lobby_is_whole()
    {
        var (beacon, face, currency) = (StageInfo.LastBeacon + 1, 12345, 199999);
        (Save.Stage.Entity.triedStage, Save.Player.Entity.profile) = (beacon, face);
        Save.Currency.Add(new CurrencyData(currency, 7));
        Finish(Save.SaveChanges(false));
        LogIn();
        EnterLobby();
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        GoInto<Canvas_Bag>();
        Assert.Equal(StageInfo.LastBeacon, Player.Stage.GetHighestClearedStageKey());
        Assert.Equal((beacon, face, 7), (Save.Stage.Entity.triedStage, Save.Player.Entity.profile, Held(currency)));
    }

    [Fact]
    public void A_locked_beacon_keeps_the_chosen_one()
    {
        World.SetStage(41012);
        World.OnClick_Stage(5);
        Assert.Equal((41012, 41012), (World.stage.SelectedStage.key_number, Preferences.GetInt(PlayerStage.ChoicePreference)));
        World.OnClick_Stage(0);
        Assert.Equal((41011, 41011), (World.stage.SelectedStage.key_number, Preferences.GetInt(PlayerStage.ChoicePreference)));
    }

    [Fact]
    public void Of_each_kind_of_package_one_is_offered_until_all_are_bought()
    {
        Assert.Equal([true, false, false], World.btnPackage.Select(static it => it.Object.Active));
        Buy(260001);
        World.OnPurchaseProduct([Player.Shop.GetProductCache(260001)]);
        Assert.Equal([false, true, false], World.btnPackage.Select(static it => it.Object.Active));
        Assert.Single(World.btnCharacterPackage, static it => it.Object.Active);
        Buy(260002, 260003, 260012, 260013);
        World.OnPurchaseProduct([Player.Shop.GetProductCache(260003)]);
        Assert.DoesNotContain(World.btnPackage.Concat(World.btnCharacterPackage), static it => it.Object.Active);
    }

    [Fact]
    public void The_return_key_is_for_the_window_on_top_and_for_one_button()
    {
        Tap(World.btnStageList);
        Finger.Press(Key.Right, 0.6f);
        Finger.Press(Key.Return, 0.6f);
        Assert.Equal((nameof(ESceneName.Outgame), 2, false), (Scenes.Current, World.stage.SelectedStage.chapter_num, IsOpen<Canvas_ChapterList>()));
        Finger.Press(Key.Return, 0.6f);
        Assert.Equal(nameof(ESceneName.Ingame), Scenes.Current);
    }

    [Fact]
    public void The_menu_has_the_keys_for_itself_and_stays_behind_on_its_tab()
    {
        Tap(World.btnHamburger.btn);
        Finger.Press(Key.Return, 0.6f);
        Assert.Equal((nameof(ESceneName.Outgame), true), (Scenes.Current, World.objHamburger.IsActive));
        GoTo(Canvas_Bottom.EBottomTab.Gear);
        GoTo(Canvas_Bottom.EBottomTab.World);
        Assert.False(World.objHamburger.Object.Active);
        Finger.Press(Key.Return, 0.6f);
        Assert.Equal(nameof(ESceneName.Ingame), Scenes.Current);
    }

    [Fact]
    public void Whoever_comes_home_hears_the_lobby_again_and_the_camp_has_a_tune_of_its_own()
    {
        SoundController.Instance.PlaySoundByKey(420005); // the victory music
        EnterLobby();
        Assert.Equal("Sounds/lobby", Music());
        GoTo(Canvas_Bottom.EBottomTab.MyRoom);
        Assert.Equal("Sounds/camp", Music());
        GoTo(Canvas_Bottom.EBottomTab.World);
        Assert.Equal("Sounds/lobby", Music());

        static string Music() => Bramwick.Sounds.SoundManager.Instance.Music[1].source.Clip!.Name;
    }

    private static void Buy(params int[] products)
    {
        foreach (var product in products)
            Save.Product.Add(new ProductData { key = product, boughtCount = 1 });
    }
}

/// <summary>For a new player, most content is locked and shows when it unlocks.</summary>
public sealed class FirstEveningTests() : InLobby(level: 1)
{
    [Fact]
    public void Closed_doors_tell_when_they_open_and_open_with_the_level()
    {
        var world = UiManager.Get<Canvas_World>();
        Assert.False(world.btnPatrol.Object.Active);
        var door = world.btnPatrol.Object.Parent!.Get<LockActivator>()!;
        Tap(door.btn!);
        Assert.NotNull(UiManager.StaticRoot.toastMessage.GetInChildren<ToastMessage>());
        Assert.False(IsOpen<Canvas_Patrol>());

        Player.OutgamePlayer.LevelUp(2);
        HeadlessHost.Run(0.5f);
        Assert.True(door.obj_lock!.Active); // the unlock animation waits until the level-up window is closed
        Assert.True(HeadlessHost.RunUntil(() =>
        {
            if (UiManager.TopView is { } window)
                UiManager.Pop(window, true);
            return world.btnPatrol.Object.Active;
        }));
        Assert.False(door.obj_lock.Active);
    }

    [Theory]
    [InlineData("openui_patrol", false, Canvas_Bottom.EBottomTab.World)]
    [InlineData("openui_equipment", false, Canvas_Bottom.EBottomTab.World)]
    [InlineData("openui_world", true, Canvas_Bottom.EBottomTab.World)]
    [InlineData("nowhere", false, Canvas_Bottom.EBottomTab.World)]
    public void A_way_to_a_closed_place_leaves_everything_as_it_is(string destination, bool closesWindows, Canvas_Bottom.EBottomTab tab)
    {
        UiManager.Add<Canvas_Noti>();
        UiMove.DoMove(destination);
        HeadlessHost.Run(0.5f);
        Assert.Equal((!closesWindows, tab), (IsOpen<Canvas_Noti>(), UiManager.Get<Canvas_Bottom>().CurSlot!.TabType));
    }
}
