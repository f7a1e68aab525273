using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Server;
using Emberwatch.Server.Calls;
using Qels.Common.Proto;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Purchase;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Whatever fails, a paid purchase must be delivered exactly once.</summary>
public sealed class PurchaseTests : OnlineGameTestBase
{
    private const int Product = 260001;

    private readonly List<(string Step, string Folder, bool IsPaid)> _snapshots = [];
    private bool _isRecording;
    private bool _isPaid;

    [Fact]
    public void A_paid_purchase_is_delivered_once_wherever_the_game_was_killed()
    {
        if (!OperatingSystem.IsLinux())
            return; // other systems can't copy files that SQLite has open
        // Preferences are written with a delay, which has passed long before a player buys something.
        Preferences.Flush();
        _isRecording = true;
        Assert.True(Buy());
        _isRecording = false;
        Assert.Contains(_snapshots, static end => !end.IsPaid);
        Assert.True(_snapshots.Count(static end => end.IsPaid) > 5);
        foreach (var (at, folder, isPaid) in _snapshots)
        {
            GameProcess.Stop();
            Storage.Folder = folder;
            for (var start = 1; start <= 2; start++)
            {
                RestartGame();
                Assert.True((isPaid ? 1 : 0) == Player.Mail.MailCaches.Count, $"Game closed at {at}, restart {start}: {Player.Mail.MailCaches.Count} mails.");
                Assert.Equal(isPaid, Player.Shop.GetProductCache(Product).WasBought());
            }
            Assert.Empty(Finish(TarnSdk.Purchase.GetPendingProductsAsync()));
        }
        GameProcess.Stop();
        Storage.Folder = Folder;
    }

    [Theory]
    [InlineData("cancelled")]
    [InlineData("declined")]
    [InlineData("payment deferred")]
    public void An_unpaid_purchase_delivers_nothing_and_doesnt_block_the_next_one(string reason)
    {
        ConfirmsPurchases = reason != "cancelled";
        IsPaymentDeferred = reason == "payment deferred";
        PlatformFailure = path => reason == "declined" && path == "/store/buy" ? Server.Platform.SimulatedFailure.RespondWithError("5", "PaymentDeclined") : null;
        Assert.False(Buy());
        RestartGame();
        Assert.Empty(Player.Mail.MailCaches);
        if (reason == "payment deferred")
            return; // the store holds the purchase until it is paid
        (ConfirmsPurchases, PlatformFailure) = (true, null);
        Assert.True(Buy());
        Assert.Single(Player.Mail.MailCaches);
    }

    [Theory]
    [InlineData("/store/buy")]
    [InlineData("/billing/engine/iap/verify")]
    [InlineData("/billing/engine/iap/finish")]
    [InlineData("/store/confirm")]
    public void A_lost_response_doesnt_lose_the_purchase(string call)
    {
        var lost = 0;
        PlatformFailure = path => path == call && lost++ == 0 ? Server.Platform.SimulatedFailure.LostResponse : null;
        Buy();
        Assert.True(lost > 0);
        RestartGame();
        Assert.Single(Player.Mail.MailCaches);
    }

    [Fact]
    public void A_paid_pass_whose_verification_failed_is_activated_at_the_next_start()
    {
        PlatformFailure = static path => path == "/billing/engine/iap/verify" ? Server.Platform.SimulatedFailure.Disconnection : null;
        Assert.False(Buy(PlayerEventGrowth.PASS_PRODUCT_KEY));
        PlatformFailure = null;
        Assert.False(Player.EventGrowth.WasBoughtPremium());
        RestartGame();
        Assert.True(Player.EventGrowth.WasBoughtPremium());
        Assert.Empty(Player.Mail.MailCaches);
    }

    [Fact]
    public void A_second_purchase_before_the_first_is_confirmed_delivers_both()
    {
        var calls = 0;
        PlatformFailure = path => path == "/billing/engine/iap/finish" && calls++ == 0 ? Server.Platform.SimulatedFailure.Disconnection : null;
        Assert.True(Buy());
        Player.Shop.GetProductCache(Product).ResetBoughtCount();
        Assert.True(Buy());
        Assert.Equal(2, Player.Mail.MailCaches.Count);
    }

