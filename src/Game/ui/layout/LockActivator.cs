using System.Collections;

namespace HVT;

/// <summary>Shows a lock on a feature until the feature is unlocked. A click shows the player the unlock condition.</summary>
public sealed class LockActivator : Component
{
    private const float UnlockEffectDelaySeconds = 0.3f;

    public EUnlockContent content;
    public SceneObject? obj_lock;
    public Button? btn;

    /// <summary>An object that is inactive until the feature is unlocked.</summary>
    public SceneObject? obj_disableOnLocked;
    public Animator? anim;

    protected override void OnCreate()
    {
        btn?.AddClickHandler(OnClick);
        Refresh();
    }

    /// <summary>
    /// Whether to show the feature as unlocked. A newly unlocked feature still looks locked until its unlock animation starts.
    /// </summary>
    public static bool LooksUnlocked(EUnlockContent content) => UiServices.IsContentsUnlocked(content) && !Player.PendingPopups.UnlockedFeatures.Contains(content);

    public static void RefreshAll(SceneObject root)
    {
        foreach (var activator in root.GetAllInChildren<LockActivator>(includeInactive: true))
            activator.Refresh();
    }

    public void Refresh()
    {
        var unlocked = LooksUnlocked(content);
        obj_lock?.SetActive(!unlocked);
        obj_disableOnLocked?.SetActive(unlocked);
    }

    public void OnClick()
    {
        if (!UiServices.IsContentsUnlocked(content))
            ToastMessageUtil.DoMessage_Locked(content);
    }

    /// <summary>Plays the unlock animation.</summary>
    public IEnumerator Unlock()
    {
        anim?.Play("ui_lock_start");
        yield return Wait.Seconds(UnlockEffectDelaySeconds);
        ResourceManager.Instantiate("Effect/Common/Fx_UnLock_00", UiManager.SceneRoot.safeArea).Position = Object.Position;
    }
}
