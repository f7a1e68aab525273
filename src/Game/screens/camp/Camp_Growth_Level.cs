using System.Collections;

namespace HVT;

/// <summary>
/// A row of the talent tree, with the talents of one level: up to four basic talents and possibly an epic talent.
/// </summary>
public sealed class Camp_Growth_Level : ListCell
{
    private const float GaugeFractionPerTalent = 0.25f;

    public EventGrowthItemSlot slot_normal1 = null!, slot_normal2 = null!, slot_normal3 = null!, slot_normal4 = null!, slot_epic = null!;
    public Text text_level = null!;
    public SceneObject obj_guage = null!, obj_guageLine = null!;
    public Slider slider_guage = null!;

    private List<TalentInfo> _group = [];

    /// <summary>Slots of the basic talents, from bottom to top.</summary>
    private EventGrowthItemSlot[] BasicSlots => [slot_normal4, slot_normal3, slot_normal2, slot_normal1];

    public void Setup(List<TalentInfo> group)
    {
        _group = group;
        var level = group[0].talent_level;
        text_level.Value = level.ToString();
        slot_epic.Setup(group.Find(static talent => talent.talent_type == ETalentType.Epic));
        if (slot_epic.TalentInfo is null)
            slot_epic.slider_guage!.Value = GetLastEpicLevel() >= level ? 1 : 0;

        var basicTalents = group.FindAll(static talent => talent.talent_type == ETalentType.Basic);
        var learnedCount = 0;
        for (var i = 0; i < BasicSlots.Length; i++)
        {
            BasicSlots[i].Setup(basicTalents.ElementAtOrDefault(i));
            if (i < basicTalents.Count && Player.Camp_Growth.IsLearned(basicTalents[i].key_number))
                learnedCount = i + 1;
        }
        obj_guage.SetActive(learnedCount > 0);
        obj_guageLine.SetActive(learnedCount > 0 && basicTalents[learnedCount - 1].order == Player.Camp_Growth.GetLastLearnOrder(ETalentType.Basic));
        slider_guage.Value = learnedCount * GaugeFractionPerTalent;
    }

    public void SetListener(Action<EventGrowthItemSlot> listener)
    {
        foreach (var slot in BasicSlots)
            slot.SetListener(listener);
        slot_epic.SetListener(listener);
    }

    public override void RefreshCellView() => Setup(_group);

    /// <summary>Plays an effect on the talents that were learned since the last refresh.</summary>
    public void PlayLearnedEffects()
    {
        foreach (var slot in BasicSlots)
            if (slot.TalentInfo is { } talent && Player.Camp_Growth.IsLearned(talent.key_number) && slot.slider_guage!.Value < 1)
                slot.PlayEffect_Light();
    }

    public IEnumerator DoLearnAnim_Basic(TalentInfo talent, float duration)
    {
        var slotIndex = Array.FindIndex(BasicSlots, slot => slot.TalentInfo == talent);
        if (slotIndex < 0)
            yield break;
        obj_guage.SetActive(true);
        obj_guageLine.SetActive(true);
        AnimateGauge(slider_guage, slotIndex * GaugeFractionPerTalent, (slotIndex + 1) * GaugeFractionPerTalent, duration);
        AnimateGauge(BasicSlots[slotIndex].slider_guage!, 0, 1, duration);
        yield return Wait.Seconds(duration);
    }

    public IEnumerator DoLearnAnim_Epic(float duration)
    {
        AnimateGauge(slot_epic.slider_guage!, 0, 1, duration);
        yield return Wait.Seconds(duration);
    }

    private static void AnimateGauge(Slider bar, float from, float to, float duration) =>
        Tween.Value(from, to, it => bar.Value = it).WithEase(Ease.Linear).WithDuration(duration).BindTo(bar.Object);

    private static int GetLastEpicLevel() =>
        PlayerCamp_Growth.GetTalentOrNull(ETalentType.Epic, Player.Camp_Growth.GetLastLearnOrder(ETalentType.Epic))?.talent_level ?? 0;
}

/// <summary>The tooltip of a talent, with a price button if the talent can be learned.</summary>
public sealed class Camp_Growth_Desc : Component
{
    public Text text_title = null!, text_desc = null!;
    public PopupButton_Currency? btn_cost;

    /// <summary>The displayed talent. Keeps its value when the tooltip is hidden.</summary>
    public TalentInfo? Info { get; private set; }

    public void Setup(TalentInfo talent)
    {
        Info = talent;
        text_title.Value = talent.Title_Localized;
        text_desc.Value = talent.GetDescString();
        if (btn_cost is null)
            return;
        var cost = talent.GetCost();
        if (cost.key == CurrencyKey.ResearchPoint)
            text_desc.Value += "\n" + LocalizationManager.GetLocalizedString("outgame_talent_price_insight");
        btn_cost.SetString(LocalizationManager.GetLocalizedString("outgame_camp_growth_learn"));
        btn_cost.SetCurrency(cost.key, cost.amount);
        btn_cost.currency.text.Color = Player.Currency.HasCurrency(cost) ? Color.White : PriceColor.Unaffordable;
    }
}