    [Fact]
    public void After_a_purchase_was_delivered_by_mail_the_next_one_is_a_new_payment()
    {
        PlatformFailure = static path => path == "/billing/engine/iap/verify" ? Server.Platform.SimulatedFailure.Disconnection : null;
        Assert.False(Buy());
        PlatformFailure = null;
        Finish(Player.Mail.LoadMail());
        Assert.Single(Player.Mail.MailCaches);
        Player.Shop.GetProductCache(Product).ResetBoughtCount();
        ConfirmsPurchases = false;
        Assert.False(Buy()); // a new payment, which the player cancels
        ConfirmsPurchases = true;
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
    public void After_a_failed_sign_in_the_guest_can_still_buy(int failures, bool isDiskFull)
    {
        PlatformFailure = path => path != "/api/accounts/v3/firebase/login" || failures-- <= 0 ? null
            : isDiskFull ? Server.Platform.SimulatedFailure.RespondWithError(GameServer.DiskFullCode, "No room.")
            : Server.Platform.SimulatedFailure.Disconnection;
        Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        Assert.Equal(isDiskFull ? "There is no room left on the disk. Make some, then try again." : "That sign-in didn't work.", Scenes.Find<Popup_Common>()!.textMessage.Value);
        Assert.Equal(ELoginType.Guest, GameManager.Instance.LoginType.Value);
        Assert.True(Buy());
        Assert.Single(Player.Mail.MailCaches);
    }

    [Fact]
    public void If_delivery_keeps_failing_an_error_is_shown_and_the_next_attempt_delivers_without_a_new_payment()
    {
        var (purchase, errors) = BuyWithRejectedDelivery();
        for (var tries = 0; tries < 4; tries++)
        {
            Finish(Async.Until(static () => !UiManager.IsPopupEmpty));
            Scenes.Find<Popup_Common>()!.buttonOk.button!.Press();
            HeadlessHost.RunFrames(2);
        }
        Assert.False(Finish(purchase));
        Assert.Equal([EPlayerError._Unknown], errors);

        (ServerFailure, ConfirmsPurchases) = (null, false); // delivered without another payment
        Assert.True(Buy());
        Assert.Single(Player.Mail.MailCaches);
    }

    /// <summary>The file is deleted while the game is running.</summary>
    [Fact]
    public void Deleting_the_root_certificate_file_breaks_neither_purchases_nor_logins()
    {
        File.Delete(Path.Combine(Folder, "services", "roots.pem"));
        Assert.True(Buy());
        RestartGame();
        Assert.Single(Player.Mail.MailCaches);
    }

    [Fact]
    public void Returning_to_the_title_ends_a_failing_purchase_without_an_error()
    {
        var (purchase, errors) = BuyWithRejectedDelivery();
        Finish(Async.Until(static () => !UiManager.IsPopupEmpty));
        GameManager.Instance.End();
        Assert.False(Finish(purchase));
        Assert.Empty(errors);
    }

    [Theory]
    [InlineData("signs in with an account")]
    [InlineData("loses the keychain with the id of the store account")]
    public void A_failed_purchase_is_delivered_later_even_if_the_player(string then)
    {
        PlatformFailure = static path => path == "/billing/engine/iap/verify" ? Server.Platform.SimulatedFailure.Disconnection : null;
        Assert.False(Buy());
        PlatformFailure = null;
        if (then == "signs in with an account")
            Finish(GameManager.Instance.LinkFederation(ELoginType.Google));
        else
            File.Delete(Storage.GetPath("keychain.json"));
        RestartGame();
        Assert.Single(Player.Mail.MailCaches);
    }

    [Fact]
    public void A_purchase_that_is_confirmed_twice_in_parallel_succeeds_both_times()
    {
        PlatformFailure = static path => path == "/billing/engine/iap/finish" ? Server.Platform.SimulatedFailure.Disconnection : null;
        Assert.True(Buy());
        var isHalfDone = false;
        using var second = new ManualResetEventSlim();
        PlatformFailure = path =>
        {
            if (path == "/store/confirm")
            {
                isHalfDone = true;
                second.Wait();
            }
            return null;
        };
        var payId = Finish(TarnSdk.Purchase.GetPendingProductsAsync()).Single().PayId;
        var first = TarnSdk.Purchase.ConfirmPendingPurchaseAsync(payId);
        Finish(Async.Until(() => isHalfDone));
        var both = Task.WhenAll(first, TarnSdk.Purchase.ConfirmPendingPurchaseAsync(payId));
        second.Set();
        Assert.Equal([true, true], Finish(both));
    }

    protected override void OnRequest(string path) => TakeSnapshot("before " + path);

    protected override void OnResponse(string path, string response)
    {
        _isPaid |= path == "/store/buy";
        TakeSnapshot("after " + path);
    }

    protected override void OnServerStep(string method, CallStep step)
    {
        if (step == CallStep.Committed)
            TakeSnapshot("after " + method);
    }

    private static bool Buy(int product = Product)
    {
        var bought = Finish(Player.Shop.GetProductCache(product).SendRequest_TryPurchase());
        Finish(Player.DbContext.SaveChanges(false));
        return bought;
    }

    /// <summary>Starts a purchase that the store has charged, but the game server rejects.</summary>
    private (Task<bool> Purchase, List<EPlayerError> Errors) BuyWithRejectedDelivery()
    {
        var errors = new List<EPlayerError>();
        ServerFailure = static method => method == "/api.Shop/Purchase" ? new CallException(ErrorCode.RequestLocked, CallException.RetryAction, "Hold on.") : null;
        return (Player.Shop.GetProductCache(Product).SendRequest_TryPurchase(error =>
        {
            errors.Add(error);
            return true;
        }), errors);
    }

    /// <summary>Copies all files on disk, which is what the game would leave behind if it were killed now.</summary>
    private void TakeSnapshot(string step)
    {
        lock (_snapshots) // the services handle calls in parallel
        {
            if (!_isRecording)
                return;
            var copy = Path.Combine(Folder, "ends", _snapshots.Count.ToString());
            while (!TryCopyFiles(copy))
                Thread.Yield();
            _snapshots.Add((step, copy, _isPaid));
        }
    }

    /// <summary>Returns false if a file changed during the copy, because the files would not belong to the same moment.</summary>
    private bool TryCopyFiles(string copy)
    {
        try
        {
            foreach (var file in GetFiles())
            {
                Directory.CreateDirectory(Path.GetDirectoryName(GetCopyPath(copy, file))!);
                File.Copy(file, GetCopyPath(copy, file), overwrite: true);
            }
            return GetFiles().All(file => File.Exists(GetCopyPath(copy, file)) && File.ReadAllBytes(file).AsSpan().SequenceEqual(File.ReadAllBytes(GetCopyPath(copy, file))));
        }
        catch (FileNotFoundException)
        {
            return false; // a file was being replaced
        }
    }

    private IEnumerable<string> GetFiles() => Directory.EnumerateFiles(Folder).Concat(Directory.EnumerateFiles(Path.Combine(Folder, "services")))
        .Where(static file => !file.EndsWith(".new", StringComparison.Ordinal) && !file.EndsWith("-shm", StringComparison.Ordinal));

    private string GetCopyPath(string copy, string file) => Path.Combine(copy, Path.GetRelativePath(Folder, file));
}
