using Bramwick;

namespace HVT;

/// <summary>A question or a notice with up to two answers.</summary>
[ResourcePath("UI/Popup/Popup_common")]
public sealed class Popup_Common : Popup
{
    public Text textTitle = null!;
    public Text textMessage = null!;
    public PopupButton buttonOk = null!;
    public PopupButton buttonCancel = null!;
    public PopupButton buttonClose = null!;
    public Button buttonBg = null!;

    /// <summary>One of the two answers the back key: by closing, or by doing nothing.</summary>
    public BackButton back_close = null!;
    public BackButton back_nothing = null!;

    /// <summary>Opens one with these words, by their keys.</summary>
    public static Popup_Common Say(string titleKey, string messageKey, params object[] values)
    {
        var popup = UiManager.AddPopup<Popup_Common>();
        popup.SetTitleText(LocalizationManager.GetLocalizedString(titleKey));
        popup.SetMessageText(LocalizationManager.Format(messageKey, values));
        return popup;
    }

    public void EnableBg(bool enable) => buttonBg.Enabled = enable;

    public void EnableBackButton(bool enable)
    {
        back_close.Enabled = enable;
        back_nothing.Enabled = !enable;
    }

    /// <summary>No tap beside it, cross or back key closes it.</summary>
    public void WaitForAnswer()
    {
        EnableBg(false);
        EnableBackButton(false);
        buttonClose.Object.SetActive(false);
    }

    public void SetTitleText(string msg) => textTitle.Value = msg;

    public void SetMessageText(string msg) => textMessage.Value = msg;

    /// <summary>Forgets what the last use of this pooled window had changed.</summary>
    public override void OnShow()
    {
        EnableBg(true);
        EnableBackButton(true);
        buttonClose.Object.SetActive(true);
        Reset(buttonOk, "button_common_ok"); // read anew: the player may have changed the language
        Reset(buttonCancel, "button_common_no");

        void Reset(PopupButton button, string label)
        {
            button.Object.SetActive(true);
            button.SetListener(Destroy);
            button.SetString(LocalizationManager.GetLocalizedString(label));
        }
    }
}

/// <summary>Tells that a purchase has come through.</summary>
[ResourcePath("UI/Outgame/Canvas_Shop/Canvas_ShopBuyPop")]
public sealed class Popup_Purchase_Desc : Popup
{
    public Text text_title = null!;
    public Text text_desc = null!;
    public PopupButton btn_ok = null!;

    public void SetTitleText(string value) => text_title.Value = value;

    public void SetMessageText(string value) => text_desc.Value = value;
}

/// <summary>Asks before a piece of equipment is bought.</summary>
[ResourcePath("UI/Outgame/Canvas_Shop/Canvas_ShopDailyEquipPop")]
public sealed class Popup_Purchase_Equipment : Popup
{
    public Text text_title = null!;
    public EquipDesc desc = null!;
    public PopupButton_Currency btn_purchase = null!;
}

/// <summary>Asks before some other good is bought.</summary>
[ResourcePath("UI/Outgame/Canvas_Shop/Canvas_ShopDailyScrollPop")]
public sealed class Popup_Purchase_Item : Popup
{
    public Text text_title = null!;
    public Text text_desc = null!;
    public Text text_doubled = null!;
    public ItemSlotBase itemSlot = null!;
    public PopupButton_Currency btn_purchase = null!;
    public PopupButton btn_ok = null!;

    /// <summary>Shows what is for sale. What the button takes and does is up to the caller.</summary>
    public void Offer(ProductCache product)
    {
        text_title.Value = LocalizationManager.GetLocalizedString("ui_shop_item_desc_title");
        text_desc.Value = product.Info.Name_Localized;
        text_doubled.Object.SetActive(product.Info.sub_category == EProductSubCategory.shop_gem_first);
        itemSlot.Setup(product.GetRewards().initItems[0]);
        btn_purchase.Object.SetActive(true);
        btn_ok.Object.SetActive(false);
    }
}
