/*
 * Shows one expedition slot and keeps it up to date while time passes. Setup stores the slot data,
 * draws it once and starts a coroutine that updates the countdown every second and redraws the
 * rest only when the state derived from the data differs from currentState. The skip, complete and
 * delete buttons await a request on the player's expeditions and then run Setup again if the
 * screen is still open.
 */
using System.Collections;
using USM;

namespace HVT;

/// <summary>An expedition slot: waiting for the next expedition, ready to start, in progress, or completed.</summary>
public sealed class Camp_Expedition_Slot : Component
{
    public enum EExpeditionType
    {
        Waiting = 0,
        Ready = 1,
        Progressing = 2,
        Completed = 3,
    }

    public Image img_icon = null!;
    public Text text_title = null!, text_time = null!, text_time_progress = null!, text_chrCount = null!;
    public SizeSetter<ItemSlotBase> sizeSetter_rewards = null!;
    public PopupButton_Currency btn_skip = null!;
    public ButtonBase btn_select = null!, btn_Complete = null!, btn_delete = null!;
    public SceneObject characterRanderModelParent = null!;
    public UiStateMachineBehaviour usm = null!;

    public EExpeditionType currentState { get; private set; }

    public ExpeditionSlotCache Cache { get; private set; } = null!;

    private static Canvas_Camp_Expedition Screen => UiManager.Get<Canvas_Camp_Expedition>();

    /// <summary>
    /// Derives the state from the data on each call. Completed is tested before progressing, so an
    /// expedition for which both are true counts as completed.
    /// </summary>
    public static EExpeditionType GetState(ExpeditionSlotCache slot) => slot.ExpeditionCache switch
    {
        null => EExpeditionType.Waiting,
        { ExpeditionCompleted: true } => EExpeditionType.Completed,
        { IsProgressing: true } => EExpeditionType.Progressing,
        _ => EExpeditionType.Ready,
    };

    public void Setup(ExpeditionSlotCache slot)
    {
        Cache = slot;
        // Ends the timer of an earlier Setup. Otherwise each further call would add another
        // endless coroutine to this slot.
        StopAllCoroutines();
        RefreshContent();
        StartCoroutine(UpdateTimerCo());
    }

    public void SetState(EExpeditionType state)
    {
        currentState = state;
        usm.Play(state switch
        {
            EExpeditionType.Ready => "ready",
            EExpeditionType.Progressing => "progressing",
            EExpeditionType.Completed => "completed",
            _ => "waiting",
        });
        // The model is drawn only on entering this state. It reads the heroes from Cache, so Cache
        // has to be set before SetState is called.
        if (state == EExpeditionType.Progressing)
            Refresh_CharacterModel();
    }

    /// <summary>Shows the model of the first hero on the expedition.</summary>
    public void Refresh_CharacterModel() => OutgameManager.CreateCharacter(Cache.ExpeditionCache?.Characters.FirstOrDefault(), characterRanderModelParent);

    public void OnClick_Select()
    {
        if (Cache.ExpeditionCache is { } expedition)
            UiManager.Add<Canvas_Camp_ExpeditionChoose>().Setup(expedition);
    }

    public async Task OnClick_Skip()
    {
        if (Cache.ExpeditionCache is { } expedition)
            ShowRewards(await Player.Camp_Expedition.SendRequest_SkipTimer(expedition));
    }

    public async Task OnClick_Complete()
    {
        if (Cache.ExpeditionCache is { } expedition)
            ShowRewards(await Player.Camp_Expedition.SendRequest_Complete(expedition));
    }

    public async Task OnClick_Delete()
    {
        if (Cache.ExpeditionCache is not { } expedition)
            return;
        // Deleting yields no rewards to present, so the slot is refreshed directly instead of
        // through ShowRewards.
        await Player.Camp_Expedition.SendRequest_Delete(expedition);
        RefreshIfOpen();
    }

    protected override void OnCreate()
    {
        sizeSetter_rewards.DestroyAllChildren();
        btn_select.SetListener(OnClick_Select);
        // The screen and Cache are looked up at the time of the click, so the button acts on the
        // slot data of the latest Setup.
        btn_skip.SetListener(() => Screen.IgnoreRepeatedClicks(OnClick_Skip, Cache)());
        btn_Complete.SetListener(() => Screen.IgnoreRepeatedClicks(OnClick_Complete, Cache)());
        btn_delete.SetListener(() => Screen.IgnoreRepeatedClicks(OnClick_Delete, Cache)());
    }

    private void RefreshContent()
    {
        // Set before the early return, so that a slot without an expedition also switches to its
        // waiting view. The fields below are then left as they were.
        SetState(GetState(Cache));
        if (Cache.ExpeditionCache is not { } expedition)
            return;
        img_icon.Sprite = SpriteAtlasManager.Get(expedition.Info.resource);
        text_title.Value = expedition.Info.Name_Localized;
        // Converts seconds to hours: 7200 gives 2.
        text_time.Value = LocalizationManager.Format("label_hours", expedition.ExpeditionTime / 3600);
        text_chrCount.Value = expedition.Info.max_chr_count.ToString();
        sizeSetter_rewards.SetSize(expedition.Info.reward.Length);
        for (var i = 0; i < expedition.Info.reward.Length; i++)
        {
            // Rewards and amounts are parallel arrays, so each reward needs a range at the same
            // index. The casts drop any fraction before formatting.
            var (min, max) = expedition.Info.reward_amount[i];
            sizeSetter_rewards[i].Setup(SpriteAtlasManager.Get(Table.Currency[expedition.Info.reward[i]].resource_icon), $"{((long)min).ToNumString()}-{((long)max).ToNumString()}");
        }
    }

    private IEnumerator UpdateTimerCo()
    {
        while (true)
        {
            // A state can change merely because time has passed, so it is compared on each tick.
            // Icons and rewards are rebuilt only on a change.
            if (GetState(Cache) != currentState)
                RefreshContent();
            // Counts down to the end of the expedition, or to the next expedition if the slot has
            // none.
            var left = Cache.ExpeditionCache?.GetLeftResearchTime() ?? Cache.GetLeftTimeToNextExpedition();
            text_time_progress.Value = LocalizationManager.Format("label_time_left", UiStringConverter.TimeToString(left, false));
            if (Cache.ExpeditionCache is { } expedition)
                btn_skip.currency.Setup(expedition.GetSkipCost());
            yield return Wait.Seconds(1);
        }
    }

    private void ShowRewards(List<ItemData>? rewards)
    {
        // Null means that there is nothing to present, and the slot then stays as it is.
        if (rewards is null)
            return;
        Canvas_ItemResult.Present(rewards);
        RefreshIfOpen();
    }

    private void RefreshIfOpen()
    {
        // The player may have closed the screen while the request was awaited. Setup would then
        // draw the slot and start its timer for nothing.
        if (UiManager.GetIfOpen<Canvas_Camp_Expedition>() is not null)
            Setup(Cache);
    }
}
