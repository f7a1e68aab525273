using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>What an item is, what was just bought, and goods that fly to their counters.</summary>
public sealed partial class OutgameManager
{
    public static void ShowSlotItemDesc(ItemSlotBase slot) => ShowItemDesc(slot.Item, slot.Object);

    /// <summary>Tells name and use of a good, or name and strength of a piece of gear, over the place where it was tapped.</summary>
    public static void ShowItemDesc(ItemData item, SceneObject over)
    {
        var (name, desc) = item.type switch
        {
            EItemType.Currency when Table.Currency.TryGetValue(item.key, out var good) => (good.Name_Localized, good.Desc_Localized),
            EItemType.Equip when Table.Equip.TryGetValue(item.key, out var piece) => (piece.Name_Localized,
                piece.hp >= 1 ? LocalizationManager.Format("equip_desc_hp", piece.hp) : LocalizationManager.Format("equip_desc_dmg", piece.dmg)),
            _ => ("", ""),
        };
        if (name.Length == 0)
            return;
        var tip = ResourceManager.Instantiate<ItemToolTip>("UI/Outgame/Misc/Tooltip_01", UiManager.SceneRoot.popup)!;
        (tip.text_name.Value, tip.text_desc.Value) = (name, desc);
        Layout.RebuildNow(tip.Object);
        var place = over.Get<UiRect>()!.WorldRect;
        tip.PointAt(new Vector2(place.Center.X, place.Max.Y));
    }

    /// <summary>Presents what a purchase brought: a crate is opened, what was paid in the store is thanked for, the rest is shown.</summary>
    public static void HandlePurchaseSuccess(ProductCache product)
    {
        if (product.Info.category == EProductCategory.Shop_Box)
        {
            var (box, found) = ((int)product.Info.sub_category, product.GetRewards().initItems.ToList()); // the product rolls into the same list again
            if (GetInstanceOrNull() is not null)
                UiManager.Instance.Enqueue<Canvas_Shop_Box>(new ShopBoxSetupData { Box = box is >= 1 and <= 3 ? box : 0, Rewards = found });
            Canvas_ItemResult.PresentNext(new ItemResultSetupData { Title = Canvas_ItemResult.ETitleText.Reward, Items = found });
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
        UiManager.Opened<Canvas_Shop>()?.RefreshCategory(product.Info.category);
    }

    public void GoldAnim() => DoCurrencyAnim(CurrencyKey.Gold);

    public void EnergyAnim() => DoCurrencyAnim(CurrencyKey.Energy);

    /// <summary>From the middle of the screen.</summary>
    public void DoCurrencyAnim(int currencyKey) => DoCurrencyAnim(currencyKey, Screen.Size / 2);

    /// <summary>Flies a good from a place on the screen to its counter at the upper edge.</summary>
    /// <param name="bag">Takes what has no counter. Without it such goods stay.</param>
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
        if (counter is not null && (counter == bag || top.IsActive)) // some screens lie over the counters
            UICurrencyAttractor.AttractAction(startPos, counter.Position, UiManager.SceneRoot.popup, SpriteAtlasManager.Get(Table.Currency[currencyKey].resource_icon), 1, _ =>
            {
                (currencyKey switch { CurrencyKey.Gold => UiSound.Coin, CurrencyKey.Gem => UiSound.Gem, _ => (UiSound?)null })?.Play();
                top.CountArrived(currencyKey);
            });
    }

    /// <summary>Until goods are stored, looked at, and have landed. One follows from the other, so the calm has to last.</summary>
    /// <param name="busy">What else has to be over.</param>
    public static IEnumerator WaitForGoods(Func<bool>? busy = null)
    {
        for (var calmFrames = 0; calmFrames < 3; calmFrames = IsBusy() ? 0 : calmFrames + 1)
            yield return null;

        bool IsBusy() => Player.DbContext.IsSaving || UiManager.TopView is Canvas_ItemResult || busy?.Invoke() == true
            || UiManager.SceneRoot.popup.Children.Any(static it => it.Active && it.Get<UICurrencyAttractor>() is { IsUnderWay: true });
    }
}
