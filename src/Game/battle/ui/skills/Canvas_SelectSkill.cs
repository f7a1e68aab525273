namespace HVT;

/// <summary>Lets the player choose a skill after a level-up.</summary>
[ResourcePath("UI/Ingame/SelectSkill/Canvas_SelectSkill")]
public sealed class Canvas_SelectSkill : UiView
{
    private const float CardDealInterval = 0.06f;
    private const float CardDealDuration = 0.25f; // seconds until the last card is in place
    private const float GuideOffsetY = -834; // pixels; places the guide below the learned skills

    private static readonly Key[] s_cardKeys = [Key.Z, Key.X, Key.C];

    private bool _isFirstSelection;
    private bool _hasChosen;
    private UiGuide_Chr? guide;

    public SizeSetter<SelectSkillSlot> skillSlots = null!;
    public DefaultSlot[] attackSkillSlots = [];
    public DefaultSlot[] buffSkillSlots = [];
    public Text textLevel = null!;
    public PopupButton btnRefresh = null!;
    public ButtonBase btnAd = null!;
    public CurrencyUi refreshCurrency = null!;
    public UI_PlayerCurrency currencyDisplay = null!;

    private static IngameSkill Skills => Game.Current.Skill;

    private bool CanChoose => IsActive && !_hasChosen;

    protected override void OnCreate()
    {
        base.OnCreate();
        btnRefresh.SetListener(() => OnClick_Refresh().Forget());
        btnAd.SetListener(OnClick_Ad);
    }

    protected override void OnEnable()
    {
        foreach (var key in s_cardKeys)
            InputManager.Instance.Register(this, key, OnKey_Interaction);
    }

    protected override void OnDisable() => InputManager.Instance.Unregister(this);

    public override void OnShow()
    {
        _hasChosen = false;
        btnRefresh.Object.SetActive(true);
        guide?.Object.SetActive(false);
        currencyDisplay.Refresh();
        Object.SetAsLastSibling();
        var exp = UiManager.Show<Canvas_Exp>();
        exp.SetFullState(true);
        exp.Object.SetAsLastSibling();
        // After several level-ups, one window per level follows. Show the level that this window belongs to.
        var level = Math.Max(1, Game.Current.Level.Level - (Skills.Point - 1));
        textLevel.Value = $"Lv.{level}";
        Refresh();

        _isFirstSelection = Skills._skillLearnCount == 0;
        if (!_isFirstSelection)
            return;
        TrackingEventManager.Instance.SendTrackingEventNRU(NRUEventTrackingType.NRU_06_first_skill_select_show);
        if (guide is not null || !Game.Current.CurStage.IsFirstStage)
            return;
        guide = UiGuide_Chr.Say(Object, "ingame_guide_skill_select", 4);
        guide.Object.LocalPosition += new System.Numerics.Vector2(0, GuideOffsetY);
        btnRefresh.Object.SetActive(false);
        btnAd.Object.SetActive(false);
    }

    public override void OnHide()
    {
        if (_isFirstSelection)
            TrackingEventManager.Instance.SendTrackingEventNRU(NRUEventTrackingType.NRU_07_first_skill_select_done);
        var exp = UiManager.Get<Canvas_Exp>();
        var moreFollow = Skills.Point > 0 && !Game.Current.CurPlayer.IsDead;
        exp.SetFullState(moreFollow);
        if (Game.Current.GameState == EGameState.Boss && !moreFollow)
            exp.Hide();
    }

    public void Refresh()
    {
        btnAd.Object.SetActive(Skills.AdCount < 1);
        var price = IngameSkill.GetRerollCost(Skills.RerollCount);
        btnRefresh.SetString(LocalizationManager.GetLocalizedString(price > 0 ? "ingame_ui_reroll" : "ingame_ui_reroll_ad"));
        refreshCurrency.Setup(CurrencyKey.Gem, price);
        refreshCurrency.Object.SetActive(price > 0);
        var offer = Skills.GetCurrentSelections();
        skillSlots.SetSize(offer.Count);
        for (var i = 0; i < offer.Count; i++)
        {
            skillSlots[i].Setup(offer[i]);
            skillSlots[i].click = OnClick_Slot;
            skillSlots[i].Deal(i * CardDealInterval);
        }
        // After a reroll, block clicks for longer, so that a double click on the reroll button doesn't choose a card.
        Pointer.BlockClicks(State == EUiState.Appearing ? CardDealDuration : IngameUiController.WindowClickBlockTime);
        BattleSound.SkillOffer.Play();
        for (var i = 0; i < attackSkillSlots.Length; i++)
            Setup(attackSkillSlots[i], i < Skills.AttackSkills.Count ? Skills.AttackSkills[i] : null);
        for (var i = 0; i < buffSkillSlots.Length; i++)
            Setup(buffSkillSlots[i], i < Skills.BuffSkills.Count ? Skills.BuffSkills[i] : null);
    }

    public static void Setup(DefaultSlot slot, IngameSkillCache? skill)
    {
        slot.Object.SetActive(skill is not null);
        slot.img.Sprite = skill is null ? null : SpriteAtlasManager.Get(skill.Info.res_image);
        slot.text.Value = skill is null or { Info.IsUpgradeSkill: true } ? "" : $"Lv.{skill.Level}";
    }

    /// <summary>Chooses a card. Ignores further calls, because shortcut keys still work while the cards disappear.</summary>
    public void OnClick_Slot(SelectSkillSlot slot)
    {
        if (!CanChoose)
            return;
        _hasChosen = true;
        (slot.Info.IsUpgradeSkill ? BattleSound.SkillEvolution : BattleSound.SkillChosen).Play();
        foreach (var card in skillSlots.Items)
            card.Leave(card == slot);
        Skills.AcceptSelection(slot.Info);
        UiManager.Pop(this, true);
    }

    /// <summary>Rerolls the cards. Shows them before the save completes, so that the player can't choose an old one.</summary>
    public async Task OnClick_Refresh()
    {
        if (!CanChoose)
            return;
        var previousCount = Skills.RerollCount;
        var payment = Skills.RerollSelection();
        if (Skills.RerollCount != previousCount)
            Refresh();
        await payment;
    }

    public void OnClick_Ad()
    {
        if (CanChoose)
            GameManager.Instance.RequestAds("ingame_skill_reroll", watched =>
            {
                if (!watched || _hasChosen)
                    return;
                Skills.RerollSelectionByAd();
                Refresh();
            });
    }

    public void OnKey_Interaction(Key key)
    {
        var card = Array.IndexOf(s_cardKeys, key);
        if (card >= 0 && card < skillSlots.Count)
            OnClick_Slot(skillSlots[card]);
    }
}
