using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Whole;
using Emberwatch.Server.Calls;
using Qels.Common.Proto;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Every response takes two seconds and a save fails now and then, but the player keeps tapping.</summary>
public sealed class SlowServiceTests : OnlineGameTestBase
{
    private const int Axe = 80023;
    private const long Score = 5000;

    private readonly FaultyServer _server = new(new PlayerServer()) { LatencyFrames = 60 }; // in each direction
    private readonly LogRecorder _log = new();
    private readonly List<string> _openedWindows = [];
    private UiView? _topView;
    private bool _failsNextSave;

    // A fixed time of day, so that no daily reset happens during a test.
    public SlowServiceTests() : base(new ManualClock(new DateTimeOffset(2026, 3, 4, 12, 0, 0, TimeSpan.Zero)))
    {
        UiManager.onUiChanged += RecordTopView;
        OutgameManager.Register();
        IngameScene.Register();
        IngameUiController.Register();
        ServerFailure = method =>
        {
            if (!_failsNextSave || method != "/api.Data/Save")
                return null;
            _failsNextSave = false;
            return new CallException(ErrorCode.RequestLocked, CallException.RetryAction, "Hold on.");
        };
    }

    [Fact]
    public void A_loot_box_opens_when_its_purchase_is_saved_and_the_next_one_after_it_closes()
    {
        EnterLobby(level: 8);
        SelectTab(Canvas_Bottom.EBottomTab.Shop);
        var crate = Player.Shop.GetProductCache(BoxProductKey.FreeNormalBox);
        _failsNextSave = true;
        UiManager.Get<Canvas_Shop>().TryPurchase(crate);
        PressRetry();
        Assert.Empty(TestInput.FindTappableButtons());

        Assert.True(RunUntil(static () => UiManager.Get<Canvas_Shop_Box>() is { State: EUiState.Disappearing }));
        OutgameManager.HandlePurchaseSuccess(crate);
        CloseAllWindows();
        Assert.Equal([nameof(Canvas_Shop_Box), nameof(Canvas_ItemResult), nameof(Canvas_Shop_Box), nameof(Canvas_ItemResult)], _openedWindows);
        Assert.NotEmpty(TestInput.FindTappableButtons());
    }

    [Fact]
    public void Rewards_that_arrive_as_a_battle_starts_are_shown_after_it()
    {
        EnterLobby(level: 5);
        ClaimPatrol();
        UiManager.Pop<Canvas_ItemResult>();
        RunFor(0.3f);
        var mergeScreen = UiManager.Add<Canvas_EquipMerge>();
        foreach (var piece in Player.Equipment.Inventory.FindAll(static it => it.Key == Axe))
            mergeScreen.OnClick_MergeInvSlot(mergeScreen.invSlots.Items.Find(row => row.Accessory == piece.Equipment)!);
        mergeScreen.OnClick_Merge().Forget();
        var rewardScreen = UiManager.Add<Canvas_StageReward>();
        RunFor(0.2f);
        TestInput.Tap(rewardScreen.btnReceive, 0);
        UiManager.Clear();
        RunFor(0.3f);
        _failsNextSave = true;
        TestInput.Tap(UiManager.Get<Canvas_World>().btnPlay, 0);
        PressRetry();
        _openedWindows.Clear();
        FinishBattle();
        Assert.Equal([nameof(Canvas_IngameEnd_Success)], _openedWindows);
        _openedWindows.Clear();
        ReturnToLobby();
        CloseAllWindows();
        Assert.Equal([nameof(Canvas_ItemResult), nameof(Canvas_ItemResult), .. Enumerable.Repeat(nameof(Canvas_LevelUp), Player.OutgamePlayer.Level - 5)], _openedWindows);
        Assert.Equal(41005, UiManager.Get<Canvas_World>().stage.SelectedStage.key_number); // 41004 was cleared
    }

