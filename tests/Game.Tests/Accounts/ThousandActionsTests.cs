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
        var failed = 0;
        using var ledger = new Ledger();
        // A gift counts as granted once the server has paid it out, even if the response is lost.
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
            if (dice.Next(3) == 0) // two actions at once
            {
                var (first, second) = (deeds[dice.Next(deeds.Length)](), deeds[dice.Next(deeds.Length)]());
                Finish(Task.WhenAll(first, second));
                ledger.Note(Finish(second));
                ledger.Note(Finish(first));
            }
            else
                ledger.Note(Finish(deeds[dice.Next(deeds.Length)]()));
        }

        Server.Fate = static _ => Outcome.Answered;
        Finish(Player.Mail.LoadMail());
        HeadlessHost.Run(2.5f); // waits for the timers of the daily reset and of the energy
        Save.Common.Entity.highest_equip_level++;
        Finish(Save.SaveChanges(false));
        Finish(Save.SaveChanges(false));
        foreach (var gift in gifts.Except(Stored.Gifts))
            ledger.Note([new(Gem, gift.FreeDiaAmount), new(Table.Item[120001])]);
        Assert.InRange(failed, 200, 2000);
        Assert.InRange(ledger.Done, 300, 2000);
        Compare();
        Assert.All(Save.Sources, source => Assert.Equal(source.ToJson(), Stored.Documents[source.PropertyName]));
        LogIn();
        Compare();

        void Compare()
        {
            ledger.Compare();
            Assert.Equal(ledger[Gem], Stored.Gems);
        }
    }
}
