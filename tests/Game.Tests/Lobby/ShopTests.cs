using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>The offers of the shop, and that a purchase happens only once.</summary>
public sealed class ShopTests : InLobby
{
    private static Canvas_Shop Shop => Open<Canvas_Shop>();

    [Fact]
    public void A_heap_of_gold_is_paid_once_however_often_the_button_is_tapped()
    {
        GoTo(Canvas_Bottom.EBottomTab.Shop);
        Shop.SetScroll(EProductCategory.Shop_Gold, 0);
        var heap = Shop.productList_gold.productSlots.Items.Find(static slot => slot.Cache.GetCost() is not null)!;
        var price = heap.Cache.GetCost()!.Value.amount;
        Player.Currency.Set(Gem, price * 2);
        Tap(((Shop_Gold_Slot)heap).btn_currency, wait: 0.15f);
        var (ask, gold) = (UiManager.Get<Popup_Purchase_Item>(), Held(Gold));
        Tap(ask.btn_purchase); // ignored: the question has only just opened
        Assert.Equal(price * 2, Held(Gem));
        Server.Delay = 10;
        Tap(ask.btn_purchase, wait: 0);
        Tap(ask.btn_purchase, wait: 1);
        Server.Delay = 0;
        Assert.Equal((price, gold + heap.Cache.GetRewards().initItems[0].amount), (Held(Gem), Held(Gold)));
        Tap(Open<Canvas_ItemResult>());

        Player.Currency.Set(Gem, price - 1);
        Tap(((Shop_Gold_Slot)heap).btn_currency);
        Tap(ask.btn_purchase);
        Assert.Equal((price - 1, true), (Held(Gem), ask.Object.Active)); // without enough gems, the dialog stays open
        Assert.Equal([EPlayerError._ShortCurrency], Errors);
        ask.Destroy();
    }

    [Fact]
    public void Shelves_show_the_step_of_an_offer_that_is_next()
    {
        Give(Gold, 1_000_000);
        GoTo(Canvas_Bottom.EBottomTab.Shop);
        var gems = Shop.productList_gem.productSlots.Items.ConvertAll(static slot => slot.Cache);
        Assert.All(gems, static product => Assert.Equal(EProductSubCategory.shop_gem_first, product.Info.sub_category));
        Assert.True(Finish(gems[0].SendRequest_TryPurchase()));
        Shop.RefreshCategory(EProductCategory.Shop_Gem);
        Assert.All(Shop.productList_gem.productSlots.Items, static slot => Assert.Equal(EProductSubCategory.None, slot.Cache.Info.sub_category));

        var free = Shop.productList_gold.productSlots.Items.Find(static slot => slot.Cache.Info.pay_type == EPayType.Free)!.Cache;
        while (free.GetLeftBuyCount() > 0)
            Assert.True(Finish(free.SendRequest_TryPurchase()));
        Shop.RefreshCategory(EProductCategory.Shop_Gold);
        var next = Assert.Single(Shop.productList_gold.productSlots.Items, slot => slot.Cache.Info.group == free.Info.group).Cache;
        Assert.True(next != free && next.GetLeftBuyCount() > 0);
    }

    [Fact]
    public void Tasks_lead_to_the_pedlar_and_to_the_films()
    {
        Follow("mission_daily");
        Assert.Contains(Finger.Reachable(), static button => button.Object.GetInParents<Shop_Daily_Slot>() is not null);
        GoTo(Canvas_Bottom.EBottomTab.World);
        Follow("mission_ad");
        Assert.Contains(Finger.Reachable(), static button => button.Object.GetInParents<ButtonBase>() == Shop.gachabox_epic.btn_purchase_ad);

        static void Follow(string task)
        {
            UiMove.DoMove(Table.Mission.Values.First(row => row.mission_desc == task).move_type);
            HeadlessHost.Run(0.5f);
        }
    }

    [Fact]
    public void The_crate_of_a_hero_who_has_all_stars_is_offered_nowhere()
    {
        var world = UiManager.Get<Canvas_World>();
        GoTo(Canvas_Bottom.EBottomTab.Shop);
        var offers = OnFirstShelf();
        GoTo(Canvas_Bottom.EBottomTab.World);
        Finish(Player.Character.GetCache(30002)!.SendRequest_SetRankForce(CharacterCache.MaxRank));
        GoTo(Canvas_Bottom.EBottomTab.Shop);
        Assert.Equal(offers - 1, OnFirstShelf());
        for (var visit = 0; visit < 8; visit++) // the package on offer is chosen at random
        {
            world.Refresh();
            Assert.Equal([false, true], world.btnCharacterPackage.Select(static button => button.Object.ActiveSelf));
        }

        static int OnFirstShelf() => ((IListSource)Shop.specialOffer).GetNumberOfCells(Shop.specialOffer.scroller);
    }

