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
                if (!Player.PendingPopups.Unlocks.Remove(content))
                    continue;
                UiManager.Get<Canvas_World>().RefreshFeatureButtons();
                if (GetTab(content) is { } tab)
                {
                    PlayUnlock(UiManager.Get<Canvas_Bottom>().GetTab(tab).Object);
                    await Async.Delay(GuideFingerDelay, CTS.Token);
                    OutgameManager.GetInstanceOrNull()?.PlayGuideFinger(tab);
                }
                else
                    PlayUnlock(GetButton(content)?.Object);
            }
        }
        catch (Exception error) when (error is not OperationCanceledException) // if a battle cancels the animations, the rest plays afterwards
        {
            Player.PendingPopups.Unlocks.ExceptWith(contents); // don't show the features as locked just because their animation failed
            throw;
        }
        finally
        {
            _anim = false; // reset this even after an error, or the window queue would stop here
        }
    }

    private static void PlayUnlock(SceneObject? control)
    {
        if (control?.GetInChildren<LockActivator>(includeInactive: true) is not { } activator)
            return;
        activator.Refresh();
        if (activator.Object.Active) // inactive if the player has changed tabs
            activator.StartRoutine(activator.Unlock());
    }

    private static Canvas_Bottom.EBottomTab? GetTab(EUnlockContent content) => content switch
    {
        EUnlockContent.shop => Canvas_Bottom.EBottomTab.Shop,
        EUnlockContent.equipment => Canvas_Bottom.EBottomTab.Gear,
        EUnlockContent.challenge => Canvas_Bottom.EBottomTab.Challenge,
        EUnlockContent.camp => Canvas_Bottom.EBottomTab.MyRoom,
        _ => null,
    };

    private static Component? GetButton(EUnlockContent content)
    {
        var world = UiManager.Get<Canvas_World>();
        return content switch
        {
            EUnlockContent.daily_mission => world.btnDailyMission,
            EUnlockContent.daily_attend => world.btnAttend,
            EUnlockContent.stage_reward => world.btnStageReward,
            EUnlockContent.patrol => world.btnPatrol,
            EUnlockContent.daily_event => world.btnDailyEvent,
            EUnlockContent.bag => world.btnBag,
            EUnlockContent.daily_attendWelcome => world.btnAttendWelcome,
            _ => null,
        };
    }
}
