namespace HVT;

/// <summary>The HUD: counters, progress, and buttons for speed, pause and hero switch.</summary>
[ResourcePath("UI/Ingame/Canvas_IngameMain")]
public sealed class Canvas_IngameMain : UiView
{
    private RollingNumber _killCounter = null!;
    private RollingNumber _goldCounter = null!;
    private RollingNumber _itemCounter = null!;
    private ComboSystem? _comboSystem;
    private int _shownTenthsOfSecond = -1;

    public SceneObject obj_gold = null!;
    public SceneObject obj_researchPoint = null!;
    public Text textGold = null!;
    public Text textKill = null!;
    public Text textItem = null!;

    /// <summary>Pulses the gold counter.</summary>
    public Sequence goldAnim = null!;

    public SceneObject speedx1 = null!;
    public SceneObject speedx2 = null!;
    public ButtonBase buttonPause = null!;
    public ButtonBase buttonSpeed = null!;
    public ButtonBase buttonTag = null!;
    public SceneObject obj_tag = null!;

    public IngameDisplayCombo combo = null!;
    public UI_StageProgressSlider progressSlider = null!;

    /// <summary>Counters for kills, gold and items, below the progress bar or the timer.</summary>
    public UiRect counters = null!;

    public SceneObject obj_timer = null!;
    public Text text_timer = null!;
    public Text text_progress = null!;

    // ---- counters

    public void SetKillText(long kills) => _killCounter.RollTo(kills);

    public void SetGoldText(long gold) => _goldCounter.RollTo(gold);

    public void SetItemText(long items) => _itemCounter.RollTo(items);

    /// <summary>Updates the counter for gold or research points. Does nothing if the icon of this currency is hidden.</summary>
    private void UpdateCurrencyCounter(SceneObject icon, long amount)
    {
        if (!icon.ActiveSelf)
            return;
        SetGoldText(amount);
        goldAnim.Play();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        _killCounter = new RollingNumber(textKill, RollingNumber.FormatWithThousandsSeparators);
        _goldCounter = new RollingNumber(textGold, RollingNumber.FormatWithThousandsSeparators);
        _itemCounter = new RollingNumber(textItem, RollingNumber.FormatWithThousandsSeparators);
        buttonPause.SetListener(OnClick_Puase);
        buttonSpeed.SetListener(OnClick_Speed);
        buttonTag.SetListener(OnClick_Tag);
    }

    protected override void OnEnable()
    {
        Subscribe(UiEvent.Ingame_MonsterDead, _ => SetKillText(Game.Current.Score));
        Subscribe(UiEvent.Ingame_PlayerSwitch, _ => progressSlider.heroPortrait.Sprite = SpriteAtlasManager.Get(Game.Current.CurPlayer.Info.resource_portrait));
        Subscribe(UiEvent.Ingame_UpdateReward, _ => SetItemText(Game.Current.Stage.RewardItems));
        Subscribe(UiEvent.Ingame_UpdateGold, _ => UpdateCurrencyCounter(obj_gold, Game.Current.Stage.RewardGold));
        Subscribe(UiEvent.Ingame_UpdateResearchPoint, _ => UpdateCurrencyCounter(obj_researchPoint, Game.Current.Stage.RewardResearchPoint));
    }

    // ---- updating the HUD

    /// <summary>Sets the counters without an animation, because a resumed run doesn't start at 0.</summary>
    public override void OnShow()
    {
        var run = Game.Current;
        _killCounter.Set(run.Score);
        _itemCounter.Set(run.Stage.RewardItems);
        _goldCounter.Set(obj_researchPoint.ActiveSelf ? run.Stage.RewardResearchPoint : run.Stage.RewardGold);
        SetSpeedText((EGameSpeed)GameSettings.GameSpeed.Value);

        obj_gold.Parent!.SetActive(run.Goal != EGoal.Damage); // boss raids don't pay gold
        progressSlider.Object.SetActive(run.Goal == EGoal.Progress);
        obj_timer.SetActive(run.Goal == EGoal.Time);
        if (run.Goal is not (EGoal.Progress or EGoal.Time))
            // Move the counters up if there is neither a progress bar nor a timer above them.
            counters.AnchoredPosition = counters.AnchoredPosition with { Y = progressSlider.Object.Get<UiRect>()!.AnchoredPosition.Y };
        if (run.Goal == EGoal.Progress)
        {
            progressSlider.SetPortraits(SpriteAtlasManager.Get(run.CurPlayer.Info.resource_portrait), GetMonsterSprite(run.CurStage.boss_final_key));
            progressSlider.SetMidBossCount(run.CurStage.GetMidBossCount());
            progressSlider.UpdateProgress();
        }
        _comboSystem = run.Combo;
        _comboSystem.ComboChanged += combo.Combo_ComboChanged;
        combo.Hide();
    }

    public override void OnHide()
    {
        if (_comboSystem is not null)
            _comboSystem.ComboChanged -= combo.Combo_ComboChanged;
        _comboSystem = null;
    }

    protected override void OnUpdate()
    {
        _killCounter.Update(Time.RealDelta);
        _goldCounter.Update(Time.RealDelta);
        _itemCounter.Update(Time.RealDelta);
        // Stop updating after the end of the run. Exception: if the hero has survived until the time was up, the timer still
        // has to show the full time.
        if (Game.Current is not { } run || run is { IsGameEnd: true } and not { Goal: EGoal.Time, CurPlayer.IsDead: false })
            return;
        switch (run.Goal)
        {
            case EGoal.Progress:
                progressSlider.UpdateProgress();
                break;
            case EGoal.Time:
                ShowTime(Math.Min(run.GameTime, run.EndTime), run.EndTime);
                break;
            case EGoal.Damage:
                SetKillText(run.Score); // boss raids show the total damage instead of kills
                break;
        }
    }

    /// <summary>The sprite of a monster has the same name as its actor data.</summary>
    private static Sprite? GetMonsterSprite(int monsterKey) =>
        SpriteAtlasManager.Get("Monster." + Path.GetFileName(Table.Monster[monsterKey].resource_path));

    private void ShowTime(float now, float end)
    {
        if ((int)(now * 10) == _shownTenthsOfSecond)
            return;
        _shownTenthsOfSecond = (int)(now * 10);
        var time = TimeSpan.FromSeconds(now);
        text_timer.Value = $"{time.Minutes:00}:{time.Seconds:00}";
        text_progress.Value = (now / end).ToString("0.0%");
    }

    // ---- buttons

    /// <summary>Opens the pause screen, unless the run has ended.</summary>
    public void OnClick_Puase()
    {
        if (Game.Current.GameState != EGameState.End)
            UiManager.Add<Canvas_Pause>();
    }

    public void OnClick_Speed()
    {
        var speed = GameSettings.GameSpeed.Value == (int)EGameSpeed.x1 ? EGameSpeed.x2 : EGameSpeed.x1;
        GameSettings.GameSpeed.Value = (int)speed;
        IngameManager.Instance.SetGameSpeed(speed);
        SetSpeedText(speed);
    }

    public void OnClick_Tag()
    {
        if (Game.Current.Character.CheckSwitchCooltimePassed())
            Game.Current.TrySwitchPlayer();
        else
            obj_tag.Get<Canvas_TagBubble>()?.ShowChatbubble(LocalizationManager.GetLocalizedString("ingame_guide_tagmatch_wait"), 1);
    }

    public void SetSpeedText(EGameSpeed speed)
    {
        speedx1.SetActive(speed == EGameSpeed.x1);
        speedx2.SetActive(speed == EGameSpeed.x2);
    }
}