    /// <summary>The camp unlocks at level 4, the challenges at level 7.</summary>
    [Theory]
    [InlineData(3, Canvas_Bottom.EBottomTab.MyRoom)]
    [InlineData(6, Canvas_Bottom.EBottomTab.Challenge)]
    public void A_level_up_is_shown_before_its_unlock_animation_and_the_tutorial_pointer_stays(int level, Canvas_Bottom.EBottomTab unlockedTab)
    {
        EnterLobby(level);
        ClaimPatrol();
        UiManager.Pop<Canvas_ItemResult>();
        RunFor(0.4f);
        UiManager.Pop<Canvas_Patrol>();
        _openedWindows.Clear();
        CloseAllWindows();
        Assert.Equal([nameof(Canvas_LevelUp)], _openedWindows);
        var tab = UiManager.Get<Canvas_Bottom>().GetTab(unlockedTab).Object;
        var tutorialPointer = Assert.Single(UiManager.SceneRoot.popup.Children, static it => it.Active && it.Name.Contains("guideFinger", StringComparison.Ordinal));
        Assert.Equal(tab.Position.X, tutorialPointer.Position.X, 1f);
    }

    [Fact]
    public void The_result_of_a_boss_raid_is_shown_before_its_score_is_sent()
    {
        EnterLobby(level: 20);
        PlayBossRaid();
        Assert.True(Raid.HasUnsentScore);
        ReturnToLobby();
        Assert.True(RunUntil(static () => !Raid.HasUnsentScore, 60));
        Assert.Equal(Score, Raid.myRank?.rankValue);
        CloseAllWindows();
    }

    /// <summary>An error dialog would block the next battle.</summary>
    [Theory]
    [InlineData("GetGrade")]
    [InlineData("UpdateGrade")]
    [InlineData("List")]
    [InlineData("Update")]
    public void Ranking_errors_are_shown_only_on_the_ranking_screen(string call)
    {
        EnterLobby(level: 20);
        var errorCount = 0;
        ServerFailure = method =>
        {
            if (method != "/api.Rank/" + call)
                return null;
            errorCount++;
            return new CallException(ErrorCode.RequestLocked, CallException.RetryAction, "Hold on.");
        };
        PlayBossRaid();
        ReturnToLobby();
        Assert.True(RunUntil(() => errorCount > 1 && _server.PendingCount == 0));
        CloseAllWindows();
        TestInput.Tap(UiManager.Get<Canvas_Bottom>().GetTab(Canvas_Bottom.EBottomTab.World).btn, 0.5f);
        TestInput.Tap(UiManager.Get<Canvas_World>().btnPlay, 0);
        FinishBattle();
        ReturnToLobby();
        CloseAllWindows();
        Assert.True(Raid.HasUnsentScore);

        UiManager.Add<Canvas_Challenge_BossRaidRank>();
        Assert.True(RunUntil(static () => !UiManager.IsPopupEmpty));
        ServerFailure = null;
        PressRetry();
        Assert.True(RunUntil(static () => !Raid.HasUnsentScore));
        Assert.Equal(Score, Raid.myRank?.rankValue);
    }

    /// <summary>The server would reject a second claim, and that error leads to the title.</summary>
    [Fact]
    public void A_mail_that_is_opened_again_after_the_inbox_was_reloaded_is_claimed_once()
    {
        EnterLobby(level: 8);
        Assert.True(Finish(Player.Shop.GetProductCache(260001).SendRequest_TryPurchase()));
        var gems = Player.Currency.Get(CurrencyKey.Gem);
        UiManager.Add<Canvas_Mail>();
        Player.Mail.LoadMail().Forget(); // as at the end of a season
        Collect();
        Assert.True(RunUntil(() => _server.Calls[^1] == "ReceiveGift"));
        UiManager.Pop<Canvas_MailReceive>();
        RunFor(0.5f);
        Collect();
        CloseAllWindows();
        Assert.Single(_server.Calls, "ReceiveGift");
        Assert.True(Player.Currency.Get(CurrencyKey.Gem) > gems);

        static void Collect()
        {
            var view = UiManager.Add<Canvas_MailReceive>();
            view.SetMail(Player.Mail.MailCaches[0]);
            HeadlessHost.RunFor(0.5f);
            TestInput.Tap(view.btnReceive, 0);
        }
    }

    private static PlayerChallenge_BossRaid Raid => Player.Challenge_BossRaid;

    /// <summary>Enters the lobby at the given level, with nothing left that opens automatically.</summary>
    private void EnterLobby(int level)
    {
        var save = Player.DbContext;
        Player.OutgamePlayer.LevelUp(level - 1);
        (save.Stage.Entity.triedStage, save.Stage.Entity.completedBoss) = (41003, 9);
        save.Attendance.Entity.lastRewardDate = save.WelcomeAttendance.Entity.lastRewardDate = ServerTime.UtcNow;
        save.Common.Entity.patrolDate = ServerTime.UtcNow.AddHours(-20);
        save.Common.Entity.showTutorial_equip = true;
        for (var i = 0; i < 3; i++)
            Player.Equipment.CreateCache(new EquipmentData(Axe) { level = 1 });
        Finish(save.SaveChanges(false));
        Finish(Player.LoadServerData());
        ServerManager.Server = _server;
        Scenes.Load(nameof(ESceneName.Outgame));
        Assert.True(RunUntil(static () => UiManager.Get<Canvas_Bottom>().CurSlot is not null));
        RunFor(1);
    }

