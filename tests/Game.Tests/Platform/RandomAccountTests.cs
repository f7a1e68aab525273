using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Random account actions, purchases, restarts and lost files, while services fail now and then.</summary>
public sealed class RandomAccountTests : OnlineGameTestBase
{
    private static readonly string[] s_accounts = ["Rowan", "Juno", "Mira"];
    private static readonly string[] s_files = ["preferences.json", "preferences.key", "keychain.json"];

    // The player that each provider account belongs to, if that is certain.
    private readonly Dictionary<string, string> _linkedPlayers = [];
    private readonly Dictionary<string, long> _gold = [];
    private readonly List<string> _log = [];
    private readonly Dictionary<string, int> _paymentCounts = [];
    private string _buyer = "";
    private bool _wasAccountPickerShown;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Random_account_actions_never_lose_a_player(int seed)
    {
        Scenes.Register(IntroSceneManager.SceneName, static () => GameManager.Instance.Initialize().Forget());
        var random = new Random(seed);
        EarnGold(random);
        for (var step = 0; step < 40; step++)
        {
            var (player, isGuest) = (Player.UID, GameManager.Instance.LoginType.Value == ELoginType.Guest);
            switch (random.Next(8))
            {
                case 0:
                    AddToLog("earns gold");
                    EarnGold(random);
                    break;
                case 1:
                    AddToLog("restarts the game");
                    RestartGame();
                    break;
                case 2:
                    var file = s_files[random.Next(s_files.Length)];
                    AddToLog("loses " + file);
                    Finish(Player.DbContext.SaveChanges(false));
                    Finish(LocalServices.StopAsync());
                    Preferences.Flush();
                    File.Delete(Storage.GetPath(file));
                    RestartGame();
                    break;
                case 3 when !isGuest:
                    AddToLog("signs out");
                    Assert.True(Finish(GameManager.Instance.LogoutInternal()));
                    RestartGame();
                    Check(!_gold.ContainsKey(Player.UID), "is not new");
                    EarnGold(random);
                    continue;
                case 4 or 5:
                    BuyProduct(random);
                    break;
                default:
                    if (isGuest)
                        player = LinkAccount(random);
                    break;
            }
            if (step % 8 == 7)
            {
                RestartGame();
                Check(Player.DbContext.Mail.Count == _paymentCounts.GetValueOrDefault(player), $"has {Player.DbContext.Mail.Count} mails for {_paymentCounts.GetValueOrDefault(player)} payments");
            }
            Check(Player.UID == player, $"is {Player.UID} instead of {player}");
            Check(Player.Currency.Get(CurrencyKey.Gold) == _gold[player], $"has {Player.Currency.Get(CurrencyKey.Gold)} gold instead of {_gold[player]}");
        }
    }

    /// <summary>Not called if Google reuses the last account.</summary>
    public override Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts)
    {
        _wasAccountPickerShown = true;
        return base.PickAccountAsync(accounts);
    }

    private string LinkAccount(Random random)
    {
        _wasAccountPickerShown = false;
        var player = Player.UID;
        ChosenAccount = s_accounts[random.Next(s_accounts.Length)];
        var failingCall = FailRandomCall(random, 30);
        var linking = GameManager.Instance.LinkFederation(ELoginType.Google);
        if (random.Next(3) == 0)
        {
            for (var frames = random.Next(40); frames > 0 && !linking.IsCompleted; frames--)
            {
                HeadlessHost.RunFrames();
                Thread.Sleep(2);
            }
            AddToLog($"returns to the title during the sign-in as {ChosenAccount}");
            _linkedPlayers.Clear(); // it is unknown how far the sign-in got
            PlatformFailure = null;
            GameManager.Instance.Restart();
            Finish(Async.Until(static () => GameManager.Instance.IsInitialized));
            return player;
        }
        Finish(linking);
        PlatformFailure = null;
        if (!_wasAccountPickerShown)
            _linkedPlayers.Clear();
        var popup = UiManager.Get<Canvas_SocialPopup>();
        if (!popup.IsActive)
        {
            AddToLog($"can't sign in as {ChosenAccount}, call {failingCall} failed");
            _linkedPlayers.Clear();
            return player;
        }
        if (popup.usm.CurrentStateName == "successLogin")
        {
            AddToLog("links " + ChosenAccount);
            Check(_linkedPlayers.GetValueOrDefault(ChosenAccount!, player) == player, $"took over the account of {_linkedPlayers.GetValueOrDefault(ChosenAccount!)}");
            foreach (var other in s_accounts.Where(account => _linkedPlayers.GetValueOrDefault(account) == player))
                _linkedPlayers.Remove(other); // a player has only one account per provider
            if (_wasAccountPickerShown)
                _linkedPlayers[ChosenAccount!] = player;
            RestartGame();
            return player;
        }
        switch (random.Next(3))
        {
            case 0:
                AddToLog($"finds another player at {ChosenAccount} and switches to him");
                popup.btn_continue.button!.Press();
                RestartGame();
                Check(_gold.ContainsKey(Player.UID), "is unknown");
                return _linkedPlayers.GetValueOrDefault(ChosenAccount!, Player.UID);
            case 1:
                AddToLog($"finds another player at {ChosenAccount} and restarts the game");
                RestartGame();
                return player;
            default:
                AddToLog($"finds another player at {ChosenAccount} and stays a guest");
                popup.btn_no.button!.Press();
                Finish(Async.Until(() => Player.UID == player));
                Finish(Player.DbContext.SaveChanges(false));
                return player;
        }
    }

    private void BuyProduct(Random random)
    {
        var product = Player.Shop.GetProductCache(random.Next(2) == 0 ? 260001 : PlayerEventGrowth.PASS_PRODUCT_KEY);
        product.ResetBoughtCount();
        _buyer = Player.UID;
        var failingCall = FailRandomCall(random, 12);
        var bought = Finish(product.SendRequest_TryPurchase());
        PlatformFailure = null;
        AddToLog($"buys {product.Key}: {bought}, call {failingCall} failed");
    }

    private void EarnGold(Random random)
    {
        Player.Currency.Add(new ItemData(CurrencyKey.Gold, random.Next(1, 999)));
        Finish(Player.DbContext.SaveChanges(false));
        _gold[Player.UID] = Player.Currency.Get(CurrencyKey.Gold);
    }

    private void AddToLog(string action) => _log.Add($"{Player.UID} ({GameManager.Instance.LoginType.Value}) {action}");

    private void Check(bool condition, string problem) => Assert.True(condition, $"The player {problem}, after:\n{string.Join('\n', _log)}");

    protected override void OnResponse(string path, string response)
    {
        if (path == "/store/buy" && response.Contains("\"000\"", StringComparison.Ordinal))
            _paymentCounts[_buyer] = _paymentCounts.GetValueOrDefault(_buyer) + 1;
    }
}
