using System.Collections;

namespace HVT;

/// <summary>Content of the result screen. Shows gold and kills, the account level and the rewards one after another.</summary>
/// <remarks>Uses real time, because the battle is paused.</remarks>
[RequireComponent(typeof(UiRect))]
public sealed class UI_IngameEnd : OutgameSimpleView
{
    private const float StepDelay = 0.3f;
    private const float HeightWithoutRewards = 232;
    private const float BarFillSpeed = 1.2f; // bar lengths per second

    private bool _animationEnd;

    public Text textHeadline = null!;
    public Text textStage = null!;
    public CountingText textGold = null!;
    public CountingText textKill = null!;
    public Text textLevel = null!;
    public Text textExp = null!;
    public SceneObject obj_goldIcon = null!;
    public SceneObject obj_researchPointIcon = null!;
    public SceneObject obj_killIcon = null!;
    public SceneObject obj_damageIcon = null!;
    public Slider expSlider = null!;
    public ButtonBase btnExit = null!;
    public ButtonBase btnStatistic = null!;

    /// <summary>The panel with all numbers and rewards.</summary>
    public UiRect resultPanel = null!;
    public SceneObject obj_topText = null!;
    public SceneObject obj_goldAndKill = null!;
    public SceneObject obj_level = null!;
    public SceneObject obj_rewards = null!;
    public SceneObject obj_empty = null!;
    public SizeSetter<ItemSlotBase> rewardSlots = null!;

    public Sequence levelUpAnim = null!;

    protected override void OnCreate()
    {
        btnExit.SetListener(OnClick_Exit);
        btnStatistic.SetListener(OnClick_Statistic);
    }

    public void PlayAnim(int prevLevel, long prevExp, int level, long exp) => StartCoroutine(DoAnim_Open(prevLevel, prevExp, level, exp));

    private IEnumerator DoAnim_Open(int prevLevel, long prevExp, int level, long exp)
    {
        _animationEnd = false;
        foreach (var block in (SceneObject[])[obj_topText, obj_goldAndKill, obj_level, obj_rewards, obj_empty, btnExit.Object, btnStatistic.Object])
            block.SetActive(false);

        var (run, end) = (Game.Current, Game.StageEndData!);
        var rewards = new List<ItemData>(run.Stage.GetRewards());
        var isResearch = run.CurStage.DropsResearchPoints;
        var top = isResearch ? CurrencyKey.ResearchPoint : CurrencyKey.Gold;
        var earned = rewards.Find(it => it.key == top).amount;
        rewards.RemoveAll(it => it.key == top || it.key == CurrencyKey.AccountExp);
        SetExpText(prevLevel, prevExp, GetRequiredExp(prevLevel));
        // Boss raids show the damage instead of kills and gold.
        var isBossRaid = run.Goal == EGoal.Damage;
        textStage.Value = run.CurStage.StageName_Localized + (run.Rank.Length > 0 ? $" · {run.Rank}" : "");
        obj_goldIcon.Parent!.SetActive(!isBossRaid); // boss raids don't pay gold
        obj_goldIcon.SetActive(!isResearch);
        obj_researchPointIcon.SetActive(isResearch);
        textGold.Set(0, CurrencyConverter.ToNumString);
        obj_killIcon.SetActive(!isBossRaid);
        obj_damageIcon.SetActive(isBossRaid);
        textKill.Set(0, isBossRaid ? CurrencyConverter.ToNumString : null);
        if (end.IsSuccessfulBossRaid)
            textHeadline.Value = LocalizationManager.GetLocalizedString("ingame_ui_hunt");
        // Make the panel smaller if there are no rewards to list below the gold.
        if (rewards.Count == 0 && end.IsSuccess)
            resultPanel.Height = HeightWithoutRewards;
        yield return Wait.RealSeconds(StepDelay);

        Pop(obj_topText);
        yield return Wait.RealSeconds(StepDelay);
        Pop(obj_goldAndKill);
        textGold.CountTo(earned);
        textKill.CountTo(end.score);
        for (var ticks = 4; ticks > 0; ticks--)
        {
            BattleSound.CounterTick.Play();
            yield return Wait.RealSeconds(StepDelay / 4);
        }
        if (earned > 0 && !isResearch)
            UiSound.Coin.Play();
        Pop(obj_level);
        yield return Wait.RealSeconds(StepDelay);
        if (rewards.Count == 0 && !end.IsSuccess)
            Pop(obj_empty);
        Pop(obj_rewards);
        yield return RewardAnim(rewards);
        yield return SliderAnim(prevLevel, prevExp, level, exp);
        Pop(btnExit.Object);
        Pop(btnStatistic.Object);
        Pointer.BlockClicks(IngameUiController.WindowClickBlockTime);
        _animationEnd = true;
    }

