namespace HVT;

/// <summary>Shows the active stage buffs, or lets the player choose new ones.</summary>
[ResourcePath("UI/Ingame/StageBuff/Canvas_StageBuff")]
public sealed class Canvas_StageBuff : UiView
{
    private const float CardDealInterval = 0.1f;

    private bool enableBack;

    public SizeSetter<StageBuffSlot> buffSlots = null!;

    /// <summary>Contains the buttons for choosing buffs.</summary>
    public SceneObject btnParent = null!;
    public PopupButton_Currency btnRefresh = null!;
    public ButtonBase btnOk = null!;

    /// <summary>Only visible if the window shows the active buffs instead of new ones to choose from.</summary>
    public ButtonBase btnClose = null!;
    public UI_PlayerCurrency currencyDisplay = null!;

    private static IngameStageBuff Buffs => Game.Current.StageBuff;

    protected override void OnCreate()
    {
        base.OnCreate();
        btnRefresh.SetListener(() => OnClick_Refresh().Forget());
        btnOk.SetListener(OnClick_OK);
        btnClose.SetListener(DoBack);
    }

    protected override void OnEnable() => InputManager.Instance.Register(this, Key.Z, OnKey_Interaction);

    protected override void OnDisable() => InputManager.Instance.Unregister(this);

    public override void OnShow()
    {
        currencyDisplay.Refresh();
        ShowButtons(canChoose: true);
    }

    /// <param name="index">0 shows buffs to choose from, 1 the active ones.</param>
    public void SetUp(int index)
    {
        if (index is not (0 or 1))
            return;
        enableBack = index == 1;
        ShowButtons(canChoose: index == 0);
        RefreshUi(index == 0 ? Buffs.GetStageBuffSelections() : Buffs.GetStageBuffs());
    }

    private void ShowButtons(bool canChoose)
    {
        btnParent.SetActive(canChoose);
        btnClose.Object.SetActive(!canChoose);
        currencyDisplay.Object.SetActive(canChoose);
    }

    public void RefreshUi(List<StageBuffInfo> buffs)
    {
        buffSlots.SetSize(buffs.Count);
        for (var i = 0; i < buffs.Count; i++)
        {
            buffSlots[i].Setup(buffs[i]);
            buffSlots[i].Deal(i * CardDealInterval);
        }
        btnRefresh.SetCurrency(Buffs.rerollCostKey, Buffs.GetCurrentRerollCost());
    }

    /// <summary>Closes the window, unless the player has to choose.</summary>
    public void DoBack()
    {
        if (enableBack)
            UiManager.Pop(this, true);
    }

    public void OnClick_OK()
    {
        if (enableBack || !IsActive)
            return;
        Buffs.ConfirmSelections();
        UiManager.Pop(this, true);
    }

    public async Task OnClick_Refresh()
    {
        if (!Player.Currency.TryConsume(Buffs.rerollCostKey, Buffs.GetCurrentRerollCost()))
        {
            ToastMessageUtil.DoMessage_ShortCurrency();
            return;
        }
        Buffs.RerollStageBuffSelection();
        RefreshUi(Buffs.GetStageBuffSelections());
        await Player.DbContext.SaveChanges(false);
    }

    public void OnKey_Interaction(Key key)
    {
        if (enableBack)
            DoBack();
        else
            OnClick_OK();
    }
}

[RequireComponent(typeof(UiRect))]
public sealed class StageBuffSlot : Component
{
    public Image imgIcon = null!;
    public Text textName = null!;
    public Text textDescription = null!;

    /// <summary>Text color for buffs that help the hero.</summary>
    public Color positiveColor;
    public Color negativeColor;
    public SceneObject card = null!;
    /// <summary>Visible for buffs that help the hero.</summary>
    public SceneObject positiveGlow = null!;
    public SceneObject negativeGlow = null!;

    public void Setup(StageBuffInfo buff)
    {
        // Most buffs change the monsters' strength: a negative amount helps the hero. The two buffs of the hero's skills help
        // with a positive amount.
        var isPositive = buff.amount < 0 != buff.type is EStageBuffType.char_skill_buff_up or EStageBuffType.skill_weapon_up;
        imgIcon.Sprite = SpriteAtlasManager.Get(buff.resource_icon);
        textName.Value = buff.Name_Localized;
        textName.Color = isPositive ? positiveColor : negativeColor;
        textDescription.Value = buff.Desc_Localized;
        positiveGlow.SetActive(isPositive);
        negativeGlow.SetActive(!isPositive);
    }

    /// <summary>Turns the card face up after a delay.</summary>
    public void Deal(float delay) =>
        Tween.Scale(card, System.Numerics.Vector2.One).From(new System.Numerics.Vector2(0, 1)).WithDelay(delay).WithDuration(0.25f).WithEase(Ease.OutBack).IgnoreTimeScale();
}
