using System.Diagnostics;
using System.Globalization;
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Whole;

/// <summary>
/// Monkey test of the whole game with its real services: taps random buttons, ends battles, restarts the game and moves the clock
/// to another day. EMBERWATCH_LIFE=30x200x5 plays 30 days of 200 taps each, with seeds 6 and 7.
/// </summary>
public sealed class RandomPlayTests : IDisposable
{
    private const float Timeout = 12; // seconds without a button to tap until the test fails

    /// <summary>Buttons that are never tapped, because they switch, link or delete the account.</summary>
    private static readonly string[] s_excludedButtons =
        ["btn_logout", "btn_delete", "btn_google", "btn_apple", "btn_link", "btn_login"];

    private readonly TemporaryPlayerFolder _folder = new();
    private readonly LogRecorder _log = new();
    private readonly ShiftedClock _clock = new();
    private readonly List<string> _steps = [];
    private Random _random = new(1);

    public RandomPlayTests()
    {
        GameContent.Load();
        ServerTime.Clock = _clock;
        ServerManager.Server = new PlayerServer();
        LocalizationManager.SetLanguage("en");
        CompositionRoot.Install();
    }

    public void Dispose()
    {
        UiManager.Clear();
        GameProcess.Stop();
        CompositionRoot.Reset();
        _log.Dispose();
        _folder.Dispose();
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Random_input_never_blocks_the_game_or_loses_progress(int seed)
    {
        // Not in the constructor, or the test runner would wait for work that is posted after the last frame.
        GameProcess.Start();
        int[] settings = [.. (Environment.GetEnvironmentVariable("EMBERWATCH_LIFE") ?? "3x40").Split('x').Select(int.Parse)];
        var (days, taps) = (settings[0], settings[1]);
        seed += settings.ElementAtOrDefault(2);
        _random = new Random(seed);
        GlobalRandom.Seed(seed);
        EnterLobby();
        for (var day = 1; day <= days; day++)
        {
            _steps.Add($"day {day}, level {Player.OutgamePlayer.Level}");
            for (var tap = 0; tap < taps; tap++)
                DoRandomStep();
            ReturnToWorldMap();
            _clock.Offset += TimeSpan.FromHours(_random.Next(8, 40));
            RestartGame();
        }
    }

    private void DoRandomStep()
    {
        if (Scenes.Current == IngameScene.Name)
            FinishBattle();
        else if (_random.Next(60) == 0)
            RestartGame();
        else if (_random.Next(8) == 0)
            DoStep("Escape", () => TestInput.PressKey(Key.Escape, 0.4f));
        else
        {
            var choice = PickButton();
            // One tap in five is immediately followed by the next tap, before the game can react.
            DoStep(GetPath(choice), () => TestInput.Tap(choice, _random.Next(5) == 0 ? 0 : 0.1f + _random.NextSingle()));
        }
    }

    /// <summary>
    /// The back key must lead to the world map from every screen, and the top bar there must show the player's real balances.
    /// </summary>
    private void ReturnToWorldMap()
    {
        for (var presses = 0; ; presses++)
        {
            HeadlessHost.RunFor(1.5f);
            WaitUntil(static () => UiManager.TopView is not Canvas_Loading, Timeout); // a request to the services is running
            if (Scenes.Current == IngameScene.Name)
                FinishBattle();
            else if (UiManager.TopView is null && UiManager.Get<Canvas_Bottom>().CurSlot?.TabType == Canvas_Bottom.EBottomTab.World)
            {
                // The last request may still open a window with rewards. The top bar is only correct after that window has closed.
                Assert.True(WaitUntil(static () => UiManager.TopView is not null || GetDisplayedBalances() == GetBalances(), Timeout), $"The top bar shows {GetDisplayedBalances()}, but the player has {GetBalances()}.\n{DescribeHistory()}");
                if (UiManager.TopView is null)
                    return;
            }
            Assert.True(presses < 12, $"The back key does not lead to the world map.\n{DescribeHistory()}");
            DoStep("Escape", static () => TestInput.PressKey(Key.Escape, 0.4f));
        }

        static string GetBalances() => $"level {Player.OutgamePlayer.Level}, {CurrencyConverter.ToString(Player.Currency.Get(CurrencyKey.Gem))} gems, {CurrencyConverter.ToString(Player.Currency.Get(CurrencyKey.Gold))} gold";

        static string GetDisplayedBalances()
        {
            var top = UiManager.Get<Canvas_Top>();
            return $"level {top.profile.textLevel.Value}, {top.currency2.currency.text.Value} gems, {top.currency3.currency.text.Value} gold";
        }
    }

    /// <summary>Waits until there are buttons to tap, and picks one at random.</summary>
    private Button PickButton()
    {
        List<Button> choices = [];
        var found = WaitUntil(() => (choices = TestInput.FindTappableButtons().FindAll(static it => !Array.Exists(s_excludedButtons, it.Object.Name.Contains))).Count > 0, Timeout);
        Assert.True(found, $"{UiManager.LastView?.GetType().Name} has no button that closes it.\n{DescribeHistory()}");
        return choices[_random.Next(choices.Count)];
    }

    /// <summary>Ends the battle after a few seconds, won or lost at random.</summary>
    private void FinishBattle()
    {
        DoStep("end the battle", () =>
        {
            Assert.True(WaitUntil(static () => IngameManager.GetInstanceOrNull() is { Initialized: true }, 20), DescribeHistory());
            HeadlessHost.RunFor(1 + _random.Next(3));
            if (!HVT.Game.Current.IsGameEnd)
                HVT.Game.Current.EndGame(win: _random.Next(4) > 0, endByUser: false);
        });
        for (var taps = 0; Scenes.Current == IngameScene.Name; taps++)
        {
            Assert.True(taps < 80, $"The battle does not end.\n{DescribeHistory()}");
            var choice = PickButton();
            DoStep(GetPath(choice), () => TestInput.Tap(choice, 0.5f));
        }
        HeadlessHost.RunFor(1);
    }

    /// <summary>Restarts the game, whatever it is doing.</summary>
    private void RestartGame() => DoStep("restart", () =>
    {
        // A restart may lose progress that isn't saved yet, but nothing that is saved.
        var isSaved = _random.Next(3) > 0;
        if (isSaved)
            HeadlessHost.RunUntilCompleted(Player.DbContext.SaveChanges(false));
        var before = DescribeProgress();
        GameManager.Instance.Restart();
        HeadlessHost.RunFor(0.5f);
        Assert.True(WaitUntil(static () => GameManager.Instance.IsInitialized, 60), DescribeHistory());
        if (isSaved)
            Assert.True(before == DescribeProgress(), $"{before}\n{DescribeProgress()}\n{DescribeHistory()}");
        EnterLobby();
    });

    private void EnterLobby()
    {
        if (Scenes.Current != IntroSceneManager.SceneName)
            Scenes.Load(IntroSceneManager.SceneName);
        Assert.True(WaitUntil(static () => GameManager.Instance.IsInitialized, 60), DescribeHistory());
        for (var taps = 0; Scenes.Current == IntroSceneManager.SceneName; taps++)
        {
            // The limit is high because random taps often replay the intro or open the terms.
            Assert.True(taps < 200, $"The lobby can't be reached from the title.\n{DescribeHistory()}");
            var choice = PickButton();
            if (UiManager.TopView is Canvas_PageView) // the terms, whose links lead to more and more pages
                DoStep("Escape", static () => TestInput.PressKey(Key.Escape, 1));
            else
                DoStep(GetPath(choice), () => TestInput.Tap(choice, 1));
        }
        HeadlessHost.RunFor(1.5f);
    }

    private void DoStep(string description, Action action)
    {
        _steps.Add(description);
        action();
        // Allowed messages: an animation that starts after its screen was closed, and a purchase that was canceled.
        _log.Lines.RemoveAll(static line => line.EndsWith("its coroutine does not start.", StringComparison.Ordinal) || line.EndsWith(", message: UserCancelled", StringComparison.Ordinal));
        Assert.True(_log.Lines.Count == 0, $"{string.Join('\n', _log.Lines)}\n{DescribeHistory()}");
        foreach (var balance in Player.Currency.GetAllCurrency())
            Assert.True(balance.amount >= 0, $"Negative balance: {balance.amount} of {balance.key}.\n{DescribeHistory()}");
    }

    /// <summary>Progress that a restart must neither lose nor duplicate.</summary>
    private static string DescribeProgress() => string.Create(CultureInfo.InvariantCulture,
        $"gold {Player.Currency.Get(CurrencyKey.Gold)}, gems {Player.Currency.Get(CurrencyKey.Gem)}, level {Player.OutgamePlayer.Level}, items {Player.Equipment.Inventory.Count}, stage {Player.Stage.GetHighestClearedStageKey()}");

    private static string GetPath(Button button) => button.Object.GetFullPath();

    /// <summary>Waits in real time, which is what the services need to respond.</summary>
    private static bool WaitUntil(Func<bool> condition, float timeout)
    {
        if (HeadlessHost.RunUntil(condition, 1))
            return true;
        for (var stopwatch = Stopwatch.StartNew(); stopwatch.Elapsed.TotalSeconds < timeout;)
        {
            Thread.Sleep(2);
            HeadlessHost.RunFrames(1);
            if (condition())
                return true;
        }
        return false;
    }

    private string DescribeHistory() =>
        $"Scene {Scenes.Current}, startup step {GameManager.Instance.InitializeStep}, top view {UiManager.TopView?.GetType().Name ?? "none"}. Last steps:\n  {string.Join("\n  ", _steps.TakeLast(25))}";

    /// <summary>The system clock plus an offset.</summary>
    private sealed class ShiftedClock : TimeProvider
    {
        public TimeSpan Offset { get; set; }

        public override DateTimeOffset GetUtcNow() => base.GetUtcNow() + Offset;
    }
}
