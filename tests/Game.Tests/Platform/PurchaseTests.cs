using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Server;
using Emberwatch.Server.Calls;
using Qels.Common.Proto;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Purchase;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Whatever fails, a paid purchase must be delivered exactly once.</summary>
public sealed class PurchaseTests : PlayedPhone
{
    private const int Product = 260001;

    private readonly List<(string At, string Folder, bool IsPaid)> _ends = [];
    private bool _recording;
    private bool _isPaid;

    [Fact]
    public void What_was_paid_for_arrives_once_wherever_the_game_ended()
    {
        if (!OperatingSystem.IsLinux())
            return; // other systems can't copy files that SQLite has open
        // Preferences are written with a delay, which has passed long before a player buys something.
        Preferences.Flush();
        _recording = true;
        Assert.True(Buy());
        _recording = false;
        Assert.Contains(_ends, static end => !end.IsPaid);
        Assert.True(_ends.Count(static end => end.IsPaid) > 5);
        foreach (var (at, folder, isPaid) in _ends)
        {
            Machine.CloseGame();
            Storage.Folder = folder;
            for (var start = 1; start <= 2; start++)
            {
                Play();
                Assert.True((isPaid ? 1 : 0) == Player.Mail.MailCaches.Count, $"Ended at {at}, start {start}: {Player.Mail.MailCaches.Count} gifts.");
                Assert.Equal(isPaid, Player.Shop.GetProductCache(Product).WasBought());
            }
            Assert.Empty(Finish(TarnSdk.Purchase.GetPendingProductsAsync()));
        }
        Machine.CloseGame();
        Storage.Folder = Folder;
    }

    [Theory]
    [InlineData("cancelled")]
    [InlineData("declined")]
    [InlineData("paid later")]
    public void Without_money_there_are_no_goods_and_the_shop_stays_open(string how)
    {
        Buys = how != "cancelled";
        PaysLater = how == "paid later";
        Trouble = path => how == "declined" && path == "/store/buy" ? Server.Platform.Trouble.Refuse("5", "PaymentDeclined") : null;
        Assert.False(Buy());
        Play();
        Assert.Empty(Player.Mail.MailCaches);
        if (how == "paid later")
            return; // the store holds the purchase until it is paid
        (Buys, Trouble) = (true, null);
        Assert.True(Buy());
        Assert.Single(Player.Mail.MailCaches);
    }

    [Theory]
    [InlineData("/store/buy")]
    [InlineData("/billing/engine/iap/verify")]
    [InlineData("/billing/engine/iap/finish")]
    [InlineData("/store/confirm")]
    public void A_lost_answer_costs_nobody_anything(string call)
    {
        var lost = 0;
        Trouble = path => path == call && lost++ == 0 ? Server.Platform.Trouble.LostAnswer : null;
        Buy();
        Assert.True(lost > 0);
        Play();
        Assert.Single(Player.Mail.MailCaches);
    }

    [Fact]
    public void The_pass_is_the_player_s_although_the_game_ended_before_it_was_counted()
    {
        Trouble = static path => path == "/billing/engine/iap/verify" ? Server.Platform.Trouble.Break : null;
        Assert.False(Buy(PlayerEventGrowth.PASS_PRODUCT_KEY));
        Trouble = null;
        Assert.False(Player.EventGrowth.WasBoughtPremium());
        Play();
        Assert.True(Player.EventGrowth.WasBoughtPremium());
        Assert.Empty(Player.Mail.MailCaches);
    }

    [Fact]
    public void Who_buys_again_before_the_platform_heard_of_the_first_purchase_gets_both()
    {
        var calls = 0;
        Trouble = path => path == "/billing/engine/iap/finish" && calls++ == 0 ? Server.Platform.Trouble.Break : null;
        Assert.True(Buy());
        Player.Shop.GetProductCache(Product).ResetBoughtCount();
        Assert.True(Buy());
        Assert.Equal(2, Player.Mail.MailCaches.Count);
    }

    [Fact]
    public void After_a_purchase_that_came_by_mail_the_next_one_is_real()
    {
        Trouble = static path => path == "/billing/engine/iap/verify" ? Server.Platform.Trouble.Break : null;
        Assert.False(Buy());
        Trouble = null;
        Finish(Player.Mail.LoadMail());
        Assert.Single(Player.Mail.MailCaches);
        Player.Shop.GetProductCache(Product).ResetBoughtCount();
        Buys = false;
        Assert.False(Buy()); // a new payment, which the player cancels
        Buys = true;
        Assert.True(Buy());
        Assert.Equal(2, Player.Mail.MailCaches.Count);
    }

    /// <summary>
    /// Signing in to an account logs out the guest first. If it fails, a second login call brings the guest back.
    /// </summary>
    [Theory]
    [InlineData(1, false)]
    [InlineData(1, true)]
    [InlineData(2, false)]
    [InlineData(2, true)]
    public void After_a_sign_in_that_failed_the_guest_can_buy_as_before(int failures, bool isDiskFull)
    {
        Trouble = path => path != "/api/accounts/v3/firebase/login" || failures-- <= 0 ? null
            : isDiskFull ? Server.Platform.Trouble.Refuse(GameServer.DiskFull, "No room.")
            : Server.Platform.Trouble.Break;
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        Assert.Equal(isDiskFull ? "There is no room left on the disk. Make some, then try again." : "That sign-in didn't work.", Scenes.Find<Popup_Common>()!.textMessage.Value);
        Assert.Equal(ELoginType.Guest, GameManager.Instance.LoginType.Value);
        Assert.True(Buy());
        Assert.Single(Player.Mail.MailCaches);
    }

