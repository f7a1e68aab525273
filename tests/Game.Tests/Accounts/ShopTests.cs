using Bramwick.Quest;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class ShopTests : Home
{
    private const int Reroll = 263002, EnergyAd = 264021, EnergyForGems = 264022;

    private static ProductCache Product(int key) => Player.Shop.GetProductCache(key);

    private static ProductCache First(Func<ProductInfo, bool> match) => Player.Shop.GetAllProducts().First(product => match(product.Info));

    [Fact]
    public void A_product_is_sold_at_its_price_until_its_limit_and_again_the_next_day()
    {
        var product = Product(EnergyForGems);
        Give(Gem, 1000);
        HeadlessHost.Run(1.1f);
        var (gems, energy, heard) = (Held(Gem), Held(Energy), 0);
        product.onProductChanged += _ => heard++;
        for (var i = 0; i < product.GetBuyLimit(); i++)
            Assert.True(Finish(product.SendRequest_TryPurchase()));
        Assert.Equal((gems - product.GetBuyLimit() * product.GetCost()!.Value.amount, product.GetBuyLimit(), 0), (Held(Gem), heard, product.GetLeftBuyCount()));
        Assert.True(Held(Energy) > energy);
        Assert.False(Finish(product.SendRequest_TryPurchase()));
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.Run(1.1f);
        Assert.Equal((product.GetBuyLimit(), TimeSpan.FromHours(12)), (product.GetLeftBuyCount(), product.GetLeftTimeToReset()));
        Player.Currency.Set(Gem, 0);
        Assert.False(Finish(product.SendRequest_TryPurchase(error => error == EPlayerError._ShortCurrency)));
        Assert.Equal([EPlayerError._AlreadyBought], Errors);
    }

    [Fact]
    public void A_second_tap_buys_nothing_and_an_error_on_the_way_frees_the_screen()
    {
        Server.Delay = 3;
        Give(Gem, 1000);
        var gems = Held(Gem);
        var (first, second) = (Product(Reroll).SendRequest_TryPurchase(), Product(Reroll).SendRequest_TryPurchase());
        Assert.True(Finish(first));
        Assert.False(Finish(second));
        Assert.Equal((gems - RerollPrice, true), (Held(Gem), Errors is [EPlayerError.Purchase_Processing]));

        QuestManager.AddQuestEvent(EQuestEvent.ConditionValueChanged, Stumble);
        try
        {
            Assert.Throws<InvalidOperationException>(() => Finish(Product(EnergyAd).SendRequest_TryPurchase()));
        }
        finally
        {
            QuestManager.RemoveQuestEvent(EQuestEvent.ConditionValueChanged, Stumble);
        }
        Assert.False(GameManager.Instance.IsOccupied);
        Assert.True(Finish(Product(EnergyAd).SendRequest_TryPurchase()));
    }

    [Fact]
    public void Whoever_watched_an_advert_is_told_so_although_counting_it_failed()
    {
        AdsManager.CreateController = static () => new FilmAdController();
        AdsManager.DestroyInstance();
        QuestManager.AddQuestEvent(EQuestEvent.ConditionValueChanged, Stumble);
        try
        {
            bool? watched = null;
            GameManager.Instance.RequestAds("", result => watched = result);
            HeadlessHost.Run(14);
            Assert.Equal((true, 1), (watched, Logged.Count));
        }
        finally
        {
            QuestManager.RemoveQuestEvent(EQuestEvent.ConditionValueChanged, Stumble);
            WholeGame.TakeApart();
        }
    }

    [Fact]
    public void A_box_is_filled_when_it_is_bought()
    {
        var box = First(static row => row is { reward_type: ERewardType.Gacha, pay_type: EPayType.Currency });
        Assert.Empty(box.GetRewards().initItems);
        Give(box.Info.pay_key, box.Info.pay_amount);
        var pieces = Save.Equipments.Count;
        Assert.True(Finish(box.SendRequest_TryPurchase()));
        Assert.True(box.GetRewards().initItems.Count >= box.Info.gacha_amount);
        Assert.Equal(pieces + box.GetRewards().initItems.Count(static item => item.type == EItemType.Equip), Save.Equipments.Count);
    }

    [Fact]
    public void Nobody_pays_for_a_relic_that_finds_no_place()
    {
        var relic = First(static row => row.category == EProductCategory.Boss_Shop && Table.Currency[Table.Item[row.rewards[0]].item_key_number].sub_type == ECurrencySubType.relic);
        Give(CurrencyKey.RaidCoin, relic.Info.pay_amount);
        var camp = Player.Camp_Research;
        camp.AddRelicItems(100101, camp.relicInventorySize);
        Assert.False(Finish(relic.SendRequest_TryPurchase()));
        Assert.Equal((EPlayerError.Camp_Research_ShelfFull, relic.Info.pay_amount), (Assert.Single(Errors), Held(CurrencyKey.RaidCoin)));
        camp.DeleteRelic(camp.AllRelics[0]);
        Assert.True(Finish(relic.SendRequest_TryPurchase()));
        Assert.Equal(camp.relicInventorySize, camp.AllRelics.Count);
    }

    [Fact]
    public void Nobody_pays_for_tokens_of_a_hero_who_has_all_stars()
    {
        const int crateForMoney = 260012, forGold = 261032, forGems = 261033, forScales = 265003;
        var juno = Player.Character.GetCache(30002)!;
        Give(Gem, 10_000);
        Give(Gold, 10_000);
        Give(CurrencyKey.RaidCoin, 100);
        Finish(juno.SendRequest_SetRankForce(CharacterCache.MaxRank - 1));
        Assert.True(Finish(Product(forGems).SendRequest_TryPurchase()));

        Finish(juno.SendRequest_SetRankForce(CharacterCache.MaxRank));
        var purse = Player.Currency.GetAllCurrency().Select(static held => held.amount).ToList();
        foreach (var product in (int[])[crateForMoney, forGold, forScales])
            Assert.False(Finish(Product(product).SendRequest_TryPurchase()));
        Assert.Equal(Enumerable.Repeat(EPlayerError._MaxRank, 3), Errors);
        Assert.Equal(purse, Player.Currency.GetAllCurrency().Select(static held => held.amount));

        var chest = Product(CrateKey.HeroesGems);
        do
            Assert.True(Finish(chest.SendRequest_TryPurchase())); // the content is random, so the chest stays on sale
        while (!chest.GetRewards().initItems.Exists(item => item.key == juno.Info.piece_currency));
        Assert.True(Finish(chest.SendRequest_TryPurchase()));
    }

    [Fact]
    public void Offers_stay_for_a_day_and_change_for_a_price()
    {
        HeadlessHost.Run(1.1f);
        var today = Offers();
        Assert.Equal(5 + Table.Product.Values.Count(static row => row is { category: EProductCategory.Shop_Daily, group: > 0 }), today.Count);
        LogIn();
        Assert.Equal(today, Offers());
        Player.Currency.Set(Gem, 0);
        Finish(Player.Shop.SendRequest_RerollDailyShopProducts());
        Assert.Equal(today, Offers());
        Give(Gem, RerollPrice);
        Finish(Player.Shop.SendRequest_RerollDailyShopProducts());
        Assert.NotEqual(today, Offers());
        Assert.Contains(string.Join(',', Offers()), Stored.Documents["Common"]);

        static List<int> Offers() => Player.Shop.GetDailyProducts().ConvertAll(static product => product.Key);
    }

    [Theory]
    [InlineData("item_120001", true, new[] { 120001 })]
    [InlineData(" 120001 , item_120002,120001 ", true, new[] { 120001, 120002, 120001 })]
    [InlineData("120001,box_1,120001", false, new[] { 120001 })]
    [InlineData("120001,item_x", false, new[] { 120001 })]
    [InlineData("item_1", false, new int[0])]
    [InlineData("", false, null)]
    public void Reward_texts_are_read_up_to_their_first_fault(string text, bool whole, int[]? heapsOfGold)
    {
        Assert.Equal(whole, StringItemConverter.TryConvert(text, out var items));
        Assert.Equal(heapsOfGold?.Sum(static key => Table.Item[key].item_amount), items?.Sum(static item => item.amount));
        if (whole)
            Assert.Single(items!);
    }

    [Fact]
    public void Packages_are_read_whole()
    {
        Assert.True(StringItemConverter.TryConvert("package_47001", out var items));
        Assert.Equal(First(static row => row.rewards is [47001]).GetRewards().initItems.Count, items.Count);
        Assert.All(QelShop.masterShopItemList, static item => Assert.True(QelShop.ValidateShopReward(item)));
        Assert.True(AlertManager.GetAlert(eAlertType.Package_Beginner));
    }

    private static int RerollPrice => (int)Product(Reroll).GetCost()!.Value.amount;

    private static void Stumble(Quest quest) => throw new InvalidOperationException("stumbled");
}
