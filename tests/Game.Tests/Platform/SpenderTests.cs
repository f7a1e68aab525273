using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Random purchases, while services fail and the game returns to the title.</summary>
public sealed class SpenderTests : PlayedPhone
{
    private readonly List<string> _story = [];
    private int _paid;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Every_payment_brings_one_gift(int seed)
    {
        Scenes.Register(IntroSceneManager.SceneName, static () => GameManager.Instance.Initialize().Forget());
        var random = new Random(seed);
        var products = Table.Product.Values.Where(static row => row.pay_type == EPayType.IAP).Select(static row => row.key_number).ToArray();
        for (var step = 0; step < 25; step++)
        {
            var product = Player.Shop.GetProductCache(products[random.Next(products.Length)]);
            product.ResetBoughtCount();
            var fails = FailOnce(random, 12);
            Buys = random.Next(6) > 0;
            var buying = product.SendRequest_TryPurchase();
            switch (random.Next(4))
            {
                case 0:
                    for (var frames = random.Next(60); frames > 0 && !buying.IsCompleted; frames--)
                    {
                        HeadlessHost.Frames();
                        Thread.Sleep(2);
                    }
                    _story.Add($"{product.Key} {Buys} and title, {fails}");
                    Trouble = null;
                    GameManager.Instance.Restart();
                    Finish(Async.Until(static () => GameManager.Instance.IsInitialized));
                    break;
                case 1:
                    _story.Add($"{product.Key} {Buys} {Finish(buying)} and restart, {fails}");
                    Trouble = null;
                    Play();
                    break;
                default:
                    _story.Add($"{product.Key} {Buys} {Finish(buying)}, {fails}");
                    Trouble = null;
                    break;
            }
        }
        Play();
        Play();
        Assert.True(_paid == Player.DbContext.Mail.Count, $"{_paid} paid, {Player.DbContext.Mail.Count} gifts:\n{string.Join('\n', _story)}");
    }

    protected override void Answered(string path, string answer)
    {
        if (path == "/store/buy" && answer.Contains("\"000\"", StringComparison.Ordinal))
            _paid++;
    }
}
