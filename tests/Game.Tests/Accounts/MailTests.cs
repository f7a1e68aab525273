/*
 * Exercises claiming gifts from the inbox against a simulated server. A test puts gifts into
 * ServerData.Gifts, has LoadMail turn them into MailCaches, and claims them with
 * SendRequest_ReceiveReward. Server.ChooseOutcome decides by call name which calls succeed and
 * which lose their request or response, and Server.LatencyFrames keeps calls in flight. The checks
 * compare the local balances, ServerData.Gems, the log in Server.Calls and the collected Errors.
 * ChooseOutcome stays in force until it is replaced, so a test must restore success before the
 * step that should work.
 */
using Emberwatch.Engine;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class MailTests : PlayerTestBase
{
    [Fact]
    public void A_gift_is_granted_once_and_its_gems_are_added_by_the_server()
    {
        // Three of these six gifts reach the inbox. The two entries with the ID "gems" become one
        // mail worth 10 + 25 gems, and together with the 5 of "both" that makes the 40 expected
        // below.
        ServerData.Gifts.AddRange([
            new UserGift { GiftId = "gems", PaidDiaAmount = 10, FreeDiaAmount = 25 },
            new UserGift { GiftId = "gems", PaidDiaAmount = 10 },
            new UserGift { GiftId = "both", Item = "item_120001,121001", FreeDiaAmount = 5 },
            new UserGift { GiftId = "secret", Item = "hidden" },
            new UserGift { GiftId = "late", Item = "120001", LimitTime = Clock.Now.AddSeconds(-1).ToUnixTimeMilliseconds() },
            new UserGift { GiftId = "now", Message = "a word", LimitTime = Clock.Now.ToUnixTimeMilliseconds() },
        ]);
        Finish(Player.Mail.LoadMail());
        // Sorting puts false before true, so this check doesn't depend on the order of the mails.
        Assert.Equal([false, true, true], Player.Mail.MailCaches.Select(static mail => mail.HasReward()).Order());
        Assert.True(AlertManager.GetAlert(eAlertType.Mail));
        var (gems, gold) = (GetBalance(Gem), GetBalance(Gold));

        // With latency, the second claim of the same mail starts while the first still waits for
        // its response. It must be refused although nothing has been granted yet.
        Server.LatencyFrames = 2;
        var (first, second) = (Player.Mail.MailCaches[0].SendRequest_ReceiveReward(), Player.Mail.MailCaches[0].SendRequest_ReceiveReward());
        Assert.Equal((true, false), (Finish(first), Finish(second)));
        Assert.True(Finish(Player.Mail.MailCaches[1].SendRequest_ReceiveReward()));
        Assert.False(Finish(Player.Mail.MailCaches[1].SendRequest_ReceiveReward()));
        Assert.False(Finish(Player.Mail.MailCaches[2].SendRequest_ReceiveReward()));
        // The gold rises by one portion of item 120001, so the expired gift with the same item has
        // added nothing.
        Assert.Equal((gems + 40, gold + Table.Item[120001].item_amount, gems + 40), (GetBalance(Gem), GetBalance(Gold), ServerData.Gems));
        // ReceiveGift already changes the gems on the server. A ChangeMoney call for the same gems
        // would count them twice.
        Assert.DoesNotContain(Server.Calls, static call => call.StartsWith("ChangeMoney"));
        // In order: the overlapping claim of the first mail, the repeated claim of the second, and
        // the claim of the mail without a reward.
        Assert.Equal([EPlayerError._AlreadyReceived, EPlayerError._AlreadyReceived, EPlayerError.Mail_NoRewards], Errors);
    }

    [Fact]
    public void A_gift_that_the_server_rejects_grants_nothing()
    {
        ServerData.Gifts.Add(new UserGift { GiftId = "g", Item = "120001", FreeDiaAmount = 5, LimitTime = Clock.Now.AddMinutes(5).ToUnixTimeMilliseconds() });
        Finish(Player.Mail.LoadMail());
        var (gems, gold) = (GetBalance(Gem), GetBalance(Gold));
        // Only the claim fails. The mail must stay unreceived so that the player can try again.
        Server.ChooseOutcome = static call => call == "ReceiveGift" ? CallOutcome.RequestLost : CallOutcome.Success;
        Assert.False(Finish(Player.Mail.MailCaches[0].SendRequest_ReceiveReward()));
        Assert.Equal((gems, gold, false), (GetBalance(Gem), GetBalance(Gold), Player.Mail.MailCaches[0].Received));
        // Now loading fails too. The mails loaded earlier are kept, which is why a single mail is
        // still there to claim below.
        Server.ChooseOutcome = static _ => CallOutcome.RequestLost;
        Finish(Player.Mail.LoadMail());
        Assert.Equal([EPlayerError._Unknown, EPlayerError._Unknown], Errors);
        // The log is emptied so that the last check sees only calls made by the expired claim. Six
        // minutes exceed the limit of five, and the claim must be refused without asking the
        // server.
        Server.Calls.Clear();
        Clock.Now += TimeSpan.FromMinutes(6);
        Assert.False(Finish(Assert.Single(Player.Mail.MailCaches).SendRequest_ReceiveReward())); // the gift has expired
        Assert.Empty(Server.Calls);
    }

    [Fact]
    public void A_gift_claimed_after_the_inbox_was_reloaded_is_granted_once()
    {
        ServerData.Gifts.Add(new UserGift { GiftId = "g", Item = "120001" });
        Finish(Player.Mail.LoadMail());
        // This object is from before the reload, as when a mail is open on the screen while the
        // list is replaced. Claiming through it must still be remembered, or the next login would
        // grant the gift again.
        var openMail = Player.Mail.MailCaches[0];
        Finish(Player.Mail.LoadMail());
        Assert.True(Finish(openMail.SendRequest_ReceiveReward()));
        var gold = GetBalance(Gold);
        LogIn();
        Assert.Equal(gold, GetBalance(Gold));
    }

    [Fact]
    public void Claiming_gems_keeps_an_earlier_payment_that_didnt_reach_the_server()
    {
        ServerData.Gifts.Add(new UserGift { GiftId = "g", FreeDiaAmount = 5 });
        Finish(Player.Mail.LoadMail());
        // Saving first leaves no unsent changes, so the 30 gems spent below are the only
        // difference that ChangeMoney has to carry.
        Finish(Save.SaveChanges(false));
        var gems = GetBalance(Gem);
        Player.Currency.TryConsume(Gem, 30);
        Server.ChooseOutcome = static call => call == "ChangeMoney" ? CallOutcome.RequestLost : CallOutcome.Success;
        Finish(Save.SaveChanges(false));
        Server.ChooseOutcome = static _ => CallOutcome.Success;
        Assert.True(Finish(Player.Mail.MailCaches[0].SendRequest_ReceiveReward()));
        // Both sides end at -30 + 5 = -25. If the claim simply took over the server's gems, the
        // lost payment would be forgotten and the player would have 30 too many.
        Assert.Equal((gems - 25, gems - 25), (GetBalance(Gem), ServerData.Gems));
    }

    [Theory]
    [InlineData("ListGifts")]
    [InlineData("ChangeMoney")]
    [InlineData("ReceiveGift")]
    public void After_returning_to_the_title_the_old_login_makes_no_calls_and_shows_no_errors(string lastCall)
    {
        ServerData.Gifts.Add(new UserGift { GiftId = "g", Item = "120001", FreeDiaAmount = 5 });
        Finish(Player.Mail.LoadMail());
        // A claim makes a ChangeMoney call only if a gem change is still unsent, so this case has
        // to spend some first.
        if (lastCall == "ChangeMoney")
            Player.Currency.TryConsume(Gem, 30);
        (Server.LatencyFrames, Server.ChooseOutcome) = (2, call => call == lastCall ? CallOutcome.RequestLost : CallOutcome.Success);
        var task = lastCall == "ListGifts" ? Player.Mail.LoadMail() : Player.Mail.MailCaches[0].SendRequest_ReceiveReward();
        // Runs just until the call in question is the latest one. The latency keeps it unanswered,
        // so the session ends in the middle of it.
        Assert.True(HeadlessHost.RunUntil(() => Server.Calls[^1].StartsWith(lastCall)));
        Player.EndSession();
        Assert.True(HeadlessHost.RunUntil(() => task.IsCompleted));
        // The old task has completed, yet nothing follows the call that was in flight, and its
        // failure isn't reported to a player who has already left.
        Assert.StartsWith(lastCall, Server.Calls[^1]);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The server grants the gift, but the response is lost, and for a while the history of received gifts can't be loaded.
    /// </summary>
    [Fact]
    public void A_gift_whose_response_was_lost_is_granted_later()
    {
        ServerData.Gifts.Add(new UserGift { GiftId = "g", Item = "120001" });
        Finish(Player.Mail.LoadMail());
        var gold = GetBalance(Gold);
        Server.ChooseOutcome = static call => call == "ReceiveGift" ? CallOutcome.ResponseLost : CallOutcome.Success;
        Assert.False(Finish(Player.Mail.MailCaches[0].SendRequest_ReceiveReward()));
        Server.ChooseOutcome = static call => call == "ListReceivedGifts" ? CallOutcome.RequestLost : CallOutcome.Success;
        Finish(Player.Mail.LoadMail());
        // Saving while the history is unavailable must not store anything that would keep the gift
        // from being granted at the next login.
        Finish(Save.SaveChanges(false));
        Server.ChooseOutcome = static _ => CallOutcome.Success;
        LogIn();
        Assert.Equal(gold + Table.Item[120001].item_amount, GetBalance(Gold));
    }
}
