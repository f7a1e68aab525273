using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Item tooltips, purchase results, and currency icons that fly to the top bar.</summary>
public sealed partial class OutgameManager
{
    public static void ShowSlotItemDesc(ItemSlotBase slot) => ShowItemTooltip(slot.Item, slot.Object);

    /// <summary>Shows a tooltip above an object: a currency with its description, or a piece of gear with its stats.</summary>
    public static void ShowItemTooltip(ItemData item, SceneObject target)
    {
        var (name, desc) = item.type switch
        {
            EItemType.Currency when Table.Currency.TryGetValue(item.key, out var currency) => (currency.Name_Localized, currency.Desc_Localized),
            EItemType.Equip when Table.Equip.TryGetValue(item.key, out var equip) => (equip.Name_Localized,
                equip.hp >= 1 ? LocalizationManager.Format("equip_desc_hp", equip.hp) : LocalizationManager.Format("equip_desc_dmg", equip.dmg)),
            _ => ("", ""),
        };
        if (name.Length == 0)
            return;
        var tooltip = ResourceManager.Instantiate<ItemToolTip>("UI/Outgame/Misc/Tooltip_01", UiManager.SceneRoot.popup)!;
        (tooltip.text_name.Value, tooltip.text_desc.Value) = (name, desc);
        Layout.RebuildNow(tooltip.Object);
        var targetRect = target.Get<UiRect>()!.WorldRect;
        tooltip.PointAt(new Vector2(targetRect.Center.X, targetRect.Max.Y));
    }

    /// <summary>
    /// Shows the result of a purchase: an opening loot box, a thank-you message for real money, or the list of items.
    /// </summary>
    public static void HandlePurchaseSuccess(ProductCache product)
    {
        if (product.Info.category == EProductCategory.Shop_Box)
        {
            var (box, rewards) = ((int)product.Info.sub_category, product.GetRewards().initItems.ToList()); // copy the list: the next loot box clears it and rolls new rewards
            if (GetInstanceOrNull() is not null)
                UiManager.Instance.Enqueue<Canvas_Shop_Box>(new ShopBoxSetupData { BoxType = box is >= 1 and <= 3 ? box : 0, Rewards = rewards });
            Canvas_ItemResult.PresentNext(new ItemResultSetupData { Title = Canvas_ItemResult.ETitleText.Reward, Items = rewards });
        }
        else if (product.Info.pay_type == EPayType.IAP)
        {
            UiSound.Purchase.Play();
            var popup = UiManager.AddPopup<Popup_Purchase_Desc>();
            popup.SetTitleText(LocalizationManager.GetLocalizedString("ui_popup_shop_iap_success_title"));
            popup.SetMessageText(LocalizationManager.GetLocalizedString("ui_popup_shop_iap_success_desc"));
            popup.btn_ok.SetString(LocalizationManager.GetLocalizedString("button_common_ok"));
        }
        else
        {
            UiSound.Purchase.Play();
            Canvas_ItemResult.Present(product.GetRewards().initItems);
        }
        UiManager.GetIfOpen<Canvas_Shop>()?.RefreshCategory(product.Info.category);
    }

    public void GoldAnim() => DoCurrencyAnim(CurrencyKey.Gold);

    public void EnergyAnim() => DoCurrencyAnim(CurrencyKey.Energy);

    public void DoCurrencyAnim(int currencyKey) => DoCurrencyAnim(currencyKey, Screen.Size / 2);

    /// <summary>Flies a currency icon from a screen position to its counter in the top bar.</summary>
    /// <param name="bag">The object to which icons of currencies without a counter fly. If null, no icon is shown for them.</param>
    public void DoCurrencyAnim(int currencyKey, Vector2 startPos, SceneObject? bag = null)
    {
        var top = UiManager.Get<Canvas_Top>();
        var counter = currencyKey switch
        {
            CurrencyKey.Gold => top.currency3.currency.icon.Object,
            CurrencyKey.Gem => top.currency2.currency.icon.Object,
            CurrencyKey.Energy => top.currency1.currency.icon.Object,
            CurrencyKey.AccountExp => top.profile.sliderExp.Object,
            _ => bag,
        };
        if (counter is not null && (counter == bag || top.IsActive)) // the top bar may be hidden: then only show icons that fly to the bag
            UICurrencyAttractor.AttractAction(startPos, counter.Position, UiManager.SceneRoot.popup, SpriteAtlasManager.Get(Table.Currency[currencyKey].resource_icon), 1, _ =>
            {
                (currencyKey switch { CurrencyKey.Gold => UiSound.Coin, CurrencyKey.Gem => UiSound.Gem, _ => (UiSound?)null })?.Play();
                top.OnIconArrived(currencyKey);
            });
    }

    /// <summary>
    /// Waits until new items are saved and shown, and their icons have reached the top bar. One step can start the next with a
    /// delay, so the wait ends only after three frames without any of them.
    /// </summary>
    /// <param name="shouldWait">An additional condition: the wait continues while this returns true.</param>
    public static IEnumerator WaitUntilRewardsShown(Func<bool>? shouldWait = null)
    {
        for (var idleFrames = 0; idleFrames < 3; idleFrames = IsBusy() ? 0 : idleFrames + 1)
            yield return null;

        bool IsBusy() => Player.DbContext.IsSaving || UiManager.TopView is Canvas_ItemResult || shouldWait?.Invoke() == true
            || UiManager.SceneRoot.popup.Children.Any(static it => it.Active && it.Get<UICurrencyAttractor>() is { IsVisible: true });
    }
}
