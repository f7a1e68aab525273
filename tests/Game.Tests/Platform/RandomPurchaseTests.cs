using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Random purchases, while services fail and the game returns to the title.</summary>
public sealed class RandomPurchaseTests : OnlineGameTestBase
{
    private readonly List<string> _log = [];
    private int _paymentCount;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Every_payment_is_delivered_once(int seed)
    {
        Scenes.Register(IntroSceneManager.SceneName, static () => GameManager.Instance.Initialize().Forget());
        var random = new Random(seed);
        var products = Table.Product.Values.Where(static row => row.pay_type == EPayType.IAP).Select(static row => row.key_number).ToArray();
        for (var step = 0; step < 25; step++)
        {
            var product = Player.Shop.GetProductCache(products[random.Next(products.Length)]);
            product.ResetBoughtCount();
            var failingCall = FailRandomCall(random, 12);
            ConfirmsPurchases = random.Next(6) > 0;
            var buying = product.SendRequest_TryPurchase();
            switch (random.Next(4))
            {
                case 0:
                    for (var frames = random.Next(60); frames > 0 && !buying.IsCompleted; frames--)
                    {
                        HeadlessHost.RunFrames();
                        Thread.Sleep(2);
                    }
                    _log.Add($"{product.Key} {ConfirmsPurchases} and title, {failingCall}");
                    PlatformFailure = null;
                    GameManager.Instance.Restart();
                    Finish(Async.Until(static () => GameManager.Instance.IsInitialized));
                    break;
                case 1:
                    _log.Add($"{product.Key} {ConfirmsPurchases} {Finish(buying)} and restart, {failingCall}");
                    PlatformFailure = null;
                    RestartGame();
                    break;
                default:
                    _log.Add($"{product.Key} {ConfirmsPurchases} {Finish(buying)}, {failingCall}");
                    PlatformFailure = null;
                    break;
            }
        }
        RestartGame();
        RestartGame();
        Assert.True(_paymentCount == Player.DbContext.Mail.Count, $"{_paymentCount} paid, {Player.DbContext.Mail.Count} gifts:\n{string.Join('\n', _log)}");
    }

    protected override void OnResponse(string path, string response)
    {
        if (path == "/store/buy" && response.Contains("\"000\"", StringComparison.Ordinal))
            _paymentCount++;
    }
}
