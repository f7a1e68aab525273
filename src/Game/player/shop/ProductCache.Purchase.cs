using HVT.Shop;
using Qel.Network;

namespace HVT;

public sealed partial class ProductCache
{
    private bool m_processingPurchase;

    /// <param name="errorHandler">Called first if the purchase fails.</param>
    /// <param name="onPaid">Called after the payment, to grant rewards that are not in the product table. Runs before the save,
    /// so that cost and rewards are saved together.</param>
    public async Task<bool> SendRequest_TryPurchase(PlayerErrorHandleDelegate? errorHandler = null, Action? onPaid = null)
    {
        if (m_processingPurchase)
        {
            m_processingPurchase = false; // so that the player can try again if the running purchase hangs
            return Player.FailWith(EPlayerError.Purchase_Processing, errorHandler);
        }
        if (GetLeftBuyCount() == 0)
            return Player.FailWith(EPlayerError._AlreadyBought, errorHandler);
        if (Info.reward_type == ERewardType.Item && !Player.Camp_Research.HasRoomFor(m_rewards.initItems))
            return Player.FailWith(EPlayerError.Camp_Research_InventoryFull, errorHandler);
        if (HasUselessHeroPieces())
            return Player.FailWith(EPlayerError._MaxRank, errorHandler);
        bool isPaid;
        var login = Player.Login;
        m_processingPurchase = true;
        try
        {
            using var inputBlock = GameManager.Instance.BlockInput();
            if (Info.pay_type is EPayType.IAP or EPayType.Ad)
                await Async.NextFrame(); // let the loading overlay appear before the store or the ad opens
            isPaid = await m_payment.TryConsumeCost();
            if (isPaid)
                await Deliver(onPaid);
        }
        catch (ApiAbortException) when (login.IsCancellationRequested)
        {
            return false; // logged out meanwhile: show no error. If the store charged the player, the items arrive by mail
        }
        catch (ApiAbortException error)
        {
            Log.Error("ProductCache", error);
            isPaid = false; // the call failed; if the store has charged the player, the purchase is completed later
        }
        finally
        {
            m_processingPurchase = false;
        }
        if (!isPaid)
            return Player.FailWith(m_payment.PayFailReason, errorHandler);
        onProductChanged?.Invoke(this);
        UiEvents.Raise(UiEvent.PurchaseProduct, this);
        return true;
    }

    /// <summary>Records the purchase if it is missing in the save.</summary>
    internal void MarkAsBought()
    {
        if (WasBought())
            return;
        RecordPurchase();
        onProductChanged?.Invoke(this);
        Player.Shop.UpdateAlert();
    }

    private void RecordPurchase()
    {
        if (_db.Product.TryGetValue(Key, out var record))
            record.boughtCount++;
        else
            _db.Product.Add(new ProductData { key = Key, boughtCount = 1 });
    }

    private async Task Deliver(Action? onPaid)
    {
        RecordPurchase();
        if (Info.pay_type == EPayType.IAP)
            await Player.Mail.LoadMail(); // the server delivers the purchased items by mail
        else
        {
            RollRewards();
            Player.Add(m_rewards.initItems);
        }
        onPaid?.Invoke();
        UpdateMissions();
        UpdateTracking();
        await Player.DbContext.SaveChanges(false);
        Player.Shop.UpdateAlert();
    }

    private void UpdateMissions()
    {
        if (Info.category == EProductCategory.Shop_Daily)
            QuestProgress.Add(EQuestConditionType.buy_daily_shop);
        else if (Info.category == EProductCategory.Shop_Box)
            QuestProgress.Add(EQuestConditionType.open_acc_box, Info.gacha_amount);
        if (Info.pay_type == EPayType.IAP)
            QuestProgress.Add(EQuestConditionType.buy_iap);
    }

    private void UpdateTracking()
    {
        var gems = Info.category == EProductCategory.Shop_Gold ? 0 : GetPriceIn(CurrencyKey.Gem);
        var gold = Info.category == EProductCategory.Shop_Daily ? GetPriceIn(CurrencyKey.Gold) : 0;
        var type = (Info.category, Info.pay_type, Key) switch
        {
            (EProductCategory.Shop_Daily, EPayType.Free, _) => ShopTrackingType.shop_dailyshop_free_xx,
            (EProductCategory.Shop_Daily, EPayType.Ad, _) => ShopTrackingType.shop_dailyshop_ad_xx,
            (EProductCategory.Shop_Daily, EPayType.Currency, _) when Info.pay_key == CurrencyKey.Gold => ShopTrackingType.shop_dailyshop_gold_xx,
            (EProductCategory.Shop_Daily, EPayType.Currency, _) when Info.pay_key == CurrencyKey.Gem => ShopTrackingType.shop_dailyshop_gem_xx,
            (EProductCategory.Shop_Box, _, BoxProductKey.FreeNormalBox) => ShopTrackingType.shop_normalbox_free_xx,
            (EProductCategory.Shop_Box, _, BoxProductKey.NormalBoxForAd) => ShopTrackingType.shop_normalbox_ad_xx,
            (EProductCategory.Shop_Box, _, BoxProductKey.NormalBoxForBoxKey) => ShopTrackingType.shop_normalbox_ticket_xx,
            (EProductCategory.Shop_Box, _, BoxProductKey.NormalBoxForGems) => ShopTrackingType.shop_normalbox_gem_xx,
            (EProductCategory.Shop_Box, _, BoxProductKey.EpicBoxForAd) => ShopTrackingType.shop_rarebox_ad_xx,
            (EProductCategory.Shop_Box, _, BoxProductKey.EpicBoxForBoxKey or BoxProductKey.TenEpicBoxesForBoxKeys) => ShopTrackingType.shop_rarebox_ticket_xx,
            (EProductCategory.Shop_Box, _, BoxProductKey.EpicBoxForGems or BoxProductKey.TenEpicBoxesForGems) => ShopTrackingType.shop_rarebox_10_gem_xx,
            (EProductCategory.Shop_Box, _, BoxProductKey.HeroBoxForGems) => ShopTrackingType.shop_characterbox_gem_xx,
            (EProductCategory.Shop_Box, _, BoxProductKey.TenHeroBoxesForGems) => ShopTrackingType.shop_characterbox_5_gem_xx,
            (EProductCategory.Shop_Gold, EPayType.Free, _) => ShopTrackingType.shop_goldshop_free_xx,
            (EProductCategory.Shop_Gold, EPayType.Ad, _) => ShopTrackingType.shop_goldshop_ad_xx,
            (EProductCategory.Shop_Gold, EPayType.Currency, _) => ShopTrackingType.shop_goldshop_gem_xx,
            _ => ShopTrackingType.None,
        };
        if (type != ShopTrackingType.None)
            TrackingEventManager.Instance.SendTrackingEventShop(type, Key.ToString(), gems, gold);
        if (m_payment is IAPPayment store && store.GetProduct() is { } product)
            TrackingEventManager.Instance.SendTrackingEventIAP(product);

        long GetPriceIn(int currency) => Info.pay_type == EPayType.Currency && Info.pay_key == currency ? Info.pay_amount : 0;
    }
}