    [Fact]
    public void Who_has_paid_and_tries_again_in_vain_hears_of_it_and_the_next_purchase_brings_the_goods()
    {
        var (purchase, errors) = PayInVain();
        for (var tries = 0; tries < 4; tries++)
        {
            Finish(Async.Until(static () => !UiManager.IsPopupEmpty));
            Scenes.Find<Popup_Common>()!.buttonOk.button!.Press();
            HeadlessHost.Frames(2);
        }
        Assert.False(Finish(purchase));
        Assert.Equal([EPlayerError._Unknown], errors);

        (Refuse, Buys) = (null, false); // delivered without another payment
        Assert.True(Buy());
        Assert.Single(Player.Mail.MailCaches);
    }

    /// <summary>The file is deleted while the game is running.</summary>
    [Fact]
    public void Services_that_have_lost_their_certificate_s_root_still_sell_and_let_the_player_in_again()
    {
        File.Delete(Path.Combine(Folder, "services", "roots.pem"));
        Assert.True(Buy());
        Play();
        Assert.Single(Player.Mail.MailCaches);
    }

    [Fact]
    public void Who_has_paid_and_leaves_for_the_title_hears_nothing_more_of_it()
    {
        var (purchase, errors) = PayInVain();
        Finish(Async.Until(static () => !UiManager.IsPopupEmpty));
        GameManager.Instance.End();
        Assert.False(Finish(purchase));
        Assert.Empty(errors);
    }

    [Theory]
    [InlineData("signs in with an account")]
    [InlineData("loses what the store knows the device by")]
    public void Whose_purchase_went_wrong_gets_what_he_paid_for_although_he(string then)
    {
        Trouble = static path => path == "/billing/engine/iap/verify" ? Server.Platform.Trouble.Break : null;
        Assert.False(Buy());
        Trouble = null;
        if (then == "signs in with an account")
            Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        else
            File.Delete(Storage.PathOf("keychain.json"));
        Play();
        Assert.Single(Player.Mail.MailCaches);
    }

    [Fact]
    public void A_purchase_that_two_close_at_a_time_is_closed_for_both()
    {
        Trouble = static path => path == "/billing/engine/iap/finish" ? Server.Platform.Trouble.Break : null;
        Assert.True(Buy());
        var isHalfDone = false;
        using var second = new ManualResetEventSlim();
        Trouble = path =>
        {
            if (path == "/store/confirm")
            {
                isHalfDone = true;
                second.Wait();
            }
            return null;
        };
        var open = Finish(TarnSdk.Purchase.GetPendingProductsAsync()).Single().PayId;
        var first = TarnSdk.Purchase.ConfirmPendingPurchaseAsync(open);
        Finish(Async.Until(() => isHalfDone));
        var both = Task.WhenAll(first, TarnSdk.Purchase.ConfirmPendingPurchaseAsync(open));
        second.Set();
        Assert.Equal([true, true], Finish(both));
    }

    protected override void Asked(string path) => Remember("before " + path);

    protected override void Answered(string path, string answer)
    {
        _isPaid |= path == "/store/buy";
        Remember("after " + path);
    }

    protected override void Step(string method, CallStep step)
    {
        if (step == CallStep.Committed)
            Remember("after " + method);
    }

    private static bool Buy(int product = Product)
    {
        var bought = Finish(Player.Shop.GetProductCache(product).SendRequest_TryPurchase());
        Finish(Player.DbContext.SaveChanges(false));
        return bought;
    }

    /// <summary>Starts a purchase that the store has charged, but the game server rejects.</summary>
    private (Task<bool> Purchase, List<EPlayerError> Errors) PayInVain()
    {
        var errors = new List<EPlayerError>();
        Refuse = static method => method == "/api.Shop/Purchase" ? new Refusal(ErrorCode.RequestLocked, Refusal.Retry, "Hold on.") : null;
        return (Player.Shop.GetProductCache(Product).SendRequest_TryPurchase(error =>
        {
            errors.Add(error);
            return true;
        }), errors);
    }

    /// <summary>Copies all files on disk, which is what the game would leave behind if it were killed now.</summary>
    private void Remember(string at)
    {
        lock (_ends) // the services handle calls in parallel
        {
            if (!_recording)
                return;
            var copy = Path.Combine(Folder, "ends", _ends.Count.ToString());
            while (!IsCopied(copy))
                Thread.Yield();
            _ends.Add((at, copy, _isPaid));
        }
    }

    /// <summary>Returns false if a file changed during the copy, because the files would not belong to the same moment.</summary>
    private bool IsCopied(string copy)
    {
        try
        {
            foreach (var file in Files())
            {
                Directory.CreateDirectory(Path.GetDirectoryName(In(copy, file))!);
                File.Copy(file, In(copy, file), overwrite: true);
            }
            return Files().All(file => File.Exists(In(copy, file)) && File.ReadAllBytes(file).AsSpan().SequenceEqual(File.ReadAllBytes(In(copy, file))));
        }
        catch (FileNotFoundException)
        {
            return false; // a file was being replaced
        }
    }

    private IEnumerable<string> Files() => Directory.EnumerateFiles(Folder).Concat(Directory.EnumerateFiles(Path.Combine(Folder, "services")))
        .Where(static file => !file.EndsWith(".new", StringComparison.Ordinal) && !file.EndsWith("-shm", StringComparison.Ordinal));

    private string In(string copy, string file) => Path.Combine(copy, Path.GetRelativePath(Folder, file));
}
