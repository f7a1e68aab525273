using System.Diagnostics;
using System.Globalization;
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Whole;

/// <summary>
/// Somebody lives with the game: taps whatever can be tapped, fights, leaves in the middle and comes back on other days.
/// All services are the real ones. EMBERWATCH_LIFE=30x200x5 plays thirty days of 200 taps for seeds 6 and 7.
/// </summary>
public sealed class LifeTests : IDisposable
{
    private const float Patience = 12; // seconds after which a screen without a way out is one

    /// <summary>Leave for good, or for a place outside the game.</summary>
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
        Machine.OpenGame(); // here, or the test would wait at its end for all that the game still has in mind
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
            // An impatient finger taps again before anything has answered.
            Do(NameOf(choice), () => Finger.Tap(choice, _dice.Next(5) == 0 ? 0 : 0.1f + _dice.NextSingle()));
        }
    }

    /// <summary>The back key leads to the road from everywhere, and there the upper edge tells what the player has.</summary>
    private void GoHome()
    {
        for (var presses = 0; ; presses++)
        {
            HeadlessHost.Run(1.5f);
            Until(static () => UiManager.TopView is not Canvas_Loading, Patience); // the services are asked something
            if (Scenes.Current == IngameScene.Name)
                Fight();
            else if (UiManager.TopView is null && UiManager.Get<Canvas_Bottom>().CurSlot?.TabType == Canvas_Bottom.EBottomTab.World)
            {
                // What was asked for last may still come, and open a window of its own; it counts when that has closed.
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

    /// <summary>Something that can be tapped, sooner or later.</summary>
    private Button WayOn()
    {
        List<Button> choices = [];
        var found = Until(() => (choices = Finger.Reachable().FindAll(static it => !Array.Exists(s_doors, it.Object.Name.Contains))).Count > 0, Patience);
        Assert.True(found, $"There is no way out of {UiManager.LastView?.GetType().Name}.\n{Story()}");
        return choices[_dice.Next(choices.Count)];
    }

    /// <summary>Decides it quickly, one way or the other.</summary>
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

    /// <summary>Closes the game wherever it is, and opens it again.</summary>
    private void ComeBack() => Do("away and back", () =>
    {
        // What still is on its way may arrive or not; what has arrived stays.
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
            Assert.True(taps < 200, $"The title does not let anybody in.\n{Story()}"); // the film and the terms lead astray, again and again
            var choice = WayOn();
            if (UiManager.TopView is Canvas_PageView) // the terms, whose links lead on and on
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
        // A reveal that comes after its screen has closed is let go, and a purchase may be thought over: the log may say so.
        _log.Lines.RemoveAll(static line => line.EndsWith("its routine does not start.", StringComparison.Ordinal) || line.EndsWith(", message: UserCancelled", StringComparison.Ordinal));
        Assert.True(_log.Lines.Count == 0, $"{string.Join('\n', _log.Lines)}\n{Story()}");
        foreach (var held in Player.Currency.GetAllCurrency())
            Assert.True(held.amount >= 0, $"The purse holds {held.amount} of {held.key}.\n{Story()}");
    }

    /// <summary>What must neither be lost nor doubled by leaving.</summary>
    private static string Belongings() => string.Create(CultureInfo.InvariantCulture,
        $"gold {Player.Currency.Get(CurrencyKey.Gold)}, gems {Player.Currency.Get(CurrencyKey.Gem)}, level {Player.OutgamePlayer.Level}, pieces {Player.Equipment.Inventory.Count}, stage {Player.Stage.GetHighestClearedStageKey()}");

    private static string NameOf(Button button) => button.Object.GetFullPath();

    /// <summary>The services answer in their own time, so frames that wait for them are not rushed.</summary>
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

    /// <summary>The device's clock, set ahead.</summary>
    private sealed class TurnedClock : TimeProvider
    {
        public TimeSpan Ahead { get; set; }

        public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Ahead;
    }
}
