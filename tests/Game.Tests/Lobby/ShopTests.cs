/*
 * Buys from the shop, the loot boxes and the energy window, and checks that balances, slots,
 * result screens and notification dots follow. Some tests tap the real buttons, with chosen waits
 * and server latency, to prove that a hasty second tap is ignored. Others send the request through
 * the product's cache and then refresh the shop category themselves, because no screen took part
 * in the purchase. Balances are often set to exact multiples of a price, so that the remainder
 * tells how many purchases went through.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Checks the offers of the shop, and that repeated taps purchase a product only once.</summary>
public sealed class ShopTests : LobbyTestBase
{
    /// <summary>
    /// Looked up on each access, so the shop has to be open whenever this is used.
    /// </summary>
    private static Canvas_Shop Shop => GetOpenView<Canvas_Shop>();

    [Fact]
    public void Gold_is_bought_once_however_often_the_button_is_tapped()
    {
        SelectTab(Canvas_Bottom.EBottomTab.Shop);
        Shop.SetScroll(EProductCategory.Shop_Gold, 0);
        // Passes over products whose cost is null and takes the first one with a price.
        var goldSlot = Shop.productList_gold.productSlots.Items.Find(static slot => slot.Cache.GetCost() is not null)!;
        var price = goldSlot.Cache.GetCost()!.Value.amount;
        // Twice the price makes a double purchase affordable: one purchase leaves the price, two
        // would leave 0.
        Player.Currency.Set(Gem, price * 2);
        Tap(((Shop_Gold_Slot)goldSlot).btn_currency, wait: 0.15f);
        var (popup, gold) = (UiManager.Get<Popup_Purchase_Item>(), GetBalance(Gold));
        Tap(popup.btn_purchase); // ignored: the pop-up has only just opened
        Assert.Equal(price * 2, GetBalance(Gem));
        // With the reply held back for some frames, the second tap comes before the first purchase
        // is answered. The longer wait after it gives the reply time to arrive.
        Server.LatencyFrames = 10;
        Tap(popup.btn_purchase, wait: 0);
        Tap(popup.btn_purchase, wait: 1.5f);
        Server.LatencyFrames = 0;
        Assert.Equal((price, gold + goldSlot.Cache.GetRewards().initItems[0].amount), (GetBalance(Gem), GetBalance(Gold)));
        Tap(GetOpenView<Canvas_ItemResult>());

        // One gem short of the price, the nearest balance that must still be refused.
        Player.Currency.Set(Gem, price - 1);
        Tap(((Shop_Gold_Slot)goldSlot).btn_currency);
        Tap(popup.btn_purchase);
        Assert.Equal((price - 1, true), (GetBalance(Gem), popup.Object.Active)); // without enough gems, the dialog stays open
        Assert.Equal([EPlayerError._ShortCurrency], Errors);
        // The refused purchase left the dialog open, so the test removes it itself.
        popup.Destroy();
    }

    [Fact]
    public void A_purchased_product_is_replaced_by_the_next_one_of_its_group()
    {
        AddCurrency(Gold, 1_000_000);
        SelectTab(Canvas_Bottom.EBottomTab.Shop);
        // ConvertAll copies the products into a list of their own, which still holds the old ones
        // after the slots are refreshed.
        var gems = Shop.productList_gem.productSlots.Items.ConvertAll(static slot => slot.Cache);
        Assert.All(gems, static product => Assert.Equal(EProductSubCategory.shop_gem_first, product.Info.sub_category));
        Assert.True(Finish(gems[0].SendRequest_TryPurchase()));
        // The request went past the screen, so the category has to be refreshed by hand. Buying
        // one of the first-purchase offers must replace all of them.
        Shop.RefreshCategory(EProductCategory.Shop_Gem);
        Assert.All(Shop.productList_gem.productSlots.Items, static slot => Assert.Equal(EProductSubCategory.None, slot.Cache.Info.sub_category));

        var freeProduct = Shop.productList_gold.productSlots.Items.Find(static slot => slot.Cache.Info.pay_type == EPayType.Free)!.Cache;
        // Uses up the free product. The loop relies on each successful purchase lowering the
        // remaining count.
        while (freeProduct.GetLeftBuyCount() > 0)
            Assert.True(Finish(freeProduct.SendRequest_TryPurchase()));
        Shop.RefreshCategory(EProductCategory.Shop_Gold);
        // Exactly one slot may show the group, so the successor must take the place of the
        // exhausted product instead of joining it.
        var nextProduct = Assert.Single(Shop.productList_gold.productSlots.Items, slot => slot.Cache.Info.group == freeProduct.Info.group).Cache;
        Assert.True(nextProduct != freeProduct && nextProduct.GetLeftBuyCount() > 0);
    }

    [Fact]
    public void The_links_of_missions_show_the_daily_offers_and_the_ad_button()
    {
        FollowMissionLink("mission_daily");
        // Searches the buttons that can be tapped now, so a slot that exists but can't be reached
        // doesn't count.
        Assert.Contains(TestInput.FindTappableButtons(), static button => button.Object.GetInParents<Shop_Daily_Slot>() is not null);
        // Leaves the shop so that the second link has to lead there again.
        SelectTab(Canvas_Bottom.EBottomTab.World);
        FollowMissionLink("mission_ad");
        Assert.Contains(TestInput.FindTappableButtons(), static button => button.Object.GetInParents<ButtonBase>() == Shop.gachabox_epic.btn_purchase_ad);

        static void FollowMissionLink(string missionText)
        {
            UiMove.DoMove(Table.Mission.Values.First(row => row.mission_desc == missionText).move_type);
            HeadlessHost.RunFor(0.5f);
        }
    }

    [Fact]
    public void The_package_of_a_hero_with_all_stars_isnt_offered_anywhere()
    {
        var world = UiManager.Get<Canvas_World>();
        SelectTab(Canvas_Bottom.EBottomTab.Shop);
        // Counted before the hero reaches the highest rank, since the package is still on offer
        // then.
        var offerCount = GetSpecialOfferCount();
        SelectTab(Canvas_Bottom.EBottomTab.World);
        Finish(Player.Character.GetCache(30002)!.SendRequest_SetRankForce(CharacterCache.MaxRank));
        SelectTab(Canvas_Bottom.EBottomTab.Shop);
        Assert.Equal(offerCount - 1, GetSpecialOfferCount());
        // One visit could miss a wrong pick by luck. A package that came up half the time would
        // escape all eight visits only once in 256 runs.
        for (var visit = 0; visit < 8; visit++) // the offered package is selected at random
        {
            world.Refresh();
            // Comparing the whole sequence also requires that there are exactly two buttons.
            Assert.Equal([false, true], world.btnCharacterPackage.Select(static button => button.Object.ActiveSelf));
        }

        // Asks the list for its number of cells, so that the count covers the offers it would
        // display.
        static int GetSpecialOfferCount() => ((IListSource)Shop.specialOffer).GetNumberOfCells(Shop.specialOffer.scroller);
    }

    [Fact]
    public void Skipping_a_loot_box_shows_all_its_items_once_and_doesnt_affect_the_next_loot_box()
    {
        var tenBoxes = Player.Shop.GetProductCache(260225);
        AddCurrency(Gem, 5000);
        SelectTab(Canvas_Bottom.EBottomTab.Shop);
        // The second round would fail if skipping the first box left something behind in the
        // window.
        for (var round = 0; round < 2; round++)
        {
            Shop.TryPurchase(tenBoxes);
            HeadlessHost.RunFor(0.5f);
            var lootBox = GetOpenView<Canvas_Shop_Box>();
            Tap(lootBox.btn_next, wait: 0); // ignored: the first item isn't visible yet
            Tap(lootBox.btn_skip, wait: 0);
            Tap(lootBox.btn_skip, wait: 0.6f);
            Assert.False(lootBox.IsActive);
            var result = GetOpenView<Canvas_ItemResult>();
            // Equipment and currency have separate slots, so only their sum can match the number
            // of items. Items added twice by the second tap on skip would exceed it.
            Assert.Equal(tenBoxes.Info.gacha_amount, result.slotController.rewardSlots_equipment.Count + result.slotController.rewardSlots_currency.Count);
            Tap(result);
            Assert.False(result.IsActive);
        }
        Shop.TryPurchase(Player.Shop.GetProductCache(260201));
        HeadlessHost.RunFor(1);
        Assert.False(GetOpenView<Canvas_Shop_Box>().btn_skip.Object.Active);
        // A single item is shown without a tap.
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.Get<Canvas_ItemResult>().IsActive, timeout: 6));
        var resultWindow = GetOpenView<Canvas_ItemResult>();
        // Taps for 0.4 seconds without closing the window. After another 0.1 seconds a single tap
        // must close it.
        for (var endTime = Time.RealNow + 0.4f; Time.RealNow < endTime;)
            Tap(resultWindow, wait: 0); // ignored: the player may still be tapping the loot box
        Assert.True(resultWindow.IsActive);
        HeadlessHost.RunFor(0.1f);
        Tap(resultWindow);
        Assert.False(resultWindow.IsActive);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.3f)]
    public void A_double_click_buys_energy_once_and_the_window_can_be_closed_right_after(float pauseSeconds)
    {
        var view = OpenView<Canvas_BuyEnergy>();
        var price = Player.Currency.EnergyProduct_Gem.GetCost()!.Value.amount;
        // Starting from three prices, the double tap must leave two and the later single tap one.
        Player.Currency.Set(Gem, 3 * price);
        Tap(view.btnCurrency, pauseSeconds);
        Tap(view.btnCurrency, wait: 0.5f);
        Assert.Equal(2 * price, GetBalance(Gem));
        // The window is closed only 0.1 seconds after this tap, yet the purchase must still be
        // paid.
        Tap(view.btnCurrency, wait: 0.1f);
        Tap(view.Object.Get<CloseUiViewButton>()!.button);
        Assert.Equal((price, false), (GetBalance(Gem), view.IsActive));
    }

    [Fact]
    public void Taps_on_a_video_ad_buy_nothing_when_it_ends()
    {
        AdsManager.CreateController = static () => new VideoAdController();
        // Discards the present instance, so that the next one is built with the controller set
        // above.
        AdsManager.DestroyInstance();
        try
        {
            AddCurrency(Gem, 1000);
            var (view, gems) = (OpenView<Canvas_BuyEnergy>(), GetBalance(Gem));
            Tap(view.btnAd, wait: 0);
            // Tapping goes on for 0.3 seconds beyond the ad, because the taps around its end are
            // the ones that could fall through to the button beneath.
            for (var end = Time.RealNow + 13.3f; Time.RealNow < end;) // the ad takes 13 seconds
                Tap(view.btnCurrency, wait: 0.1f);
            Assert.Equal(gems, GetBalance(Gem));
            HeadlessHost.RunFor(0.2f);
            // The same button has to work shortly afterwards, which shows that the earlier taps
            // were blocked for a time and not aimed at a dead button.
            Tap(view.btnCurrency);
            Assert.NotEqual(gems, GetBalance(Gem));
        }
        finally
        {
            // Runs even if an assertion fails, so that the video controller doesn't stay in place
            // for other tests.
            CompositionRoot.Reset();
        }
    }

    [Fact]
    public void The_energy_counter_updates_when_energy_recharges()
    {
        // Consumes all but 10, for example 20 out of 30. One charge time later the counter must
        // read 11.
        Player.Currency.TryConsume(Energy, GetBalance(Energy) - 10);
        Clock.Now += TimeSpan.FromSeconds(Table.Const.energy_charge_time);
        HeadlessHost.RunFor(2);
        Assert.StartsWith("11/", UiManager.Get<Canvas_Top>().currency1.currency.text.Value);
    }

    [Fact]
    public void Notification_dots_show_free_offers_and_affordable_upgrades()
    {
        Assert.True(AlertManager.GetAlert(eAlertType.Shop));
        // The dot may go out only once every free product is used up, so each is bought until
        // nothing is left.
        foreach (var freeProduct in Player.Shop.GetAllProducts().Where(static product => product.Info.pay_type == EPayType.Free))
            while (freeProduct.GetLeftBuyCount() > 0)
                Assert.True(Finish(freeProduct.SendRequest_TryPurchase()));
        Assert.False(AlertManager.GetAlert(eAlertType.Shop));
        // A day later the free offers must be available again and light the dot.
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.RunFor(1.1f);
        Assert.True(AlertManager.GetAlert(eAlertType.Shop));

        Player.Currency.Set(Gold, 0);
        Player.Currency.Notify_CurrencyChanged();
        // Without gold neither upgrade is affordable, so both dots must be off before the
        // currencies are added.
        Assert.False(AlertManager.GetAlert(eAlertType.AccessoryLevelUp) || AlertManager.GetAlert(eAlertType.Character));
        AddCurrency(Gold, 100_000);
        AddCurrency(100004, 100);
        AddCurrency(100044, 100);
        Assert.True(AlertManager.GetAlert(eAlertType.AccessoryLevelUp) && AlertManager.GetAlert(eAlertType.Character));
    }
}
