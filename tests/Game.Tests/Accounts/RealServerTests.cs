/*
 * Runs the game against PlayerServer and the local services instead of a server in memory, to test
 * what has to survive a restart and how the services start and stop. StartGame starts the process
 * and initializes GameManager; tests of the services alone call GameProcess.Start and
 * LocalServices directly. The temporary folder stays in place during a test, so a second StartGame
 * finds the files of the first.
 */
using Emberwatch.Engine;
using Qel.Common.Network;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>Starts the whole game with its real local services.</summary>
public sealed class RealServerTests : IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();

    public RealServerTests()
    {
        GameContent.Load();
        ServerManager.Server = new PlayerServer();
    }

    public void Dispose()
    {
        // The process is stopped before the folder is disposed, as the game keeps its files there
        // while it runs.
        GameProcess.Stop();
        CompositionRoot.Reset();
        _folder.Dispose();
    }

    [Fact]
    public void A_new_player_logs_in_buys_a_package_and_keeps_everything_after_a_restart()
    {
        StartGame();
        var (id, gems) = (Player.UID, Player.Currency.Get(CurrencyKey.Gem));
        Assert.NotEqual("", id);
        Assert.Equal("$1.99", Player.Shop.GetProductCache(260001).GetLocalizedPriceString());
        Assert.All(QelShop.masterShopItemList, static item => Assert.Equal(item.AndroidProductId, item.Product?.Id));

        Assert.True(HeadlessHost.RunUntilCompleted(Player.Shop.GetProductCache(260001).SendRequest_TryPurchase()));
        // Single also checks that the purchase has left exactly one mail. Its reward has to be
        // claimed before the balance is compared.
        Assert.True(HeadlessHost.RunUntilCompleted(Player.Mail.MailCaches.Single().SendRequest_ReceiveReward()));
        Player.Currency.TryConsume(CurrencyKey.Gem, 50);
        HeadlessHost.RunUntilCompleted(Player.DbContext.SaveChanges(false));
        var currencies = Player.Currency.GetAllCurrency();
        // Purchase and mail together bring 300 gems, and 50 were spent, so the balance is 250
        // above the start.
        Assert.Equal(gems + 300 - 50, Player.Currency.Get(CurrencyKey.Gem));

        GameProcess.Stop();
        StartGame();
        Assert.Equal(id, Player.UID);
        Assert.Equal(currencies, Player.Currency.GetAllCurrency());
        Assert.Empty(Player.Mail.MailCaches);
        Assert.True(Player.Shop.GetProductCache(260001).WasBought());
    }

    /// <summary>Each of the two files is enough to find the account again.</summary>
    [Theory]
    [InlineData("preferences.json")]
    [InlineData("keychain.json")]
    public void Losing_one_of_the_device_files_keeps_the_account(string lostFile)
    {
        StartGame();
        var id = Player.UID;
        // The second round loses the same file again, after the game has already recovered once.
        // The account must then still be found.
        for (var i = 0; i < 2; i++)
        {
            // Writes pending preferences first, so that the deletion hits the current state.
            Preferences.Flush();
            File.Delete(Storage.GetPath(lostFile));
            StartGame();
            Assert.Equal(id, Player.UID);
        }
    }

    [Fact]
    public void Calls_to_stopped_services_dont_restart_them()
    {
        var startCount = 0;
        LocalServices.ConfigureOptions = options =>
        {
            startCount++;
            return options;
        };
        GameProcess.Start();
        HeadlessHost.RunUntilCompleted(Api.System.CheckAsync("", ""));
        // Not awaited, so that the services are stopped while this call is under way.
        var interruptedCall = Api.System.CheckAsync("", "");
        HeadlessHost.RunUntilCompleted(LocalServices.StopAsync());
        _ = Api.System.CheckAsync("", "");
        // WhenAny ends without an exception even if the call has failed or was cancelled. Here it
        // only matters that the call ends.
        HeadlessHost.RunUntilCompleted(Task.WhenAny(interruptedCall));
        // Leaves time for an unwanted restart, which would raise startCount to 2.
        HeadlessHost.RunFor(3);
        Assert.Equal(1, startCount);
    }

    [Fact]
    public void Services_can_be_stopped_while_they_are_starting()
    {
        GameProcess.Start();
        HeadlessHost.RunUntilCompleted(LocalServices.StopAsync());
        // Repeated because the stop can meet the start at a different point each time. A stop that
        // hangs fails by the timeout.
        for (var i = 0; i < 20; i++)
        {
            LocalServices.StartInBackground();
            HeadlessHost.RunUntilCompleted(LocalServices.StopAsync(), timeout: 20);
        }
    }

    private static void StartGame()
    {
        GameProcess.Start();
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize());
        Assert.True(GameManager.Instance.IsInitialized);
    }
}
