using Emberwatch.Engine;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class ThousandActionsTests : Home
{
    public static TheoryData<int> Seeds => [.. Enumerable.Range(1, 3)];

    [Theory]
    [MemberData(nameof(Seeds))]
    public void After_a_thousand_actions_on_a_failing_server_purse_and_save_agree_with_all_that_was_granted_and_paid(int seed)
    {
        var dice = new Random(seed);
        var (done, failed) = (0, 0);
        var owed = Table.Currency.Values.ToDictionary(static row => row.key_number, static row => (long)row.init_amount);
        UiEventManager<UiEvent>.Instance.Register(this, UiEvent.LevelUp, levels =>
        {
            for (var level = (int)levels[0] + 1; level <= (int)levels[1]; level++)
                Note(Player.OutgamePlayer.GetLevelUpRewards(level));
        });
        // A gift counts when the server has handed it over, whoever heard of that.
        var gifts = new List<UserGift>();
        var deeds = Deeds.All.Where(static deed => deed.Key != "opens a gift").Select(static deed => deed.Value)
            .Append(async () => { await Deeds.All["opens a gift"](); return []; }).ToArray();
        Server.Fate = _ =>
        {
            var fate = (Outcome)Math.Max(dice.Next(-3, 3), 0);
            failed += fate == Outcome.Answered ? 0 : 1;
            return fate;
        };
        for (var i = 0; i < 1000; i++)
        {
            Server.Delay = dice.Next(2);
            Clock.Now += TimeSpan.FromSeconds(dice.Next(600));
            if (dice.Next(10) == 0)
            {
                gifts.Add(new UserGift { GiftId = $"gift {i}", Item = "item_120001", FreeDiaAmount = dice.Next(50) });
                Stored.Gifts.Add(gifts[^1]);
            }
            if (dice.Next(20) == 0)
                Finish(Player.Mail.LoadMail());
            if (dice.Next(3) == 0) // somebody in a hurry
            {
                var (first, second) = (deeds[dice.Next(deeds.Length)](), deeds[dice.Next(deeds.Length)]());
                Finish(Task.WhenAll(first, second));
                Note(Finish(second));
                Note(Finish(first));
            }
            else
                Note(Finish(deeds[dice.Next(deeds.Length)]()));
        }

        Server.Fate = static _ => Outcome.Answered;
        Finish(Player.Mail.LoadMail());
        HeadlessHost.Run(2.5f); // the day's clock and the energy's come to rest
        Save.Common.Entity.highest_equip_level++;
        Finish(Save.SaveChanges(false));
        Finish(Save.SaveChanges(false));
        UiEventManager<UiEvent>.Instance.Unregister(this);
        foreach (var gift in gifts.Except(Stored.Gifts))
            Note([new(Gem, gift.FreeDiaAmount), new(Table.Item[120001])]);
        Assert.InRange(failed, 200, 2000);
        Assert.InRange(done, 300, 2000);
        Compare();
        Assert.All(Save.Sources, source => Assert.Equal(source.ToJson(), Stored.Documents[source.PropertyName]));
        LogIn();
        Compare();

        void Note(List<ItemData> items)
        {
            done += items.Count > 0 ? 1 : 0;
            foreach (var item in items)
                if (item.type == EItemType.Currency)
                    owed[item.key] += item.amount;
        }

        // Energy and entries also come by themselves, and experience becomes levels.
        void Compare()
        {
            Assert.Equal(
                owed.Where(static it => it.Key is not (Energy or Exp or CurrencyKey.RaidEntry) && it.Value != 0).OrderBy(static it => it.Key),
                Save.Currency.Values.Where(static it => it.key is not (Energy or CurrencyKey.RaidEntry) && it.amount != 0).ToDictionary(static it => it.key, static it => it.amount).OrderBy(static it => it.Key));
            Assert.Equal(owed[Gem], Stored.Gems);
        }
    }
}
