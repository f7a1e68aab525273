using System.Collections;

namespace HVT;

public struct LevelUpSetupData : IQueueableViewData
{
    /// <summary>The account level that the player has reached.</summary>
    public int Level { get; set; }

    public List<ItemData> Items { get; set; }
}

/// <summary>Shows that the player has reached a new level, and then the rewards one by one.</summary>
[ResourcePath("UI/Outgame/Canvas_Misc/Canvas_adventure_lv_up")]
public sealed class Canvas_LevelUp : UiView, IQueueableView
{
    private const float FirstRewardDelaySeconds = 0.5f;
    private const float RewardIntervalSeconds = 0.15f;

    public SpriteText textLevel = null!;
    public SizeSetter<ItemSlotBase> rewardSlots = null!;
    public ButtonBase bg = null!;
    public Animator fire = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        bg.SetListener(OnClick_Background);
        rewardSlots.DestroyAllChildren();
    }

    public void Setup(IQueueableViewData? data)
    {
        if (data is not LevelUpSetupData levelUp)
            return;
        Player.PendingPopups.LastShownLevel = Math.Max(Player.PendingPopups.LastShownLevel, levelUp.Level);
        Setup(levelUp.Level, levelUp.Items);
    }

    public void Setup(int level, List<ItemData> items)
    {
        textLevel.text = level.ToString();
        StopAllCoroutines(); // stop showing the rewards of the previous level
        StartCoroutine(RevealRewards(items));
    }

    private IEnumerator RevealRewards(List<ItemData> items)
    {
        rewardSlots.SetSize(items.Count);
        rewardSlots.HideInPlace();
        yield return Wait.RealSeconds(FirstRewardDelaySeconds);
        for (var i = 0; i < items.Count; i++)
        {
            rewardSlots[i].Object.SetActive(true);
            rewardSlots[i].Setup(items[i]);
            yield return Wait.RealSeconds(RewardIntervalSeconds);
        }
    }

    /// <summary>
    /// Updates the top bar when the last level-up window closes, because no reward icons fly to the top bar after a level-up.
    /// </summary>
    public override void OnHide()
    {
        base.OnHide();
        if (Player.PendingPopups.LastShownLevel == Player.OutgamePlayer.Level)
            UiManager.GetIfOpen<Canvas_Top>()?.UpdateAll();
    }

    public void OnClick_Background() => UiManager.Pop(this, true);

    public void OnClick_BackButton() => OnClick_Background();
}
