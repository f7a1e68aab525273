using System.Collections;

namespace HVT;

/// <summary>Runs the lobby scene: creates its bars and screens, and reopens the last screen after a battle.</summary>
public sealed partial class OutgameManager : SingletonMono<OutgameManager>
{
    public static void Register()
    {
        Scenes.Register(nameof(ESceneName.Outgame), static () => new SceneObject(nameof(OutgameManager)).Add<OutgameManager>());
        UiServices.ShowSlotItemDesc = ShowSlotItemDesc;
        UiServices.DoCurrencyAnim = static (key, start) => GetInstanceOrNull()?.DoCurrencyAnim(key, start);
        UiServices.GetTopBar = static () => GetInstanceOrNull() is null ? null : UiManager.Get<Canvas_Top>();
    }

    protected override void OnEnable()
    {
        var events = UiEventManager<UiEvent>.Instance;
        events.Register(this, UiEvent.LevelUp, OnPlayerLevelUp);
        events.Register(this, UiEvent.UnlockChanged, OnUnlockChanged);
        events.Register(this, UiEvent.UpdateCurrency, static _ => UpdateNotificationDots());
        UiManager.onUiChanged += OnUiChanged;
    }

    protected override void OnDisable()
    {
        UiEventManager<UiEvent>.Instance.Unregister(this);
        UiManager.onUiChanged -= OnUiChanged;
    }

    protected override void OnStart() => GameManager.Instance.RunSceneStartup(Init).Forget();

    protected override void OnUpdate()
    {
        if (Keyboard.ShouldLeaveScene())
            HandleBackKey();
    }

    private async Task Init()
    {
        await Async.Until(static () => GameManager.Instance.IsInitialized, CTS.Token);
        var end = Game.StageEndData;
        Game.StageEndData = null;
        // Copy the list of rewards, because those that are added to the original later open their own windows.
        var (rewards, lastShownLevel, level) = (Player.PendingPopups.Rewards.ToList(), Player.PendingPopups.LastShownLevel, Player.OutgamePlayer.Level);
        UpdateNotificationDots();
        Player.Patrol.UpdateAlert(); // updates the notification dot, because patrol rewards may have accumulated during the battle
        UiManager.Show<Canvas_World>();
        UiManager.Show<Canvas_Top>();
        UiManager.Show<Canvas_Bottom>();
        UiManager.Get<Canvas_World>().ShowLastStage();
        UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.World);
        OfferToResumeBattle();
        SceneFadeController.FadeIn(0).Forget();
        PreloadTabs().Forget(); // not awaited: the lobby works even if a tab can't be built
        await Async.Until(static () => UiManager.IsPopupEmpty, CTS.Token); // wait for the dialog that offers to resume a battle: reward windows must not cover it
        if (end is not null)
            ReopenLastScreen(end);
        foreach (var reward in rewards)
            UiManager.Instance.Enqueue<Canvas_ItemResult>(reward);
        StartCoroutine(EnqueueWelcomeWindows());
        // Ignore taps meant for the previous scene: the button that pays for a battle and starts it can be at the same position.
        Pointer.BlockClicks(IngameUiController.WindowClickBlockTime);
        DoUnlockContentAnim([.. Player.PendingPopups.UnlockedFeatures]);

        IEnumerator EnqueueWelcomeWindows()
        {
            if (rewards.Count == 0)
                ShowPlayerLevelUp(lastShownLevel, level);
            else
                yield return ShowLevelUpAfterRewards(lastShownLevel, level);
            if (end is { win: false, endByUser: false, lastPlayedStage.stage_type: EStageType.normal } && UiManager.Get<Canvas_GameGuide>().HasUnseenPage)
                EnqueueView<Canvas_GameGuide>();
            if (CanClaim(Player.DailyAttendance.WelcomeAttend))
                EnqueueView<Canvas_AttendWelcome>();
            if (CanClaim(Player.DailyAttendance.DailyAttend))
                EnqueueView<Canvas_Attend>();
        }