    /// <summary>Claims a patrol reward that causes a level-up.</summary>
    private void ClaimPatrol()
    {
        Player.DbContext.Player.Entity.exp = Player.OutgamePlayer.ExpToLevelUp - 1;
        var patrol = UiManager.Add<Canvas_Patrol>();
        RunFor(0.3f);
        patrol.OnClick_Receive();
        Assert.True(RunUntil(IsOpen<Canvas_ItemResult>));
        RunFor(0.5f);
    }

    private void PlayBossRaid()
    {
        UiManager.Add<Canvas_Challenge_BossRaid>();
        RunFor(1);
        TestInput.Tap(UiManager.Get<Canvas_Challenge_BossRaid>().btn_Battle, 0);
        FinishBattle(Score);
    }

    /// <summary>Plays a battle up to its result screen.</summary>
    private void FinishBattle(long damage = 0)
    {
        Assert.True(RunUntil(static () => IngameManager.GetInstanceOrNull()?.Initialized == true));
        RunFor(4);
        DamageRecorder.Clear();
        DamageRecorder.RecordDamage(0, damage);
        HVT.Game.Current.EndGame(win: true, endByUser: false);
        Assert.True(RunUntil(IsOpen<Canvas_IngameEnd_Success>));
    }

    private void ReturnToLobby()
    {
        var end = UiManager.Get<Canvas_IngameEnd_Success>().ingameEnd;
        Assert.True(RunUntil(() =>
        {
            end.ExitGame();
            return Scenes.Current == nameof(ESceneName.Outgame);
        }));
    }

    private void PressRetry()
    {
        Assert.True(RunUntil(static () => !UiManager.IsPopupEmpty));
        RunFor(0.5f);
        TestInput.Tap(Scenes.Find<Popup_Common>()!.buttonOk, 0);
        RunFor(0.3f);
    }

    /// <summary>Closes all windows that open, until none has opened for a while.</summary>
    private void CloseAllWindows()
    {
        var closed = 0;
        while (RunUntil(static () => UiManager.TopView is not (null or Canvas_Loading or Canvas_Shop_Box), 8))
        {
            Assert.True(closed++ < 20, $"{UiManager.TopView!.Object} does not close.");
            RunFor(1);
            if (UiManager.TopView is { } top)
                UiManager.Pop(top, true);
        }
        Assert.True(UiManager.TopView is null, $"{UiManager.TopView?.Object} stays.");
    }

    private static bool IsOpen<T>() where T : UiView => UiManager.GetIfOpen<T>() is not null;

    private void SelectTab(Canvas_Bottom.EBottomTab tab)
    {
        TestInput.Tap(UiManager.Get<Canvas_Bottom>().GetTab(tab).btn, 0);
        RunFor(0.5f);
    }

    private void RunFor(float seconds) => RunUntil(static () => false, seconds);

    /// <summary>Game time stops while the services are working, so that each response takes the same game time.</summary>
    private bool RunUntil(Func<bool> condition, float timeout = 30)
    {
        for (var left = timeout; !condition();)
        {
            if (left <= 0)
                return false;
            var isPaused = _server.IsHandlingCall && UiManager.IsPopupEmpty;
            HeadlessHost.RunFrames(1, isPaused ? 0 : HeadlessHost.FrameTime);
            if (isPaused)
                Thread.Sleep(1);
            else
                left -= HeadlessHost.FrameTime;
        }
        return true;
    }

    private void RecordTopView()
    {
        if (UiManager.TopView is { } top and not (Canvas_Loading or Popup_Common) && top != _topView)
            _openedWindows.Add(top.GetType().Name);
        _topView = UiManager.TopView;
    }

    public override void Dispose()
    {
        UiManager.onUiChanged -= RecordTopView;
        var errors = string.Join('\n', _log.Lines);
        _log.Dispose();
        UiManager.Clear();
        base.Dispose();
        Assert.Equal("", errors);
    }
}
