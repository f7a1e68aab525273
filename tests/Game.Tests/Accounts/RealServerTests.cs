using Emberwatch.Engine;
using Qel.Common.Network;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>Starts the whole game with its real local services.</summary>
public sealed class RealServerTests : IDisposable
{
    private readonly PlayerFolder _folder = new();

    public RealServerTests()
    {
        Project.Load();
        ServerManager.Server = new PlayerServer();
    }

    public void Dispose()
    {
        Machine.CloseGame();
        LocalServices.Adjust = null;
        _folder.Dispose();
    }

    [Fact]
    public void A_new_player_is_let_in_buys_something_opens_it_and_finds_everything_after_a_restart()
    {
        Start();
        var (id, gems) = (Player.UID, Player.Currency.Get(CurrencyKey.Gem));
        Assert.NotEqual("", id);
        Assert.Equal("$1.99", Player.Shop.GetProductCache(260001).GetLocalizedPriceString());
        Assert.All(QelShop.masterShopItemList, static item => Assert.Equal(item.AndroidProductId, item.Product?.Id));

        Assert.True(HeadlessHost.Finish(Player.Shop.GetProductCache(260001).SendRequest_TryPurchase()));
        Assert.True(HeadlessHost.Finish(Player.Mail.MailCaches.Single().SendRequest_ReceiveReward()));
        Player.Currency.TryConsume(CurrencyKey.Gem, 50);
        HeadlessHost.Finish(Player.DbContext.SaveChanges(false));
        var purse = Player.Currency.GetAllCurrency();
        Assert.Equal(gems + 300 - 50, Player.Currency.Get(CurrencyKey.Gem));

        Machine.CloseGame();
        Start();
        Assert.Equal(id, Player.UID);
        Assert.Equal(purse, Player.Currency.GetAllCurrency());
        Assert.Empty(Player.Mail.MailCaches);
        Assert.True(Player.Shop.GetProductCache(260001).WasBought());
    }

    /// <summary>Each of the two files is enough to find the account again.</summary>
    [Theory]
    [InlineData("preferences.json")]
    [InlineData("keychain.json")]
    public void Who_loses_a_file_of_the_device_keeps_the_account(string lost)
    {
        Start();
        var id = Player.UID;
        for (var i = 0; i < 2; i++)
        {
            Preferences.Flush();
            File.Delete(Storage.PathOf(lost));
            Start();
            Assert.Equal(id, Player.UID);
        }
    }

    [Fact]
    public void Whoever_still_calls_services_that_have_ended_does_not_start_them_again()
    {
        var starts = 0;
        LocalServices.Adjust = options =>
        {
            starts++;
            return options;
        };
        Machine.OpenGame();
        HeadlessHost.Finish(Api.System.CheckAsync("", ""));
        var broken = Api.System.CheckAsync("", "");
        HeadlessHost.Finish(LocalServices.StopAsync());
        _ = Api.System.CheckAsync("", "");
        HeadlessHost.Finish(Task.WhenAny(broken));
        HeadlessHost.Run(3);
        Assert.Equal(1, starts);
    }

    [Fact]
    public void Services_that_are_ended_before_they_have_begun_come_to_an_end()
    {
        Machine.OpenGame();
        HeadlessHost.Finish(LocalServices.StopAsync());
        for (var i = 0; i < 20; i++)
        {
            LocalServices.Begin();
            HeadlessHost.Finish(LocalServices.StopAsync(), atMost: 20);
        }
    }

    private static void Start()
    {
        Machine.OpenGame();
        HeadlessHost.Finish(GameManager.Instance.Initialize());
        Assert.True(GameManager.Instance.IsInitialized);
    }
}
