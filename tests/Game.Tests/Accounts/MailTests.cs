using Emberwatch.Engine;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class MailTests : Home
{
    [Fact]
    public void A_gift_is_paid_once_and_its_gems_by_the_server()
    {
        Stored.Gifts.AddRange([
            new UserGift { GiftId = "gems", PaidDiaAmount = 10, FreeDiaAmount = 25 },
            new UserGift { GiftId = "gems", PaidDiaAmount = 10 },
            new UserGift { GiftId = "both", Item = "item_120001,121001", FreeDiaAmount = 5 },
            new UserGift { GiftId = "secret", Item = "hidden" },
            new UserGift { GiftId = "late", Item = "120001", LimitTime = Clock.Now.AddSeconds(-1).ToUnixTimeMilliseconds() },
            new UserGift { GiftId = "now", Message = "a word", LimitTime = Clock.Now.ToUnixTimeMilliseconds() },
        ]);
        Finish(Player.Mail.LoadMail());
        Assert.Equal([false, true, true], Player.Mail.MailCaches.Select(static mail => mail.HasReward()).Order());
        Assert.True(AlertManager.GetAlert(eAlertType.Mail));
        var (gems, gold) = (Held(Gem), Held(Gold));

        Server.Delay = 2;
        var (first, again) = (Player.Mail.MailCaches[0].SendRequest_ReceiveReward(), Player.Mail.MailCaches[0].SendRequest_ReceiveReward());
        Assert.Equal((true, false), (Finish(first), Finish(again)));
        Assert.True(Finish(Player.Mail.MailCaches[1].SendRequest_ReceiveReward()));
        Assert.False(Finish(Player.Mail.MailCaches[1].SendRequest_ReceiveReward()));
        Assert.False(Finish(Player.Mail.MailCaches[2].SendRequest_ReceiveReward()));
        Assert.Equal((gems + 40, gold + Table.Item[120001].item_amount, gems + 40), (Held(Gem), Held(Gold), Stored.Gems));
        Assert.DoesNotContain(Server.Calls, static call => call.StartsWith("ChangeMoney"));
        Assert.Equal([EPlayerError._AlreadyReceived, EPlayerError._AlreadyReceived, EPlayerError.Mail_NoRewards], Errors);
    }

    [Fact]
    public void A_gift_that_the_server_refuses_grants_nothing()
    {
        Stored.Gifts.Add(new UserGift { GiftId = "g", Item = "120001", FreeDiaAmount = 5, LimitTime = Clock.Now.AddMinutes(5).ToUnixTimeMilliseconds() });
        Finish(Player.Mail.LoadMail());
        var (gems, gold) = (Held(Gem), Held(Gold));
        Server.Fate = static call => call == "ReceiveGift" ? Outcome.Refused : Outcome.Answered;
        Assert.False(Finish(Player.Mail.MailCaches[0].SendRequest_ReceiveReward()));
        Assert.Equal((gems, gold, false), (Held(Gem), Held(Gold), Player.Mail.MailCaches[0].Received));
        Server.Fate = static _ => Outcome.Refused;
        Finish(Player.Mail.LoadMail());
        Assert.Equal([EPlayerError._Unknown, EPlayerError._Unknown], Errors);
        Server.Calls.Clear();
        Clock.Now += TimeSpan.FromMinutes(6);
        Assert.False(Finish(Assert.Single(Player.Mail.MailCaches).SendRequest_ReceiveReward())); // the gift has expired
        Assert.Empty(Server.Calls);
    }

    [Fact]
    public void A_gift_that_is_claimed_while_the_box_is_read_again_is_paid_once()
    {
        Stored.Gifts.Add(new UserGift { GiftId = "g", Item = "120001" });
        Finish(Player.Mail.LoadMail());
        var open = Player.Mail.MailCaches[0];
        Finish(Player.Mail.LoadMail());
        Assert.True(Finish(open.SendRequest_ReceiveReward()));
        var gold = Held(Gold);
        LogIn();
        Assert.Equal(gold, Held(Gold));
    }

    [Fact]
    public void Gems_wait_for_no_earlier_payment_that_the_server_has_missed()
    {
        Stored.Gifts.Add(new UserGift { GiftId = "g", FreeDiaAmount = 5 });
        Finish(Player.Mail.LoadMail());
        Finish(Save.SaveChanges(false));
        var gems = Held(Gem);
        Player.Currency.TryConsume(Gem, 30);
        Server.Fate = static call => call == "ChangeMoney" ? Outcome.Refused : Outcome.Answered;
        Finish(Save.SaveChanges(false));
        Server.Fate = static _ => Outcome.Answered;
        Assert.True(Finish(Player.Mail.MailCaches[0].SendRequest_ReceiveReward()));
        Assert.Equal((gems - 25, gems - 25), (Held(Gem), Stored.Gems));
    }

    [Theory]
    [InlineData("ListGifts")]
    [InlineData("ChangeMoney")]
    [InlineData("ReceiveGift")]
    public void After_the_way_back_to_the_title_nothing_of_the_old_login_asks_the_server_or_speaks(string last)
    {
        Stored.Gifts.Add(new UserGift { GiftId = "g", Item = "120001", FreeDiaAmount = 5 });
        Finish(Player.Mail.LoadMail());
        if (last == "ChangeMoney")
            Player.Currency.TryConsume(Gem, 30);
        (Server.Delay, Server.Fate) = (2, call => call == last ? Outcome.Refused : Outcome.Answered);
        var doing = last == "ListGifts" ? Player.Mail.LoadMail() : Player.Mail.MailCaches[0].SendRequest_ReceiveReward();
        Assert.True(HeadlessHost.RunUntil(() => Server.Calls[^1].StartsWith(last)));
        Player.Leave();
        Assert.True(HeadlessHost.RunUntil(() => doing.IsCompleted));
        Assert.StartsWith(last, Server.Calls[^1]);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The server grants the gift, but the response is lost, and for a while the history of received gifts can't be loaded.
    /// </summary>
    [Fact]
    public void A_gift_whose_fate_is_not_known_yet_is_not_forgotten()
    {
        Stored.Gifts.Add(new UserGift { GiftId = "g", Item = "120001" });
        Finish(Player.Mail.LoadMail());
        var gold = Held(Gold);
        Server.Fate = static call => call == "ReceiveGift" ? Outcome.AnswerLost : Outcome.Answered;
        Assert.False(Finish(Player.Mail.MailCaches[0].SendRequest_ReceiveReward()));
        Server.Fate = static call => call == "ListReceivedGifts" ? Outcome.Refused : Outcome.Answered;
        Finish(Player.Mail.LoadMail());
        Finish(Save.SaveChanges(false));
        Server.Fate = static _ => Outcome.Answered;
        LogIn();
        Assert.Equal(gold + Table.Item[120001].item_amount, Held(Gold));
    }
}
