using System.Collections;
using System.Globalization;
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
        StopAllRoutines();
        Fill();
        StartRoutine(UpdateTimerCo());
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
        if (state == EExpeditionType.Progressing)
            Refresh_CharacterModel();
    }

    /// <summary>Shows the model of the first hero on the expedition.</summary>
    public void Refresh_CharacterModel() => OutgameManager.CreateCharacter(Cache.ExpeditionCache?.Characters.FirstOrDefault(), characterRanderModelParent);

    public void OnClick_Select()
    {
        if (Cache.ExpeditionCache is { } trail)
            UiManager.Add<Canvas_Camp_ExpeditionChoose>().Setup(trail);
    }

    public async Task OnClick_Skip()
    {
        if (Cache.ExpeditionCache is { } trail)
            ShowBrought(await Player.Camp_Expedition.SendRequest_SkipTimer(trail));
    }

    public async Task OnClick_Complete()
    {
        if (Cache.ExpeditionCache is { } trail)
            ShowBrought(await Player.Camp_Expedition.SendRequest_Complete(trail));
    }

    public async Task OnClick_Delete()
    {
        if (Cache.ExpeditionCache is not { } trail)
            return;
        await Player.Camp_Expedition.SendRequest_Delete(trail);
        Redraw();
    }

    protected override void OnCreate()
    {
        sizeSetter_rewards.DestroyAllChildren();
        btn_select.SetListener(OnClick_Select);
        btn_skip.SetListener(() => Screen.Once(OnClick_Skip, Cache)());
        btn_Complete.SetListener(() => Screen.Once(OnClick_Complete, Cache)());
        btn_delete.SetListener(() => Screen.Once(OnClick_Delete, Cache)());
    }

    private void Fill()
    {
        SetState(GetState(Cache));
        if (Cache.ExpeditionCache is not { } trail)
            return;
        img_icon.Sprite = SpriteAtlasManager.Get(trail.Info.resource);
        text_title.Value = trail.Info.Name_Localized;
        text_time.Value = LocalizationManager.Format("label_hours", trail.ExpeditionTime / 3600);
        text_chrCount.Value = trail.Info.max_chr_count.ToString(CultureInfo.InvariantCulture);
        sizeSetter_rewards.SetSize(trail.Info.reward.Length);
        for (var i = 0; i < trail.Info.reward.Length; i++)
        {
            var (least, most) = trail.Info.reward_amount[i];
            sizeSetter_rewards[i].Setup(SpriteAtlasManager.Get(Table.Currency[trail.Info.reward[i]].resource_icon), $"{((long)least).ToNumString()}-{((long)most).ToNumString()}");
        }
    }

    private IEnumerator UpdateTimerCo()
    {
        while (true)
        {
            if (GetState(Cache) != currentState)
                Fill();
            var left = Cache.ExpeditionCache?.GetLeftResearchTime() ?? Cache.GetLeftTimeToNextExpedition();
            text_time_progress.Value = LocalizationManager.Format("label_time_left", UiStringConverter.TimeToString(left, false));
            if (Cache.ExpeditionCache is { } trail)
                btn_skip.currency.Setup(trail.GetSkipCost());
            yield return Wait.Seconds(1);
        }
    }

    private void ShowBrought(List<ItemData>? brought)
    {
        if (brought is null)
            return;
        Canvas_ItemResult.Present(brought);
        Redraw();
    }

    private void Redraw()
    {
        if (UiManager.Opened<Canvas_Camp_Expedition>() is not null)
            Setup(Cache);
    }
}
