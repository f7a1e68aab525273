using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Level-up windows, unlock animations, and the finger that points at new features.</summary>
public sealed partial class OutgameManager
{
    private const float GuideFingerOffsetY = 30; // pixels above the tab's center

    private SceneObject? guideFinger;

    /// <summary>Queues a window for each level gained.</summary>
    public void ShowPlayerLevelUp(int prevLvl, int currentLvl)
    {
        for (var level = prevLvl + 1; level <= currentLvl; level++)
            UiManager.Instance.Enqueue<Canvas_LevelUp>(new LevelUpSetupData { Level = level, Items = Player.OutgamePlayer.GetLevelUpRewards(level) });
    }

    /// <summary>Queues the unlock animations of these features, to be played when no window covers the lobby.</summary>
    public void DoUnlockContentAnim(List<EUnlockContent> unlockedContents)
    {
        UiManager.Get<Canvas_World>().RefreshFeatureButtons();
        LockActivator.RefreshAll(UiManager.Get<Canvas_Bottom>().Object);
        StartCoroutine(EnqueueUnlockAnimations(unlockedContents));
    }

    /// <summary>Shows a finger that points at a screen position until a window opens or closes.</summary>
    public void PlayGuideFinger(Vector2 position)
    {
        if (!guideFinger.IsAlive())
            guideFinger = ResourceManager.Instantiate("UI/Outgame/Guide/UI_guideFinger", UiManager.SceneRoot.popup);
        guideFinger.SetActive(false);
        guideFinger.SetActive(true);
        guideFinger.Position = position;
    }

    public void PlayGuideFinger(Canvas_Bottom.EBottomTab type)
    {
        var tab = UiManager.Get<Canvas_Bottom>().GetTab(type).Object;
        PlayGuideFinger(tab.Position + new Vector2(0, GuideFingerOffsetY * tab.WorldScale.Y));
    }

    private static IEnumerator EnqueueUnlockAnimations(List<EUnlockContent> contents)
    {
        yield return WaitUntilRewardsShown(static () => UiManager.TopView is not null || UiManager.Instance.HasQueuedViews || Player.PendingPopups.LastShownLevel < Player.OutgamePlayer.Level);
        UiManager.Instance.Enqueue(new ViewEnqueueRequest
        {
            QueueableView = new UnlockAnimation(),
            SetupData = new UnlockAnimation.UnlockAnimSetupData { contents = contents },
        });
    }

    private void OnPlayerLevelUp(object[] levels) => StartCoroutine(ShowLevelUpAfterRewards((int)levels[0], (int)levels[1]));

    /// <summary>
    /// Shows the level-up windows after all reward windows and flying icons, or after the battle if one starts first.
    /// </summary>
    private IEnumerator ShowLevelUpAfterRewards(int prevLvl, int currentLvl)
    {
        yield return WaitUntilRewardsShown(static () => Player.PendingPopups.Rewards.Count > 0);
        ShowPlayerLevelUp(prevLvl, currentLvl);
    }

    private void OnUnlockChanged(object[] contents) => DoUnlockContentAnim([.. (EUnlockContent[])contents[0]]);

    private void OnUiChanged()
    {
        if (guideFinger.IsAlive())
            guideFinger.SetActive(false);
    }
}
