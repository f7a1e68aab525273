using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Levels gained, contents opened, and the finger that points at what is new.</summary>
public sealed partial class OutgameManager
{
    private const float FingerAbove = 30; // pixels over a tab's middle

    private SceneObject? guideFinger;

    /// <summary>One window for each level gained, after whatever waits already.</summary>
    public void ShowPlayerLevelUp(int prevLvl, int currentLvl)
    {
        for (var level = prevLvl + 1; level <= currentLvl; level++)
            UiManager.Instance.Enqueue<Canvas_LevelUp>(new LevelUpSetupData { Level = level, Items = Player.OutgamePlayer.GetLevelUpRewards(level) });
    }

    /// <summary>Springs the locks of these contents open when the turn comes, and nothing lies over them any more.</summary>
    public void DoUnlockContentAnim(List<EUnlockContent> unlockedContents)
    {
        UiManager.Get<Canvas_World>().RefreshDoors();
        LockActivator.RefreshAll(UiManager.Get<Canvas_Bottom>().Object);
        StartRoutine(UnlockWhenSeen(unlockedContents));
    }

    /// <summary>"Here!": the fingertip lies on this place of the screen until something opens or closes.</summary>
    public void PlayGuideFinger(Vector2 position)
    {
        if (!guideFinger.Alive())
            guideFinger = ResourceManager.Instantiate("UI/Outgame/Guide/UI_guideFinger", UiManager.SceneRoot.popup);
        guideFinger.SetActive(false);
        guideFinger.SetActive(true);
        guideFinger.Position = position;
    }

    public void PlayGuideFinger(Canvas_Bottom.EBottomTab type)
    {
        var tab = UiManager.Get<Canvas_Bottom>().GetTab(type).Object;
        PlayGuideFinger(tab.Position + new Vector2(0, FingerAbove * tab.WorldScale.Y));
    }

    private static IEnumerator UnlockWhenSeen(List<EUnlockContent> contents)
    {
        yield return WaitForGoods(static () => UiManager.TopView is not null || UiManager.Instance.HasQueued || Player.News.Level < Player.OutgamePlayer.Level);
        UiManager.Instance.Enqueue(new ViewEnqueueRequest
        {
            QueueableView = new UnlockAnimation(),
            SetupData = new UnlockAnimation.UnlockAnimSetupData { contents = contents },
        });
    }

    private void OnPlayerLevelUp(object[] levels) => StartRoutine(CheerAfterTheGoods((int)levels[0], (int)levels[1]));

    /// <summary>Nothing flies across a new level. Should a fight begin first, it is cheered after that.</summary>
    private IEnumerator CheerAfterTheGoods(int prevLvl, int currentLvl)
    {
        yield return WaitForGoods(static () => Player.News.Goods.Count > 0);
        ShowPlayerLevelUp(prevLvl, currentLvl);
    }

    private void OnUnlockChanged(object[] contents) => DoUnlockContentAnim([.. (EUnlockContent[])contents[0]]);

    private void OnUiChanged()
    {
        if (guideFinger.Alive())
            guideFinger.SetActive(false);
    }
}
