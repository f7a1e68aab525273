namespace HVT;

// Purchases in the shop.
public sealed partial class Canvas_Shop
{
    /// <summary>
    /// Asks for confirmation before daily products, gems and gold are purchased. Offers and loot boxes are purchased
    /// directly.
    /// </summary>
    public void TryPurchase(ProductCache product)
    {
        if (product.Info.category is EProductCategory.Shop_Daily or EProductCategory.Shop_Gem or EProductCategory.Shop_Gold && product.GetLeftBuyCount() > 0)
            ShowPurchasePopup(product);
        else
            TryPurchaseInternal(product);
    }

    public void ShowPurchasePopup(ProductCache product)
    {
        if (product.GetCost() is not { } cost)
        {
            TryPurchaseInternal(product);
            return;
        }
        if (product.Info.reward_type != ERewardType.Item || product.GetRewards().initItems is not [var reward, ..])
            return;
        if (reward.type == EItemType.Equip)
        {
            var popup = UiManager.AddPopup<Popup_Purchase_Equipment>();
            popup.text_title.Value = LocalizationManager.GetLocalizedString("ui_shop_item_desc_title");
            popup.desc.Setup(new EquipmentItem(reward.key));
            SetUpPurchaseButton(popup, popup.btn_purchase, product, cost);
        }
        else if (product.HasPurchaseCost() || cost.key is CurrencyKey.Gold or CurrencyKey.Gem)
        {
            var popup = UiManager.AddPopup<Popup_Purchase_Item>();
            popup.ShowProduct(product);
            SetUpPurchaseButton(popup, popup.btn_purchase, product, cost);
        }
        else
            ToastMessageUtil.DoMessage_ShortCurrency();
    }

    public void TryPurchaseInternal(ProductCache product) => IgnoreRepeatedClicks(async () =>
    {
        if (await product.SendRequest_TryPurchase())
            OutgameManager.HandlePurchaseSuccess(product);
    }, product)();

    /// <summary>
    /// Sets the price and the click handler of a purchase button. If the player can't afford the product, the pop-up
    /// stays open.
    /// </summary>
    private void SetUpPurchaseButton(Popup popup, PopupButton_Currency button, ProductCache product, ItemData cost)
    {
        button.SetCurrency(cost.key, cost.amount);
        button.currency.text.Color = product.HasPurchaseCost() ? Color.White : PriceColor.Unaffordable;
        button.SetListener(() =>
        {
            if (product.HasPurchaseCost())
                popup.Destroy();
            TryPurchaseInternal(product);
        });
    }
}
