using System.Numerics;

namespace HVT;

/// <summary>The methods that the battle calls through <see cref="IBattleUi"/>.</summary>
public sealed partial class IngameUiController
{
    private const float GuideOffsetY = -464; // pixels; below the hero, so that the guide doesn't cover the path ahead

    private HealthBar? _healthBar;
    private SceneObject? _lowHealthBorder;

    /// <summary>Shows the boss banner. If the battle is paused, waits until it resumes. Returns the banner's duration in seconds.</summary>
    public float AnnounceBoss(int monsterKey)
    {
        var banner = UiManager.Get<Canvas_BossWarning>();
        Announce().Forget();
        return banner.time;

        async Task Announce()
        {
            await Async.Until(static () => !IngameManager.Instance.IsPaused, CTS.Token);
            UiManager.Add(banner);
            banner.Setup(monsterKey);
        }
    }

    public void ShowBossHp(Damageable boss) => UiManager.Get<Canvas_BossHp>().Setup(boss);

    public void SetGuideArrowTarget(Vector2 position)
    {
        _worldCanvas.bossRoomArrow.TargetPosition = position;
        _worldCanvas.bossRoomArrow.Object.SetActive(true);
    }

    public void ShowDamage(Vector2 position, int damage, bool critical, float spread, float scale) =>
        _worldCanvas.CreateDamageText(position, new DamgeTextData(damage, critical), spread, scale);

    public void SetHealthBarVisible(PC hero, bool visible)
    {
        if (!_healthBar.IsAlive())
            _healthBar = _worldCanvas.CreateHealthBar();
        _healthBar.RegisterDamabeable(hero);
        _healthBar.Refresh();
        _healthBar.Object.SetActive(visible);
    }

    public void SetLowHealthWarningVisible(bool visible)
    {
        if (!_lowHealthBorder.IsAlive())
        {
            if (!visible)
                return;
            _lowHealthBorder = Template.Create("UI/Ingame/Canvas_HPRed", UiManager.SceneRoot.safeArea);
            _lowHealthBorder.SetAsFirstSibling();
        }
        _lowHealthBorder.SetActive(visible);
    }

    public void ShowHeroSwitch(int fromCharacter, int toCharacter) => UiManager.Add<Canvas_TagMatch>().Init(fromCharacter, toCharacter);

    /// <summary>Shows a message of the guide character as part of the HUD, which fades out when a window opens.</summary>
    public void ShowGuideMessage(string textKey, float seconds) =>
        UiGuide_Chr.Say(UiManager.Get<Canvas_IngameMain>().Object, textKey, seconds).Object.LocalPosition += new Vector2(0, GuideOffsetY);

    public void SetHudVisible(bool visible)
    {
        if (visible)
        {
            UiManager.Show<Canvas_IngameMain>();
            UiManager.Show<Canvas_Exp>();
            return;
        }
        UiManager.Clear();
        UiManager.Pop<Canvas_IngameMain>();
        UiManager.Pop<Canvas_Exp>();
    }

    public async Task ShowResult(StageEndDTO end)
    {
        UiManager.Clear();
        await Async.NextFrame(CTS.Token);
        if (end is { win: true, completeNewChapter: true })
            await ShowPuzzlePiece(end.lastPlayedStage.chapter_num);
        var result = end.IsSuccess ? UiManager.Add<Canvas_IngameEnd_Success>().ingameEnd : UiManager.Add<Canvas_IngameEnd_Fail>().ingameEnd;
        result.PlayAnim(end.prevLevel, end.prevExp, end.curLevel, end.curExp);
    }

    private static async Task ShowPuzzlePiece(int chapter)
    {
        var puzzle = UiManager.Add<Canvas_Puzzle>();
        puzzle.StartCoroutine(puzzle.SetupWithAnim(chapter));
        await Async.Until(() => !puzzle.IsAlive() || !puzzle.PlayingAnim, CTS.Token);
    }

    public void ShowSaveError()
    {
        UiManager.Clear();
        var notice = Popup_Common.Open("ui_popup_error_title", "toast_popup_common_network");
        notice.RequireAnswer();
        notice.buttonCancel.Object.SetActive(false);
        // Restart the game to discard rewards that exist only in memory, because saving them failed.
        notice.buttonOk.SetListener(static () => GameManager.Instance.Restart());
    }
}
