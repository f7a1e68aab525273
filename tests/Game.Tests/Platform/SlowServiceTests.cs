using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Whole;
using Emberwatch.Server.Calls;
using Qels.Common.Proto;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Every response takes two seconds and a save fails now and then, but the player keeps tapping.</summary>
public sealed class SlowServiceTests : PlayedPhone
{
    private const int Axe = 80023;
    private const long Score = 5000;

    private readonly FaultyServer _slow = new(new PlayerServer()) { Delay = 60 }; // frames, each way
    private readonly LogCatcher _log = new();
    private readonly List<string> _seen = [];
    private UiView? _top;
    private bool _refusesSave;

    // A fixed time of day, so that no daily reset happens during a test.
    public SlowServiceTests() : base(new HandClock(new DateTimeOffset(2026, 3, 4, 12, 0, 0, TimeSpan.Zero)))
    {
        HVT.Game.StageEndData = null; // left over from another test
        UiManager.onUiChanged += NoteTop;
        OutgameManager.Register();
        IngameScene.Register();
        IngameUiController.Register();
        Refuse = method =>
        {
            if (!_refusesSave || method != "/api.Data/Save")
                return null;
            _refusesSave = false;
            return new Refusal(ErrorCode.RequestLocked, Refusal.Retry, "Hold on.");
        };
    }

    [Fact]
    public void A_crate_opens_once_it_is_stored_and_the_next_one_when_it_has_closed()
    {
        Enter(level: 8);
        GoTo(Canvas_Bottom.EBottomTab.Shop);
        var crate = Player.Shop.GetProductCache(CrateKey.SupplyFree);
        _refusesSave = true;
        UiManager.Get<Canvas_Shop>().TryPurchase(crate);
        TryAgain();
        Assert.Empty(Finger.Reachable());

        Assert.True(Until(static () => UiManager.Get<Canvas_Shop_Box>() is { State: EUiState.Disappearing }));
        OutgameManager.HandlePurchaseSuccess(crate);
        LookAtAll();
        Assert.Equal([nameof(Canvas_Shop_Box), nameof(Canvas_ItemResult), nameof(Canvas_Shop_Box), nameof(Canvas_ItemResult)], _seen);
        Assert.NotEmpty(Finger.Reachable());
    }

    [Fact]
    public void What_was_won_when_a_fight_begins_is_shown_after_it()
    {
        Enter(level: 5);
        Patrol();
        UiManager.Pop<Canvas_ItemResult>();
        Pass(0.3f);
        var fire = UiManager.Add<Canvas_EquipMerge>();
        foreach (var piece in Player.Equipment.Inventory.FindAll(static it => it.Key == Axe))
            fire.OnClick_MergeInvSlot(fire.invSlots.Items.Find(row => row.Accessory == piece.Equipment)!);
        fire.OnClick_Merge().Forget();
        var chest = UiManager.Add<Canvas_StageReward>();
        Pass(0.2f);
        Finger.Tap(chest.btnReceive, 0);
        UiManager.Clear();
        Pass(0.3f);
        _refusesSave = true;
        Finger.Tap(UiManager.Get<Canvas_World>().btnPlay, 0);
        TryAgain();
        _seen.Clear();
        Fight();
        Assert.Equal([nameof(Canvas_IngameEnd_Success)], _seen);
        _seen.Clear();
        GoHome();
        LookAtAll();
        Assert.Equal([nameof(Canvas_ItemResult), nameof(Canvas_ItemResult), .. Enumerable.Repeat(nameof(Canvas_LevelUp), Player.OutgamePlayer.Level - 5)], _seen);
        Assert.Equal(41005, UiManager.Get<Canvas_World>().stage.SelectedStage.key_number); // 41004 was cleared
    }

