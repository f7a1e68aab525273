using System.Collections;
using USM;

namespace HVT;

/// <summary>A slot for researching a relic: locked, empty, in progress or completed.</summary>
public sealed class Camp_Research_RelicSlot : Component
{
    public Image img_icon_researching = null!, img_icon_completed = null!;
    public CharacterStarList stars_researching = null!, stars_completed = null!;
    public Text text_timer = null!;
    public PopupButton_Currency btn_skipTime = null!;
    public ButtonBase btn_unlock = null!, btn_selectRelic = null!, btn_complete = null!;
    public CurrencyUi currency_unlock = null!;
    public UiStateMachineBehaviour usm = null!;

    public RelicSlotCache Cache { get; private set; } = null!;

    private static Canvas_Camp_Research Screen => UiManager.Get<Canvas_Camp_Research>();

    public void Setup(RelicSlotCache slot)
    {
        Cache = slot;
        StopAllCoroutines();
        if (!slot.IsUnlocked)
        {
            usm.Play("locked");
            currency_unlock.Setup(slot.ProductCache.GetCost()!.Value);
        }
        else if (slot.RelicItem is not { } relic)
            usm.Play("empty");
        else if (relic.ResearchCompleted)
        {
            usm.Play("completed");
            relic.ShowIconAndStars(img_icon_completed, stars_completed);
        }
        else
        {
            usm.Play("researching");
            relic.ShowIconAndStars(img_icon_researching, stars_researching);
            StartCoroutine(UpdateLeftTimeTimer());
        }
    }

    public IEnumerator UpdateLeftTimeTimer()
    {
        while (Cache.RelicItem is { ResearchCompleted: false } relic)
        {
            text_timer.Value = UiStringConverter.TimeToString(relic.GetLeftResearchTime(), false);
            btn_skipTime.currency.Setup(relic.GetSkipCost());
            yield return Wait.Seconds(1);
        }
        if (Cache.HasRelic)
            Setup(Cache);
    }

    public void OnClick_Unlock()
    {
        if (Cache.IsUnlocked)
            return;
        var cost = Cache.ProductCache.GetCost()!.Value;
        var popup = Popup_Common.Open("outgame_camp_research_relic_unlock_title",
            cost.key == CurrencyKey.Gem ? "outgame_camp_research_relic_unlock_desc_gem" : "outgame_camp_research_relic_unlock_desc", cost.amount);
        popup.buttonOk.SetListener(() =>
        {
            if (Cache.ProductCache.HasPurchaseCost())
                popup.Destroy();
            Screen.IgnoreRepeatedClicks(Unlock, Cache)();
        });
    }

    public void OnClick_SelectRelic()
    {
        if (Cache.HasRelic)
            return;
        if (Player.Camp_Research.GetRelicsNotResearching().Count == 0)
            ToastMessageUtil.DoMessageByKey("outgame_camp_research_no_relic");
        else
            UiManager.Add<Canvas_Camp_ResearchChoose>().Setup(Cache.Index);
    }

    public async Task OnClick_SkipTime()
    {
        if (Cache.RelicItem is { } relic)
            ShowRewards(await Player.Camp_Research.SendRequest_SkipRelicTimer(relic));
    }

    public async Task OnClick_Complete()
    {
        if (Cache.RelicItem is { ResearchCompleted: true } relic)
            ShowRewards(await Player.Camp_Research.SendRequest_CompleteRelic(relic));
    }

    protected override void OnCreate()
    {
        btn_unlock.SetListener(OnClick_Unlock);
        btn_selectRelic.SetListener(OnClick_SelectRelic);
        btn_skipTime.SetListener(() => Screen.IgnoreRepeatedClicks(OnClick_SkipTime, Cache)());
        btn_complete.SetListener(() => Screen.IgnoreRepeatedClicks(OnClick_Complete, Cache)());
    }

    private async Task Unlock()
    {
        if (await Player.Camp_Research.SendRequest_BuyRelicSlot(Cache.Index))
            UiManager.GetIfOpen<Canvas_Camp_Research>()?.Refresh_Relics();
    }

    private static void ShowRewards(List<ItemData>? rewards)
    {
        if (rewards is null)
            return;
        Canvas_ItemResult.Present(rewards);
        UiManager.GetIfOpen<Canvas_Camp_Research>()?.Refresh_Relics();
    }
}
