/*
 * Runs random player actions against a server that often fails, and checks that no balance drifts
 * from what the actions reported. Each action returns the changes it made, which go into a ledger;
 * gifts are entered at the end, judged by what the server has paid out. Afterwards the server is
 * made reliable, the rest is saved, and ledger, server and player are compared before and after a
 * new login.
 */
using Emberwatch.Engine;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class ThousandActionsTests : PlayerTestBase
{
    public static TheoryData<int> Seeds => [.. Enumerable.Range(1, 3)];

    [Theory]
    [MemberData(nameof(Seeds))]
    public void After_a_thousand_actions_on_a_failing_server_all_balances_are_correct(int seed)
    {
        var random = new Random(seed);
        var failedCallCount = 0;
        using var ledger = new Ledger();
        // A gift counts as granted once the server has paid it out, even if the response is lost.
        var gifts = new List<UserGift>();
        // Claiming mail is wrapped to report no changes, since its gifts are entered after the
        // loop and would otherwise be counted twice.
        var actions = PlayerActions.All.Where(static action => action.Key != "claims mail").Select(static action => action.Value)
            .Append(async () => { await PlayerActions.All["claims mail"](); return []; }).ToArray();
        Server.ChooseOutcome = _ =>
        {
            // The draw gives -3 to 2, and Max turns the negative ones into 0. Four of six draws
            // are therefore outcome 0, and outcomes 1 and 2 get one each.
            var outcome = (CallOutcome)Math.Max(random.Next(-3, 3), 0);
            failedCallCount += outcome == CallOutcome.Success ? 0 : 1;
            return outcome;
        };
        for (var i = 0; i < 1000; i++)
        {
            Server.LatencyFrames = random.Next(2);
            // Steps average about 300 seconds, so a run covers roughly three and a half days and
            // crosses daily resets.
            Clock.Now += TimeSpan.FromSeconds(random.Next(600));
            if (random.Next(10) == 0)
            {
                gifts.Add(new UserGift { GiftId = $"gift {i}", Item = "item_120001", FreeDiaAmount = random.Next(50) });
                ServerData.Gifts.Add(gifts[^1]);
            }
            if (random.Next(20) == 0)
                Finish(Player.Mail.LoadMail());
            if (random.Next(3) == 0) // two actions at once
            {
                var (first, second) = (actions[random.Next(actions.Length)](), actions[random.Next(actions.Length)]());
                Finish(Task.WhenAll(first, second));
                // Both tasks are complete by now, so Finish only fetches their results.
                ledger.Record(Finish(second));
                ledger.Record(Finish(first));
            }
            else
                ledger.Record(Finish(actions[random.Next(actions.Length)]()));
        }

        Server.ChooseOutcome = static _ => CallOutcome.Success;
        Finish(Player.Mail.LoadMail());
        HeadlessHost.RunFor(2.5f); // waits for the timers of the daily reset and of the energy
        Save.Common.Entity.highest_equip_level++;
        Finish(Save.SaveChanges(false));
        Finish(Save.SaveChanges(false));
        // A gift that is no longer on the server has been paid out, whether or not the player ever
        // got the response.
        foreach (var gift in gifts.Except(ServerData.Gifts))
            ledger.Record([new(Gem, gift.FreeDiaAmount), new(Table.Item[120001])]);
        // The bounds make sure that the run had plenty of failures and of recorded actions, as
        // correct balances would mean little without them.
        Assert.InRange(failedCallCount, 200, 2000);
        Assert.InRange(ledger.ActionCount, 300, 2000);
        AssertBalances();
        Assert.All(Save.Sources, source => Assert.Equal(source.ToJson(), ServerData.Documents[source.PropertyName]));
        LogIn();
        AssertBalances();

        void AssertBalances()
        {
            ledger.AssertBalances();
            Assert.Equal(ledger[Gem], ServerData.Gems);
        }
    }
}