        static bool CanClaim(AttendSystemCache calendar) => Player.Unlock.IsContentsUnlocked(calendar.unlockType) && calendar.CanAttendToday();
    }

    /// <summary>Builds the other tabs while the player looks at the map, so that the first change of tabs doesn't stall.</summary>
    private static async Task PreloadTabs()
    {
        foreach (var build in (Action[])[Build<Canvas_EquipMain>, Build<Canvas_Shop>, Build<Canvas_Challenge>, Build<Canvas_Camp>])
        {
            await Async.RealDelay(0.15f, CTS.Token);
            build();
        }

        static void Build<T>() where T : UiView => UiManager.Get<T>();
    }

    /// <summary>Called if no window handles the back key. Returns to the map; on the map, asks whether to quit.</summary>
    private static void HandleBackKey()
    {
        if (!UiManager.IsRegistered(UiView.GetPath(typeof(Canvas_Bottom))))
            return; // nothing to do: the lobby isn't built yet
        var bottomBar = UiManager.Get<Canvas_Bottom>();
        if (bottomBar.CurSlot?.TabType != Canvas_Bottom.EBottomTab.World)
        {
            bottomBar.SelectTab(Canvas_Bottom.EBottomTab.World);
            return;
        }
        var popup = Popup_Common.Open("ui_popup_quit_application_title", "ui_popup_quit_application_desc");
        popup.buttonOk.SetString(LocalizationManager.GetLocalizedString("button_common_quit"));
        popup.buttonCancel.SetString(LocalizationManager.GetLocalizedString("button_common_resume"));
        popup.buttonOk.SetListener(GameManager.Instance.Quit);
    }

    private static void OfferToResumeBattle()
    {
        var savedBattle = IngamePlayer.DbContext;
        if (savedBattle is null && Player.DbContext.HasDirtyDocuments)
        {
            // Save the rewards of the last battle. Don't delete the battle's save file before that is done: after a crash, the
            // rewards are restored from it.
            Player.DbContext.SaveChanges(false).Forget();
            return;
        }
        if (!RunValidator.CanResume(savedBattle))
        {
            IngamePlayer.Data.RemoveData();
            return;
        }
        var popup = Popup_Common.Open("outgame_menu_popup_continue_play_title", "outgame_menu_popup_continue_play_desc");
        // Don't let an accidental tap discard the saved battle: ignore taps outside the pop-up, and those meant for the title.
        popup.RequireAnswer();
        Pointer.BlockClicks(IngameUiController.WindowClickBlockTime);
        popup.buttonOk.SetString(LocalizationManager.GetLocalizedString("button_common_resume"));
        popup.buttonCancel.SetString(LocalizationManager.GetLocalizedString("button_common_giveup"));
        popup.buttonOk.SetListener(() =>
        {
            popup.Destroy();
            IngameManager.s_startData = new GameInitData { FromSavedData = true, StageKey = savedBattle.stage.stageKey };
            GameManager.Instance.ChangeScene(ESceneName.Ingame).Forget();
        });
        popup.buttonCancel.SetListener(() =>
        {
            popup.Destroy();
            IngamePlayer.Data.RemoveData();
        });
    }

    /// <summary>Reopens the screen from which the battle was started.</summary>
    private static void ReopenLastScreen(StageEndDTO end)
    {
        switch (end.lastPlayedStage.stage_type)
        {
            case EStageType.survival:
                SelectChallengeTab();
                UiManager.Add<Canvas_Challenge_Survival>();
                break;
            case EStageType.boss_raid:
                SelectChallengeTab();
                UiManager.Add<Canvas_Challenge_BossRaid>();
                if (Player.Challenge_BossRaid.CurrentSeasonCache is { } season && season.SeasonInfo.season_id != IngameManager.s_startData?.BossSeasonId)
                    BossRaidView.ShowNewSeasonToast();
                break;
            case EStageType.daily or EStageType.daily_main:
                UiManager.Add<Canvas_DailyEventDungeon>();
                break;
        }

        // Selects the tab to which the screen's back button leads. Stays on the map if there are unlock animations,
        // because they play there.
        static void SelectChallengeTab()
        {
            if (Player.PendingPopups.UnlockedFeatures.Count == 0)
                UiManager.Get<Canvas_Bottom>().SelectTab(Canvas_Bottom.EBottomTab.Challenge);
        }
    }

    /// <summary>Updates the notification dots that depend on currencies.</summary>
    private static void UpdateNotificationDots()
    {
        if (!GameManager.Instance.IsInitialized)
            return;
        Player.Equipment.UpdateLevelUpAlert();
        Player.Character.UpdateAlert();
    }

    private static void EnqueueView<T>() where T : UiView
    {
        if (UiManager.Get<T>() is IQueueableView view)
            UiManager.Instance.Enqueue(new ViewEnqueueRequest { QueueableView = view });
    }
}
