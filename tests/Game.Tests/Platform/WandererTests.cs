/*
 * Plays 40 random steps on one phone and compares the game with the test's own books. Link, Spend
 * and Earn carry out the larger actions, while _owners, _gold and _paid hold what must be true
 * afterwards. Whatever becomes uncertain, such as the owner of an account after an interrupted
 * sign-in, is struck from _owners and not guessed. Tell collects the story that Check prints when
 * an expectation fails, and the seed makes the choices repeatable.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Random account actions, purchases, restarts and lost files, while services fail now and then.</summary>
public sealed class WandererTests : PlayedPhone
{
    private static readonly string[] s_accounts = ["Rowan", "Juno", "Mira"];
    private static readonly string[] s_files = ["preferences.json", "preferences.key", "keychain.json"];

    // The player that each provider account belongs to, if that is certain.
    private readonly Dictionary<string, string> _owners = [];
    /// <summary>
    /// The gold of each player after his last Earn. Its keys also serve as the list of known
    /// players.
    /// </summary>
    private readonly Dictionary<string, long> _gold = [];
    private readonly List<string> _story = [];
    /// <summary>
    /// Accepted purchases per player, counted in Answered.
    /// </summary>
    private readonly Dictionary<string, int> _paid = [];
    /// <summary>
    /// Set before a purchase is sent, because Answered learns only the path and the answer.
    /// </summary>
    private string _buyer = "";
    /// <summary>
    /// Tells whether the account picker ran during the current Link. If it didn't, Chosen says
    /// nothing about the account that was used.
    /// </summary>
    private bool _wasAsked;

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void Whatever_he_does_every_camp_is_still_there(int seed)
    {
        Scenes.Register(IntroSceneManager.SceneName, static () => GameManager.Instance.Initialize().Forget());
        var random = new Random(seed);
        // Gives the first player an entry in _gold, without which the check at the end of a step
        // would throw.
        Earn(random);
        for (var step = 0; step < 40; step++)
        {
            // Taken before the action, since that may change the player. Link returns the one to
            // expect afterwards.
            var (player, isGuest) = (Player.UID, GameManager.Instance.LoginType.Value == ELoginType.Guest);
            switch (random.Next(8))
            {
                case 0:
                    Tell("earns");
                    Earn(random);
                    break;
                case 1:
                    Tell("closes and opens");
                    Play();
                    break;
                case 2:
                    var file = s_files[random.Next(s_files.Length)];
                    Tell("loses " + file);
                    // Saving, stopping the services and flushing come first, so that the step
                    // costs the player this file and no unsaved progress.
                    Finish(Player.DbContext.SaveChanges(false));
                    Finish(LocalServices.StopAsync());
                    Preferences.Flush();
                    File.Delete(Storage.PathOf(file));
                    Play();
                    break;
                // For a guest the condition fails and the step goes to default. A guest therefore
                // links on 3, 6 and 7, while a player who is signed in does nothing on 6 and 7.
                case 3 when !isGuest:
                    Tell("signs out");
                    Assert.True(Finish(GameManager.Instance.LogoutInternal()));
                    Play();
                    Check(!_gold.ContainsKey(Player.UID), "is somebody whom we know");
                    Earn(random);
                    // Skips the checks below, as they would compare the new guest with the player
                    // who has just signed out.
                    continue;
                case 4 or 5:
                    Spend(random);
                    break;
                default:
                    if (isGuest)
                        player = Link(random);
                    break;
            }
            // Applies to steps 7, 15, 23, 31 and 39, unless that step signed out. The gifts are
            // compared after a restart, and as _paid only grows, they have to stay in the mail.
            if (step % 8 == 7)
            {
                Play();
                Check(Player.DbContext.Mail.Count == _paid.GetValueOrDefault(player), $"has {Player.DbContext.Mail.Count} gifts for {_paid.GetValueOrDefault(player)} payments");
            }
            Check(Player.UID == player, $"is {Player.UID} and not {player}");
            Check(Player.Currency.Get(CurrencyKey.Gold) == _gold[player], $"has {Player.Currency.Get(CurrencyKey.Gold)} gold and not {_gold[player]}");
        }
    }

    /// <summary>Not called if Google reuses the last account.</summary>
    public override Task<ProviderAccount?> PickAccountAsync(IReadOnlyList<ProviderAccount> accounts)
    {
        _wasAsked = true;
        return base.PickAccountAsync(accounts);
    }

    /// <summary>
    /// Returns the player who must be there afterwards: the same one, unless he moves to the camp
    /// of the chosen account.
    /// </summary>
    private string Link(Random random)
    {
        _wasAsked = false;
        var player = Player.UID;
        Chosen = s_accounts[random.Next(s_accounts.Length)];
        var fails = FailOnce(random, 30);
        var linking = GameManager.Instance.LinkFederation(ELoginType.Google);
        // In one of three cases the sign-in is left unfinished, after at most 39 frames, and the
        // game restarts under it. The old player has to remain.
        if (random.Next(3) == 0)
        {
            for (var frames = random.Next(40); frames > 0 && !linking.IsCompleted; frames--)
            {
                HeadlessHost.Frames();
                Thread.Sleep(2);
            }
            Tell($"is led to the title while he signs in as {Chosen}");
            _owners.Clear(); // it is unknown how far the sign-in got
            Trouble = null;
            GameManager.Instance.Restart();
            Finish(Async.Until(static () => GameManager.Instance.IsInitialized));
            return player;
        }
        Finish(linking);
        // Ends the disturbance, so that the restarts and saves that follow can't fail because of
        // it.
        Trouble = null;
        // Without the picker the account is unknown, so no entry about owners can be relied on.
        if (!_wasAsked)
            _owners.Clear();
        var popup = UiManager.Get<Canvas_SocialPopup>();
        if (!popup.IsActive)
        {
            Tell($"can't sign in as {Chosen}, call {fails} failed");
            _owners.Clear();
            return player;
        }
        if (popup.usm.CurrentStateName == "successLogin")
        {
            Tell("ties his camp to " + Chosen);
            // An account without a known owner passes, because the default is the current player.
            // The check fails if the books name somebody else.
            Check(_owners.GetValueOrDefault(Chosen!, player) == player, $"took the account of {_owners.GetValueOrDefault(Chosen!)}");
            // Runs over the fixed array, so entries can be removed on the way. If the player had
            // Rowan and now ties Juno, the entry for Rowan goes.
            foreach (var other in s_accounts.Where(account => _owners.GetValueOrDefault(account) == player))
                _owners.Remove(other); // a player has only one account per provider
            if (_wasAsked)
                _owners[Chosen!] = player;
            Play();
            return player;
        }
        // The account already has a camp, and the player moves there, closes the game at the
        // question or stays.
        switch (random.Next(3))
        {
            case 0:
                Tell($"finds a camp at {Chosen} and moves");
                popup.btn_continue.button!.Press();
                Play();
                Check(_gold.ContainsKey(Player.UID), "is nobody whom we know");
                // If the owner isn't known, whoever is there now is accepted, provided that _gold
                // knows him.
                return _owners.GetValueOrDefault(Chosen!, Player.UID);
            case 1:
                Tell($"finds a camp at {Chosen} and closes the game");
                Play();
                return player;
            default:
                Tell($"finds a camp at {Chosen} and stays");
                popup.btn_no.button!.Press();
                // Declining takes effect over some frames, so the old player is awaited before
                // anything is saved.
                Finish(Async.Until(() => Player.UID == player));
                Finish(Player.DbContext.SaveChanges(false));
                return player;
        }
    }

    private void Spend(Random random)
    {
        var product = Player.Shop.GetProductCache(random.Next(2) == 0 ? 260001 : PlayerEventGrowth.PASS_PRODUCT_KEY);
        // Lets the same product be bought again in a later step.
        product.ResetBoughtCount();
        _buyer = Player.UID;
        var fails = FailOnce(random, 12);
        var bought = Finish(product.SendRequest_TryPurchase());
        Trouble = null;
        // The result is told but not asserted, because a failed call may spoil it. What counts is
        // the store's answer.
        Tell($"buys {product.Key}: {bought}, call {fails} failed");
    }

    private void Earn(Random random)
    {
        Player.Currency.Add(new ItemData(CurrencyKey.Gold, random.Next(1, 999)));
        Finish(Player.DbContext.SaveChanges(false));
        // Read back from the game and not added up here, so the books hold what the player really
        // has.
        _gold[Player.UID] = Player.Currency.Get(CurrencyKey.Gold);
    }

    /// <summary>
    /// Notes the player and login type at the moment of the call, which is why the main loop tells
    /// a deed before doing it.
    /// </summary>
    private void Tell(string deed) => _story.Add($"{Player.UID} ({GameManager.Instance.LoginType.Value}) {deed}");

    private void Check(bool isSo, string otherwise) => Assert.True(isSo, $"He {otherwise}, after:\n{string.Join('\n', _story)}");

    protected override void Answered(string path, string answer)
    {
        // Counts by the answer itself, so a payment is in the books even if the purchase is then
        // reported as failed.
        if (path == "/store/buy" && answer.Contains("\"000\"", StringComparison.Ordinal))
            _paid[_buyer] = _paid.GetValueOrDefault(_buyer) + 1;
    }
}
