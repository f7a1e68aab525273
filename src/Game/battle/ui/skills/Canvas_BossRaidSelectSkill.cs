namespace HVT;

/// <summary>Offers a complete set of skills at the start of a battle. The player can accept it or reroll.</summary>
[ResourcePath("UI/Outgame/Canvas_Challenge/Canvas_BossRaidSelectSkill")]
public sealed class Canvas_BossRaidSelectSkill : UiView
{
    private Action _reroll = null!;

    public SizeSetter<Pause_SkillSlot> sizeSetter_activeSkills = null!;
    public SizeSetter<Pause_SkillSlot> sizeSetter_buffSkills = null!;
    public ButtonBase btn_confirm = null!;
    public PopupButton_Currency btn_reroll_free = null!;
    public PopupButton_Currency btn_reroll = null!;
    public UI_PlayerCurrency currencyDisplay = null!;

    private static IngameSkill Skills => Game.Current.Skill;

    protected override void OnCreate()
    {
        base.OnCreate();
        btn_confirm.SetListener(OnClick_Confirm);
        _reroll = IgnoreRepeatedClicks(OnClick_Reroll);
        btn_reroll.SetListener(_reroll);
        btn_reroll_free.SetListener(_reroll);
    }

    protected override void OnEnable()
    {
        InputManager.Instance.Register(this, Key.X, OnKey_Interaction);
        InputManager.Instance.Register(this, Key.Z, OnKey_Interaction);
    }

    protected override void OnDisable() => InputManager.Instance.Unregister(this);

    public override void OnShow()
    {
        currencyDisplay.Refresh();
        Refresh();
    }

    public void Refresh()
    {
        var (count, free) = (Skills.GameMode_RerollCount, IngameSkill.GameMode_FreeCount());
        var price = IngameSkill.GameMode_GetRerollCost(count);
        btn_reroll_free.Object.SetActive(price == 0);
        btn_reroll.Object.SetActive(price != 0);
        btn_reroll.SetCurrency(CurrencyKey.Gem, price);
        btn_reroll_free.SetString(LocalizationManager.GetLocalizedString("button_common_reroll"));
        btn_reroll_free.currency.text.Value = $"{LocalizationManager.GetLocalizedString("label_free")}: {free - count}/{free}";

        var skillSet = Skills.GameMode_GetCurrentSelections();
        Show(sizeSetter_activeSkills, skillSet.FindAll(static it => it.skillInfo.skill_type == ESkillCategory.attack));
        Show(sizeSetter_buffSkills, skillSet.FindAll(static it => it.skillInfo.skill_type == ESkillCategory.buff));

        static void Show(SizeSetter<Pause_SkillSlot> slots, List<SkillLearnData> skills)
        {
            slots.Fill(skills, static (slot, skill) => slot.SetSkill(skill));
        }
    }

    public void OnClick_Confirm()
    {
        if (!IsActive)
            return;
        Skills.GameMode_AcceptSelection();
        UiManager.Pop(this, true);
    }

    public async Task OnClick_Reroll()
    {
        if (!Player.Currency.TryConsume(CurrencyKey.Gem, IngameSkill.GameMode_GetRerollCost(Skills.GameMode_RerollCount)))
        {
            ToastMessageUtil.DoMessage_ShortGems();
            return;
        }
        Skills.GameMode_RerollSelection();
        // Show the new skills without waiting for the save. Otherwise, the player could confirm them while still seeing the old ones.
        Refresh();
        var dealAnimation = Task.WhenAll(sizeSetter_activeSkills.PlayAppearAnimation(), sizeSetter_buffSkills.PlayAppearAnimation());
        await Player.DbContext.SaveChanges(false);
        await dealAnimation; // no further reroll until the cards are in place
    }

    public void OnKey_Interaction(Key key)
    {
        if (key == Key.X)
            OnClick_Confirm();
        else
            _reroll();
    }
}
