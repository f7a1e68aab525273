namespace HVT;

/// <summary>Plays the unlock animations of new features one after another, and points at each new tab.</summary>
public sealed class UnlockAnimation : IQueueableView
{
    private const float GuideFingerDelay = 0.5f; // seconds

    private bool _anim;

    public sealed class UnlockAnimSetupData : IQueueableViewData
    {
        public List<EUnlockContent>? contents;
    }

    public bool IsActive => _anim;

    public void Setup(IQueueableViewData? data)
    {
        _anim = data is UnlockAnimSetupData { contents.Count: > 0 };
        if (_anim)
            Anim(((UnlockAnimSetupData)data!).contents!).Forget();
    }

    public async Task Anim(List<EUnlockContent> contents)
    {
        try
        {
            foreach (var content in contents)
            {
                if (!Player.PendingPopups.UnlockedFeatures.Remove(content))
                    continue;
                UiManager.Get<Canvas_World>().RefreshFeatureButtons();
                if (UiManager.Get<Canvas_Bottom>().FindTab(content) is { } tab)
                {
                    PlayUnlock(tab.Object);
                    await Async.Delay(GuideFingerDelay, CTS.Token);
                    OutgameManager.GetInstanceOrNull()?.PlayGuideFinger(tab.TabType);
                }
                else
                    PlayUnlock(UiManager.Get<Canvas_World>().FindButton(content)?.Object);
            }
        }
        // If a battle cancels the animations, the features stay in the list, and their animations are played after the battle.
        catch (Exception error) when (error is not OperationCanceledException)
        {
            Player.PendingPopups.UnlockedFeatures.ExceptWith(contents); // don't show the features as locked just because their animation failed
            throw;
        }
        finally
        {
            _anim = false; // reset the flag even after an error, or the window queue would stop here
        }
    }

    private static void PlayUnlock(SceneObject? control)
    {
        if (control?.GetInChildren<LockActivator>(includeInactive: true) is not { } activator)
            return;
        activator.Refresh();
        if (activator.Object.Active) // skip the animation if the player has switched to another lobby tab
            activator.StartCoroutine(activator.Unlock());
    }
}
