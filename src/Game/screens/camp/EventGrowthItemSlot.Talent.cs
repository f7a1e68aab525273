namespace HVT;

// The part of the slot that displays a talent of the camp.
public sealed partial class EventGrowthItemSlot
{
    /// <summary>The displayed talent, if any.</summary>
    public TalentInfo? TalentInfo { get; private set; }

    /// <summary>Displays a talent. Hides the slot if the talent is null.</summary>
    public void Setup(TalentInfo? talent)
    {
        TalentInfo = talent;
        Object.SetActive(talent is not null);
        slider_guage!.Value = 0;
        if (talent is null)
            return;
        img_icon.Sprite = SpriteAtlasManager.Get(talent.resource);
        text_amount.Value = "";
        var isLearned = Player.Camp_Growth.IsLearned(talent.key_number);
        slider_guage.Value = isLearned ? 1 : 0;
        usm!.Play(isLearned ? "learned"
            : Player.Camp_Growth.CanLearnTalent(talent, out var error, checkOrder: true) ? "canLearn"
            : error == EPlayerError._NeedLevel ? "locked" : "unlocked");
    }
}