    /// <summary>The camp unlocks at level 4, the challenges at level 7.</summary>
    [Theory]
    [InlineData(3, Canvas_Bottom.EBottomTab.MyRoom)]
    [InlineData(6, Canvas_Bottom.EBottomTab.Challenge)]
    public void A_new_level_comes_before_its_lock_springs_open_and_the_finger_stays(int level, Canvas_Bottom.EBottomTab opened)
    {
        Enter(level);
        Patrol();
        UiManager.Pop<Canvas_ItemResult>();
        Pass(0.4f);
        UiManager.Pop<Canvas_Patrol>();
        _seen.Clear();
        LookAtAll();
        Assert.Equal([nameof(Canvas_LevelUp)], _seen);
        var tab = UiManager.Get<Canvas_Bottom>().GetTab(opened).Object;
        var finger = Assert.Single(UiManager.SceneRoot.popup.Children, static it => it.Active && it.Name.Contains("guideFinger", StringComparison.Ordinal));
        Assert.Equal(tab.Position.X, finger.Position.X, 1f);
    }

    [Fact]
    public void The_result_of_a_hunt_comes_before_the_ranking_has_heard_of_it()
    {
        Enter(level: 20);
        Hunt();
        Assert.True(Raid.HasWaitingScore);
        GoHome();
        Assert.True(Until(static () => !Raid.HasWaitingScore, 60));
        Assert.Equal(Score, Raid.myRank?.rankValue);
        LookAtAll();
    }

    /// <summary>An error dialog would block the next battle.</summary>
    [Theory]
    [InlineData("GetGrade")]
    [InlineData("UpdateGrade")]
    [InlineData("List")]
    [InlineData("Update")]
    public void A_ranking_that_refuses_asks_nobody_who_does_not_look_at_it(string call)
    {
        Enter(level: 20);
        var refusals = 0;
        Refuse = method =>
        {
            if (method != "/api.Rank/" + call)
                return null;
            refusals++;
            return new Refusal(ErrorCode.RequestLocked, Refusal.Retry, "Hold on.");
        };
        Hunt();
        GoHome();
        Assert.True(Until(() => refusals > 1 && _slow.Pending == 0));
        LookAtAll();
        Finger.Tap(UiManager.Get<Canvas_Bottom>().GetTab(Canvas_Bottom.EBottomTab.World).btn, 0.5f);
        Finger.Tap(UiManager.Get<Canvas_World>().btnPlay, 0);
        Fight();
        GoHome();
        LookAtAll();
        Assert.True(Raid.HasWaitingScore);

        UiManager.Add<Canvas_Challenge_BossRaidRank>();
        Assert.True(Until(static () => !UiManager.IsPopupEmpty));
        Refuse = null;
        TryAgain();
        Assert.True(Until(static () => !Raid.HasWaitingScore));
        Assert.Equal(Score, Raid.myRank?.rankValue);
    }

    /// <summary>The server would reject a second claim, and that error leads to the title.</summary>
    [Fact]
    public void A_letter_that_is_opened_again_from_a_box_that_was_read_anew_is_claimed_once()
    {
        Enter(level: 8);
        Assert.True(Finish(Player.Shop.GetProductCache(260001).SendRequest_TryPurchase()));
        var gems = Player.Currency.Get(CurrencyKey.Gem);
        UiManager.Add<Canvas_Mail>();
        Player.Mail.LoadMail().Forget(); // as at the end of a season
        Collect();
        Assert.True(Until(() => _slow.Calls[^1] == "ReceiveGift"));
        UiManager.Pop<Canvas_MailReceive>();
        Pass(0.5f);
        Collect();
        LookAtAll();
        Assert.Single(_slow.Calls, "ReceiveGift");
        Assert.True(Player.Currency.Get(CurrencyKey.Gem) > gems);

        static void Collect()
        {
            var letter = UiManager.Add<Canvas_MailReceive>();
            letter.SetMail(Player.Mail.MailCaches[0]);
            HeadlessHost.Run(0.5f);
            Finger.Tap(letter.btnReceive, 0);
        }
    }

    private static PlayerChallenge_BossRaid Raid => Player.Challenge_BossRaid;