    private IEnumerator RewardAnim(List<ItemData> rewards)
    {
        rewardSlots.SetSize(rewards.Count);
        rewardSlots.HideInPlace();
        yield return Wait.RealSeconds(StepDelay);
        var best = rewards.Count == 0 ? -1 : rewards.IndexOf(rewards.MaxBy(GetRank));
        for (var i = 0; i < rewards.Count; i++)
        {
            var slot = rewardSlots[i];
            slot.Object.SetActive(true);
            slot.Setup(rewards[i]);
            ItemSlot.DoAnim_SlotActive(slot.Object, slot.Object);
            SetHaloVisible(slot.Object, i == best);
            Pop(slot.Object);
            UiSound.Reveal.Play();
            yield return Wait.RealSeconds(0.1f);
        }
        yield return Wait.RealSeconds(StepDelay);
    }

    private static int GetRank(ItemData item) => item.type == EItemType.Equip ? Table.Equip[item.key].equip_rank : Table.Currency[item.key].rank;

    /// <summary>Shows or hides the halo behind the content of a slot.</summary>
    private static void SetHaloVisible(SceneObject slot, bool visible)
    {
        if (slot.FindChild("halo") is not { } halo)
            return;
        halo.SetAsFirstSibling();
        halo.SetActive(visible);
    }

    /// <summary>Fills the bar once for each level gained, and stops at the new value.</summary>
    private IEnumerator SliderAnim(int prevLevel, long prevExp, int level, long exp)
    {
        expSlider.Object.SetActive(true);
        if (prevLevel == level && prevExp == exp)
            yield break;
        var target = GetExpProgress(exp, GetRequiredExp(level));
        var rate = GetExpProgress(prevExp, GetRequiredExp(prevLevel));
        for (var shownLevel = prevLevel; ;)
        {
            rate += BarFillSpeed * Time.RealDelta;
            if (shownLevel >= level && rate >= Math.Min(1, target))
                break;
            if (rate >= 1)
            {
                rate = 0;
                shownLevel++;
                levelUpAnim.Play();
                BattleSound.LevelUp.Play();
            }
            SetExpText(shownLevel, (long)(rate * GetRequiredExp(shownLevel)), GetRequiredExp(shownLevel));
            yield return null;
        }
        SetExpText(level, exp, GetRequiredExp(level));
    }

    /// <summary>Experience needed to complete a level, or -1 for the last one.</summary>
    private static long GetRequiredExp(int level) =>
        Player.OutgamePlayer.LevelSystem is var levels && level < levels.MaxLevel ? levels.GetExpToLevelUp(level) : -1;

    private static float GetExpProgress(long exp, long requiredExp) => requiredExp > 0 ? (float)exp / requiredExp : 1;

    public void SetExpText(int level, long exp, long max)
    {
        textLevel.Value = $"Lv.{level}";
        textExp.Value = max > 0 ? $"{exp.ToNumString()}/{max.ToNumString()}" : "";
        expSlider.Value = GetExpProgress(exp, max);
    }

    private static void Pop(SceneObject block)
    {
        block.SetActive(true);
        Tween.Scale(block, 1).From(0.3f).WithDuration(StepDelay).WithEase(Ease.OutBack).IgnoreTimeScale();
    }

    public void OnClick_Exit() => ExitGame();

    public void ExitGame()
    {
        if (!_animationEnd)
            return;
        _animationEnd = false; // makes the check above ignore further clicks
        GameManager.Instance.ChangeScene(ESceneName.Outgame).Forget();
    }

    public static void OnClick_Statistic() => UiManager.Add<Canvas_Statistic>();
}
