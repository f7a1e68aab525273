using System.Diagnostics;
using System.Globalization;
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Whole;

/// <summary>
/// Monkey test of the whole game with its real services: taps random buttons, ends battles, restarts the game and moves the clock
/// to another day. EMBERWATCH_LIFE=30x200x5 plays 30 days of 200 taps each, with seeds 6 and 7.
/// </summary>
public sealed class LifeTests : IDisposable
{
    private const float Patience = 12; // seconds without a button to tap until the test fails

    /// <summary>Excluded buttons, which switch, link or delete the account.</summary>
    private static readonly string[] s_doors =
        ["btn_logout", "btn_delete", "btn_google", "btn_apple", "btn_link", "btn_login"];

    private readonly PlayerFolder _folder = new();
    private readonly LogCatcher _log = new();
    private readonly TurnedClock _clock = new();
    private readonly List<string> _steps = [];
    private Random _dice = new(1);

    public LifeTests()
    {
        Project.Load();
        ServerTime.Clock = _clock;
        ServerManager.Server = new PlayerServer();
        LocalizationManager.SetLanguage("en");
        WholeGame.Assemble();
    }

    public void Dispose()
    {
        UiManager.Clear();
        Machine.CloseGame();
        WholeGame.TakeApart();
        ServerTime.Clock = TimeProvider.System;
        _log.Dispose();
        _folder.Dispose();
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Whatever_the_player_does_the_game_goes_on(int seed)
    {
        // Not in the constructor, or the test runner would wait for work that is posted after the last frame.
        Machine.OpenGame();
        int[] chosen = [.. (Environment.GetEnvironmentVariable("EMBERWATCH_LIFE") ?? "3x40").Split('x').Select(int.Parse)];
        var (days, taps) = (chosen[0], chosen[1]);
        seed += chosen.ElementAtOrDefault(2);
        _dice = new Random(seed);
        GlobalRandom.Seed(seed);
        ComeIn();
        for (var day = 1; day <= days; day++)
        {
            _steps.Add($"day {day}, level {Player.OutgamePlayer.Level}");
            for (var tap = 0; tap < taps; tap++)
                DoSomething();
            GoHome();
            _clock.Ahead += TimeSpan.FromHours(_dice.Next(8, 40));
            ComeBack();
        }
    }

    private void DoSomething()
    {
        if (Scenes.Current == IngameScene.Name)
            Fight();
        else if (_dice.Next(60) == 0)
            ComeBack();
        else if (_dice.Next(8) == 0)
            Do("Escape", () => Finger.Press(Key.Escape, 0.4f));
        else
        {
            var choice = WayOn();
            // One tap in five is followed by the next one immediately, before the game could react.
            Do(NameOf(choice), () => Finger.Tap(choice, _dice.Next(5) == 0 ? 0 : 0.1f + _dice.NextSingle()));
        }
    }

    /// <summary>
    /// The back key must lead to the world map from every screen, and the top bar there must show the player's real balances.
    /// </summary>
    private void GoHome()
    {
        for (var presses = 0; ; presses++)
        {
            HeadlessHost.Run(1.5f);
            Until(static () => UiManager.TopView is not Canvas_Loading, Patience); // a request to the services is running
            if (Scenes.Current == IngameScene.Name)
                Fight();
            else if (UiManager.TopView is null && UiManager.Get<Canvas_Bottom>().CurSlot?.TabType == Canvas_Bottom.EBottomTab.World)
            {
                // The last request may still open a window with rewards. The top bar is correct only after it is closed.
                Assert.True(Until(static () => UiManager.TopView is not null || Told() == Held(), Patience), $"The upper edge tells {Told()}, the player has {Held()}.\n{Story()}");
                if (UiManager.TopView is null)
                    return;
            }
            Assert.True(presses < 12, $"The back key does not lead home.\n{Story()}");
            Do("Escape", static () => Finger.Press(Key.Escape, 0.4f));
        }

        static string Held() => $"level {Player.OutgamePlayer.Level}, {CurrencyConverter.ToString(Player.Currency.Get(CurrencyKey.Gem))} gems, {CurrencyConverter.ToString(Player.Currency.Get(CurrencyKey.Gold))} gold";

        static string Told()
        {
            var top = UiManager.Get<Canvas_Top>();
            return $"level {top.profile.textLevel.Value}, {top.currency2.currency.text.Value} gems, {top.currency3.currency.text.Value} gold";
        }
    }

    /// <summary>Waits until there are buttons to tap, and picks one at random.</summary>
    private Button WayOn()
    {
        List<Button> choices = [];
        var found = Until(() => (choices = Finger.Reachable().FindAll(static it => !Array.Exists(s_doors, it.Object.Name.Contains))).Count > 0, Patience);
        Assert.True(found, $"There is no way out of {UiManager.LastView?.GetType().Name}.\n{Story()}");
        return choices[_dice.Next(choices.Count)];
    }

    /// <summary>Ends the battle after a few seconds, won or lost at random.</summary>
    private void Fight()
    {
        Do("fight", () =>
        {
            Assert.True(Until(static () => IngameManager.GetInstanceOrNull() is { Initialized: true }, 20), Story());
            HeadlessHost.Run(1 + _dice.Next(3));
            if (!HVT.Game.Current.IsGameEnd)
                HVT.Game.Current.EndGame(win: _dice.Next(4) > 0, endByUser: false);
        });
        for (var taps = 0; Scenes.Current == IngameScene.Name; taps++)
        {
            Assert.True(taps < 80, $"The battle does not end.\n{Story()}");
            var choice = WayOn();
            Do(NameOf(choice), () => Finger.Tap(choice, 0.5f));
        }
        HeadlessHost.Run(1);
    }

    /// <summary>Restarts the game, whatever it is doing.</summary>
    private void ComeBack() => Do("away and back", () =>
    {
        // A restart may lose progress that isn't saved yet, but nothing that is saved.
        var settled = _dice.Next(3) > 0;
        if (settled)
            HeadlessHost.Finish(Player.DbContext.SaveChanges(false));
        var before = Belongings();
        GameManager.Instance.Restart();
        HeadlessHost.Run(0.5f);
        Assert.True(Until(static () => GameManager.Instance.IsInitialized, 60), Story());
        if (settled)
            Assert.True(before == Belongings(), $"{before}\n{Belongings()}\n{Story()}");
        ComeIn();
    });

    private void ComeIn()
    {
        if (Scenes.Current != IntroSceneManager.SceneName)
            Scenes.Load(IntroSceneManager.SceneName);
        Assert.True(Until(static () => GameManager.Instance.IsInitialized, 60), Story());
        for (var taps = 0; Scenes.Current == IntroSceneManager.SceneName; taps++)
        {
            // Random taps replay the intro or open the terms again and again.
            Assert.True(taps < 200, $"The title does not let anybody in.\n{Story()}");
            var choice = WayOn();
            if (UiManager.TopView is Canvas_PageView) // the terms, whose links lead to more and more pages
                Do("Escape", static () => Finger.Press(Key.Escape, 1));
            else
                Do(NameOf(choice), () => Finger.Tap(choice, 1));
        }
        HeadlessHost.Run(1.5f);
    }

    private void Do(string what, Action action)
    {
        _steps.Add(what);
        action();
        // Allowed messages: an animation that starts after its screen was closed, and a purchase that was canceled.
        _log.Lines.RemoveAll(static line => line.EndsWith("its routine does not start.", StringComparison.Ordinal) || line.EndsWith(", message: UserCancelled", StringComparison.Ordinal));
        Assert.True(_log.Lines.Count == 0, $"{string.Join('\n', _log.Lines)}\n{Story()}");
        foreach (var held in Player.Currency.GetAllCurrency())
            Assert.True(held.amount >= 0, $"The purse holds {held.amount} of {held.key}.\n{Story()}");
    }

    /// <summary>Progress that a restart must neither lose nor duplicate.</summary>
    private static string Belongings() => string.Create(CultureInfo.InvariantCulture,
        $"gold {Player.Currency.Get(CurrencyKey.Gold)}, gems {Player.Currency.Get(CurrencyKey.Gem)}, level {Player.OutgamePlayer.Level}, pieces {Player.Equipment.Inventory.Count}, stage {Player.Stage.GetHighestClearedStageKey()}");

    private static string NameOf(Button button) => button.Object.GetFullPath();

    /// <summary>Waits in real time, which is what the services need to respond.</summary>
    private static bool Until(Func<bool> condition, float atMost)
    {
        if (HeadlessHost.RunUntil(condition, 1))
            return true;
        for (var patience = Stopwatch.StartNew(); patience.Elapsed.TotalSeconds < atMost;)
        {
            Thread.Sleep(2);
            HeadlessHost.Frames(1);
            if (condition())
                return true;
        }
        return false;
    }

    private string Story() =>
        $"In {Scenes.Current}, start-up at {GameManager.Instance.InitializeStep}, under {UiManager.TopView?.GetType().Name ?? "nothing"}, after:\n  {string.Join("\n  ", _steps.TakeLast(25))}";

    /// <summary>The system clock plus an offset.</summary>
    private sealed class TurnedClock : TimeProvider
    {
        public TimeSpan Ahead { get; set; }

        public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Ahead;
    }
}