    [Fact]
    public void A_crate_that_is_skipped_shows_everything_once_and_leaves_the_next_one_alone()
    {
        var ten = Player.Shop.GetProductCache(260225);
        Give(Gem, 5000);
        GoTo(Canvas_Bottom.EBottomTab.Shop);
        for (var round = 0; round < 2; round++)
        {
            Shop.TryPurchase(ten);
            HeadlessHost.Run(0.5f);
            var crate = Open<Canvas_Shop_Box>();
            Tap(crate.btn_next, wait: 0); // ignored: too early
            Tap(crate.btn_skip, wait: 0);
            Tap(crate.btn_skip, wait: 0.6f);
            Assert.False(crate.IsActive);
            var result = Open<Canvas_ItemResult>();
            Assert.Equal(ten.Info.gacha_amount, result.slotController.rewardSlots_equipment.Count + result.slotController.rewardSlots_currency.Count);
            Tap(result);
            Assert.False(result.IsActive);
        }
        Shop.TryPurchase(Player.Shop.GetProductCache(260201));
        HeadlessHost.Run(1);
        Assert.False(Open<Canvas_Shop_Box>().btn_skip.Object.Active);
        // A single item is shown without a tap.
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.Get<Canvas_ItemResult>().IsActive, atMost: 6));
        var prize = Open<Canvas_ItemResult>();
        for (var early = Time.RealNow + 0.4f; Time.RealNow < early;)
            Tap(prize, wait: 0); // ignored: meant for the crate
        Assert.True(prize.IsActive);
        HeadlessHost.Run(0.1f);
        Tap(prize);
        Assert.False(prize.IsActive);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.3f)]
    public void A_double_click_buys_spark_once_and_the_cross_hears_the_next_tap(float between)
    {
        var jars = GoInto<Canvas_BuyEnergy>();
        var price = Player.Currency.EnergyProduct_Gem.GetCost()!.Value.amount;
        Player.Currency.Set(Gem, 3 * price);
        Tap(jars.btnCurrency, between);
        Tap(jars.btnCurrency, wait: 0.5f);
        Assert.Equal(2 * price, Held(Gem));
        Tap(jars.btnCurrency, wait: 0.1f);
        Tap(jars.Object.Get<CloseUiViewButton>()!.button);
        Assert.Equal((price, false), (Held(Gem), jars.IsActive));
    }

    [Fact]
    public void Spark_that_comes_back_with_time_is_counted_before_the_players_eyes()
    {
        Player.Currency.TryConsume(Energy, Held(Energy) - 10);
        Clock.Now += TimeSpan.FromSeconds(Table.Const.energy_charge_time);
        HeadlessHost.Run(2);
        Assert.StartsWith("11/", UiManager.Get<Canvas_Top>().currency1.currency.text.Value);
    }

    [Fact]
    public void Dots_follow_the_purse_and_what_costs_nothing()
    {
        Assert.True(AlertManager.GetAlert(eAlertType.Shop));
        foreach (var gift in Player.Shop.GetAllProducts().Where(static product => product.Info.pay_type == EPayType.Free))
            while (gift.GetLeftBuyCount() > 0)
                Assert.True(Finish(gift.SendRequest_TryPurchase()));
        Assert.False(AlertManager.GetAlert(eAlertType.Shop));
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.Run(1.1f);
        Assert.True(AlertManager.GetAlert(eAlertType.Shop));

        Player.Currency.Set(Gold, 0);
        Player.Currency.Notify_CurrencyChanged();
        Assert.False(AlertManager.GetAlert(eAlertType.AccessoryLevelUp) || AlertManager.GetAlert(eAlertType.Character));
        Give(Gold, 100_000);
        Give(100004, 100);
        Give(100044, 100);
        Assert.True(AlertManager.GetAlert(eAlertType.AccessoryLevelUp) && AlertManager.GetAlert(eAlertType.Character));
    }
}