    /// <summary>Enters the lobby at the given level, with nothing left that opens automatically.</summary>
    private void Enter(int level)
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
        ServerManager.Server = _slow;
        Scenes.Load(nameof(ESceneName.Outgame));
        Assert.True(Until(static () => UiManager.Get<Canvas_Bottom>().CurSlot is not null));
        Pass(1);
    }

    /// <summary>Claims a patrol reward that causes a level-up.</summary>
    private void Patrol()
    {
        Player.DbContext.Player.Entity.exp = Player.OutgamePlayer.ExpToLevelUp - 1;
        var patrol = UiManager.Add<Canvas_Patrol>();
        Pass(0.3f);
        patrol.OnClick_Receive();
        Assert.True(Until(IsOpen<Canvas_ItemResult>));
        Pass(0.5f);
    }

    private void Hunt()
    {
        UiManager.Add<Canvas_Challenge_BossRaid>();
        Pass(1);
        Finger.Tap(UiManager.Get<Canvas_Challenge_BossRaid>().btn_Battle, 0);
        Fight(Score);
    }

    /// <summary>Plays a battle up to its result screen.</summary>
    private void Fight(long damage = 0)
    {
        Assert.True(Until(static () => IngameManager.GetInstanceOrNull()?.Initialized == true));
        Pass(4);
        DamageRecorder.Clear();
        DamageRecorder.RecordDamage(0, damage);
        HVT.Game.Current.EndGame(win: true, endByUser: false);
        Assert.True(Until(IsOpen<Canvas_IngameEnd_Success>));
    }

    private void GoHome()
    {
        var end = UiManager.Get<Canvas_IngameEnd_Success>().ingameEnd;
        Assert.True(Until(() =>
        {
            end.ExitGame();
            return Scenes.Current == nameof(ESceneName.Outgame);
        }));
    }

    private void TryAgain()
    {
        Assert.True(Until(static () => !UiManager.IsPopupEmpty));
        Pass(0.5f);
        Finger.Tap(Scenes.Find<Popup_Common>()!.buttonOk, 0);
        Pass(0.3f);
    }

    /// <summary>Closes all windows that open, until none has opened for a while.</summary>
    private void LookAtAll()
    {
        var closed = 0;
        while (Until(static () => UiManager.TopView is not (null or Canvas_Loading or Canvas_Shop_Box), 8))
        {
            Assert.True(closed++ < 20, $"{UiManager.TopView!.Object} does not close.");
            Pass(1);
            if (UiManager.TopView is { } top)
                UiManager.Pop(top, true);
        }
        Assert.True(UiManager.TopView is null, $"{UiManager.TopView?.Object} stays.");
    }

    private static bool IsOpen<T>() where T : UiView => UiManager.Opened<T>() is not null;

    private void GoTo(Canvas_Bottom.EBottomTab tab)
    {
        Finger.Tap(UiManager.Get<Canvas_Bottom>().GetTab(tab).btn, 0);
        Pass(0.5f);
    }

    private void Pass(float seconds) => Until(static () => false, seconds);

    /// <summary>Game time stops while the services are working, so that each response takes the same game time.</summary>
    private bool Until(Func<bool> condition, float atMost = 30)
    {
        for (var left = atMost; !condition();)
        {
            if (left <= 0)
                return false;
            var stands = _slow.IsWorking && UiManager.IsPopupEmpty;
            HeadlessHost.Frames(1, stands ? 0 : HeadlessHost.FrameTime);
            if (stands)
                Thread.Sleep(1);
            else
                left -= HeadlessHost.FrameTime;
        }
        return true;
    }

    private void NoteTop()
    {
        if (UiManager.TopView is { } top and not (Canvas_Loading or Popup_Common) && top != _top)
            _seen.Add(top.GetType().Name);
        _top = UiManager.TopView;
    }

    public override void Dispose()
    {
        UiManager.onUiChanged -= NoteTop;
        var faults = string.Join('\n', _log.Lines);
        _log.Dispose();
        UiManager.Clear();
        base.Dispose();
        Assert.Equal("", faults);
    }
}
