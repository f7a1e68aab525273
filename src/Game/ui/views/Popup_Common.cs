using Bramwick;

namespace HVT;

/// <summary>A message with up to two buttons.</summary>
[ResourcePath("UI/Popup/Popup_common")]
public sealed class Popup_Common : Popup
{
    public Text textTitle = null!;
    public Text textMessage = null!;
    public PopupButton buttonOk = null!;
    public PopupButton buttonCancel = null!;
    public PopupButton buttonClose = null!;
    public Button buttonBg = null!;

    /// <summary>Only one of these two handles the back key: back_close closes the pop-up, back_nothing ignores the key.</summary>
    public BackButton back_close = null!;
    public BackButton back_nothing = null!;

    /// <summary>Opens a pop-up with a title and a message, given by their localization keys.</summary>
    public static Popup_Common Open(string titleKey, string messageKey, params object[] values)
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

    /// <summary>
    /// Makes the player choose a button: the background, the close button and the back key no longer close the pop-up.
    /// </summary>
    public void RequireAnswer()
    {
        EnableBg(false);
        EnableBackButton(false);
        buttonClose.Object.SetActive(false);
    }

    public void SetTitleText(string msg) => textTitle.Value = msg;

    public void SetMessageText(string msg) => textMessage.Value = msg;

    /// <summary>
    /// Restores the default buttons and labels. Pop-ups are pooled, so the previous caller may have changed them.
    /// </summary>
    public override void OnShow()
    {
        EnableBg(true);
        EnableBackButton(true);
        buttonClose.Object.SetActive(true);
        Reset(buttonOk, "button_common_ok"); // localized each time, because the player can change the language
        Reset(buttonCancel, "button_common_no");

        void Reset(PopupButton button, string label)
        {
            button.Object.SetActive(true);
            button.SetListener(Destroy);
            button.SetString(LocalizationManager.GetLocalizedString(label));
        }
    }
}

/// <summary>Confirms that a purchase is complete.</summary>
[ResourcePath("UI/Outgame/Canvas_Shop/Canvas_ShopBuyPop")]
public sealed class Popup_Purchase_Desc : Popup
{
    public Text text_title = null!;
    public Text text_desc = null!;
    public PopupButton btn_ok = null!;

    public void SetTitleText(string value) => text_title.Value = value;

    public void SetMessageText(string value) => text_desc.Value = value;
}

/// <summary>Asks for confirmation before equipment is purchased.</summary>
[ResourcePath("UI/Outgame/Canvas_Shop/Canvas_ShopDailyEquipPop")]
public sealed class Popup_Purchase_Equipment : Popup
{
    public Text text_title = null!;
    public EquipDesc desc = null!;
    public PopupButton_Currency btn_purchase = null!;
}

/// <summary>Asks for confirmation before an item other than equipment is purchased.</summary>
[ResourcePath("UI/Outgame/Canvas_Shop/Canvas_ShopDailyScrollPop")]
public sealed class Popup_Purchase_Item : Popup
{
    public Text text_title = null!;
    public Text text_desc = null!;
    public Text text_firstPurchaseDoubled = null!;
    public ItemSlotBase itemSlot = null!;
    public PopupButton_Currency btn_purchase = null!;
    public PopupButton btn_ok = null!;

    /// <summary>Shows the product. The caller sets the price and the click handler of the button.</summary>
    public void ShowProduct(ProductCache product)
    {
        text_title.Value = LocalizationManager.GetLocalizedString("ui_shop_item_desc_title");
        text_desc.Value = product.Info.Name_Localized;
        text_firstPurchaseDoubled.Object.SetActive(product.Info.sub_category == EProductSubCategory.shop_gem_first);
        itemSlot.Setup(product.GetRewards().initItems[0]);
        btn_purchase.Object.SetActive(true);
        btn_ok.Object.SetActive(false);
    }
}
