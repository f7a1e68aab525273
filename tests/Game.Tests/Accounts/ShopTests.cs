/*
 * Buys products through the player's shop and checks what each purchase does to balances, buy
 * limits, saved data and reported errors. A test picks a product by key or by a condition on its
 * table row, starts a request and passes the task to Finish, which yields whether the purchase
 * succeeded. Refusals are then read from Errors, and the balances show whether anything was paid.
 * Tests that attach a throwing quest listener detach it in a finally block, because the event
 * belongs to a static class.
 */
using Bramwick.Quest;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class ShopTests : PlayerTestBase
{
    private const int Reroll = 263002, EnergyAd = 264021, EnergyForGems = 264022;

    private static ProductCache GetProduct(int key) => Player.Shop.GetProductCache(key);

    /// <summary>
    /// First throws when no row matches, so a test that depends on a kind of product fails right
    /// here if the tables no longer contain one.
    /// </summary>
    private static ProductCache FindProduct(Func<ProductInfo, bool> match) => Player.Shop.GetAllProducts().First(product => match(product.Info));

    [Fact]
    public void A_product_can_be_bought_up_to_its_limit_and_again_the_next_day()
    {
        var product = GetProduct(EnergyForGems);
        AddCurrency(Gem, 1000);
        HeadlessHost.RunFor(1.1f);
        var (gems, energy, changeCount) = (GetBalance(Gem), GetBalance(Energy), 0);
        // The handler counts notifications, and the test expects exactly one for each successful
        // purchase.
        product.onProductChanged += _ => changeCount++;
        for (var i = 0; i < product.GetBuyLimit(); i++)
            Assert.True(Finish(product.SendRequest_TryPurchase()));
        Assert.Equal((gems - product.GetBuyLimit() * product.GetCost()!.Value.amount, product.GetBuyLimit(), 0), (GetBalance(Gem), changeCount, product.GetLeftBuyCount()));
        Assert.True(GetBalance(Energy) > energy);
        // One purchase beyond the limit is refused and leaves the _AlreadyBought that the last
        // assertion expects in Errors.
        Assert.False(Finish(product.SendRequest_TryPurchase()));
        // A whole day keeps the time of day, so 12 hours are left to the next reset. The host has
        // to run afterwards to let the game react to the new time.
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.RunFor(1.1f);
        Assert.Equal((product.GetBuyLimit(), TimeSpan.FromHours(12)), (product.GetLeftBuyCount(), product.GetLeftTimeToReset()));
        Player.Currency.Set(Gem, 0);
        // The callback returns true for _ShortCurrency, and that error then doesn't show up in
        // Errors, unlike the earlier refusal without a callback.
        Assert.False(Finish(product.SendRequest_TryPurchase(error => error == EPlayerError._ShortCurrency)));
        Assert.Equal([EPlayerError._AlreadyBought], Errors);
    }

    [Fact]
    public void A_second_tap_buys_nothing_and_an_exception_unblocks_the_screen()
    {
        // With a delay of three frames the first request is still under way when the second one
        // starts.
        Server.LatencyFrames = 3;
        AddCurrency(Gem, 1000);
        var gems = GetBalance(Gem);
        var (first, second) = (GetProduct(Reroll).SendRequest_TryPurchase(), GetProduct(Reroll).SendRequest_TryPurchase());
        Assert.True(Finish(first));
        Assert.False(Finish(second));
        // The price is gone only once, and the second tap has left a single Purchase_Processing.
        Assert.Equal((gems - RerollPrice, true), (GetBalance(Gem), Errors is [EPlayerError.Purchase_Processing]));

        QuestManager.AddQuestEvent(EQuestEvent.ConditionValueChanged, Throw);
        try
        {
            // The listener's exception has to come out of the purchase task itself; the check of
            // IsBusy below then shows that the screen was released all the same.
            Assert.Throws<InvalidOperationException>(() => Finish(GetProduct(EnergyAd).SendRequest_TryPurchase()));
        }
        finally
        {
            QuestManager.RemoveQuestEvent(EQuestEvent.ConditionValueChanged, Throw);
        }
        Assert.False(GameManager.Instance.IsBusy);
        Assert.True(Finish(GetProduct(EnergyAd).SendRequest_TryPurchase()));
    }

    [Fact]
    public void A_watched_ad_counts_even_if_a_quest_listener_throws()
    {
        // The factory is replaced before the current instance is destroyed, so that the next
        // instance can be made with the new controller.
        AdsManager.CreateController = static () => new VideoAdController();
        AdsManager.DestroyInstance();
        QuestManager.AddQuestEvent(EQuestEvent.ConditionValueChanged, Throw);
        try
        {
            // Null stands for a callback that never ran, which differs from an ad reported as not
            // watched.
            bool? watched = null;
            GameManager.Instance.RequestAds("", result => watched = result);
            HeadlessHost.RunFor(14);
            // The listener's exception costs one log line but doesn't change the result given to
            // the caller.
            Assert.Equal((true, 1), (watched, LogLines.Count));
        }
        finally
        {
            QuestManager.RemoveQuestEvent(EQuestEvent.ConditionValueChanged, Throw);
            CompositionRoot.Reset();
        }
    }

    [Fact]
    public void The_content_of_a_loot_box_is_rolled_when_it_is_bought()
    {
        var box = FindProduct(static row => row is { reward_type: ERewardType.Gacha, pay_type: EPayType.Currency });
        // Before the purchase the box has no content to show, so whatever is found in it later was
        // rolled by the purchase.
        Assert.Empty(box.GetRewards().initItems);
        AddCurrency(box.Info.pay_key, box.Info.pay_amount);
        var pieces = Save.Equipments.Count;
        Assert.True(Finish(box.SendRequest_TryPurchase()));
        Assert.True(box.GetRewards().initItems.Count >= box.Info.gacha_amount);
        // Each equipment item in the box adds one saved piece; other kinds of items don't count
        // here.
        Assert.Equal(pieces + box.GetRewards().initItems.Count(static item => item.type == EItemType.Equip), Save.Equipments.Count);
    }

    [Fact]
    public void A_relic_cant_be_bought_while_the_relic_inventory_is_full()
    {
        // The category is tested first, so the lookup from reward to item to currency runs only
        // for rows of the boss shop.
        var relic = FindProduct(static row => row.category == EProductCategory.Boss_Shop && Table.Currency[Table.Item[row.rewards[0]].item_key_number].sub_type == ECurrencySubType.relic);
        // The coins cover exactly one purchase, so the later success also proves that the refused
        // attempt cost nothing.
        AddCurrency(CurrencyKey.RaidCoin, relic.Info.pay_amount);
        var camp = Player.Camp_Research;
        camp.AddRelicItems(100101, camp.relicInventorySize);
        Assert.False(Finish(relic.SendRequest_TryPurchase()));
        Assert.Equal((EPlayerError.Camp_Research_InventoryFull, relic.Info.pay_amount), (Assert.Single(Errors), GetBalance(CurrencyKey.RaidCoin)));
        // Deleting one relic makes room for one, and the purchase fills the inventory to its limit
        // again.
        camp.DeleteRelic(camp.AllRelics[0]);
        Assert.True(Finish(relic.SendRequest_TryPurchase()));
        Assert.Equal(camp.relicInventorySize, camp.AllRelics.Count);
    }

    [Fact]
    public void Pieces_of_a_hero_at_max_rank_cant_be_bought()
    {
        const int packageForMoney = 260012, piecesForGold = 261032, piecesForGems = 261033, piecesForRaidCoins = 265003;
        var hero = Player.Character.GetCache(30002)!;
        AddCurrency(Gem, 10_000);
        AddCurrency(Gold, 10_000);
        AddCurrency(CurrencyKey.RaidCoin, 100);
        // One rank below the maximum, pieces are still for sale; this shows that the refusals
        // below come from the rank.
        Finish(hero.SendRequest_SetRankForce(CharacterCache.MaxRank - 1));
        Assert.True(Finish(GetProduct(piecesForGems).SendRequest_TryPurchase()));

        Finish(hero.SendRequest_SetRankForce(CharacterCache.MaxRank));
        // ToList takes a snapshot. Without it the query would run only at the comparison and
        // compare the balances with themselves.
        var balances = Player.Currency.GetAllCurrency().Select(static held => held.amount).ToList();
        foreach (var product in (int[])[packageForMoney, piecesForGold, piecesForRaidCoins])
            Assert.False(Finish(GetProduct(product).SendRequest_TryPurchase()));
        Assert.Equal(Enumerable.Repeat(EPlayerError._MaxRank, 3), Errors);
        Assert.Equal(balances, Player.Currency.GetAllCurrency().Select(static held => held.amount));

        var box = GetProduct(BoxProductKey.HeroBoxForGems);
        // The loop ends when the box has contained pieces of the maxed hero. Each round asserts
        // success, so running out of gems fails the test and can't loop forever.
        do
            Assert.True(Finish(box.SendRequest_TryPurchase())); // the content of the box is random, so the box stays on sale
        while (!box.GetRewards().initItems.Exists(item => item.key == hero.Info.piece_currency));
        Assert.True(Finish(box.SendRequest_TryPurchase()));
    }

    [Fact]
    public void Daily_offers_stay_the_same_until_rerolled_for_gems()
    {
        HeadlessHost.RunFor(1.1f);
        // ConvertAll builds a new list, so these keys stay as they are when the shop changes its
        // offers.
        var today = GetOfferKeys();
        Assert.Equal(5 + Table.Product.Values.Count(static row => row is { category: EProductCategory.Shop_Daily, group: > 0 }), today.Count);
        LogIn();
        Assert.Equal(today, GetOfferKeys());
        // Without gems the reroll must leave the offers alone; with exactly the price added, it
        // must change them.
        Player.Currency.Set(Gem, 0);
        Finish(Player.Shop.SendRequest_RerollDailyShopProducts());
        Assert.Equal(today, GetOfferKeys());
        AddCurrency(Gem, RerollPrice);
        Finish(Player.Shop.SendRequest_RerollDailyShopProducts());
        Assert.NotEqual(today, GetOfferKeys());
        // The new keys also have to be in the server's document, in the same order and joined by
        // commas.
        Assert.Contains(string.Join(',', GetOfferKeys()), ServerData.Documents["Common"]);

        static List<int> GetOfferKeys() => Player.Shop.GetDailyProducts().ConvertAll(static product => product.Key);
    }

    /// <summary>
    /// A null in the last column means that no list is returned at all, while an empty array means
    /// an empty list. In "120001,box_1,120001" parsing stops at box_1, so only the amount of the
    /// first item counts.
    /// </summary>
    [Theory]
    [InlineData("item_120001", true, new[] { 120001 })]
    [InlineData(" 120001 , item_120002,120001 ", true, new[] { 120001, 120002, 120001 })]
    [InlineData("120001,box_1,120001", false, new[] { 120001 })]
    [InlineData("120001,item_x", false, new[] { 120001 })]
    [InlineData("item_1", false, new int[0])]
    [InlineData("", false, null)]
    public void Reward_strings_are_parsed_up_to_their_first_error(string text, bool isValid, int[]? goldItems)
    {
        Assert.Equal(isValid, StringItemConverter.TryConvert(text, out var items));
        Assert.Equal(goldItems?.Sum(static key => Table.Item[key].item_amount), items?.Sum(static item => item.amount));
        // Valid texts end up as a single entry even when they name three items, as in the second
        // row, so the amounts are merged.
        if (isValid)
            Assert.Single(items!);
    }

    [Fact]
    public void Package_rewards_are_parsed_completely()
    {
        Assert.True(StringItemConverter.TryConvert("package_47001", out var items));
        // The package key and the product that sells the same package must give equally many
        // items.
        Assert.Equal(FindProduct(static row => row.rewards is [47001]).GetRewards().initItems.Count, items.Count);
        Assert.All(QelShop.masterShopItemList, static item => Assert.True(QelShop.ValidateShopReward(item)));
        Assert.True(AlertManager.GetAlert(eAlertType.Package_Beginner));
    }

    private static int RerollPrice => (int)GetProduct(Reroll).GetCost()!.Value.amount;

    /// <summary>
    /// Adding and removing this static method by name works because delegates to the same method
    /// are equal.
    /// </summary>
    private static void Throw(Quest quest) => throw new InvalidOperationException("stumbled");
}
