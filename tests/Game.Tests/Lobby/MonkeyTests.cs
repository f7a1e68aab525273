/*
 * Plays the lobby at random and checks after each round that no currency is negative and nothing
 * was logged. The player first gets gear and plenty of currency, so that many buttons have
 * something to do. Each round returns to the lobby if a tap left it, sometimes presses back, then
 * taps one button that can be reached at that moment.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Monkey test: taps random buttons, faster than the server responds.</summary>
public sealed class MonkeyTests : LobbyTestBase
{
    /// <summary>Excluded buttons: they lead to the store, change the language or account, or quit the game.</summary>
    private static readonly string[] s_excludedButtons = ["btn_Buy", "btn_OK", "buttonOk", "Canvas_Setting", "Canvas_Language"];

    /// <summary>
    /// The seed fixes the sequence of random numbers, so a failure can be repeated. The second case
    /// delays server responses by 8 frames, which lets taps overtake them.
    /// </summary>
    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 8)]
    public void Random_taps_cause_no_errors_and_no_negative_balances(int seed, int latencyFrames)
    {
        foreach (var row in Table.Equip.Values.Take(40))
            for (var i = 0; i < 3; i++)
                AddGear(row.key_number, level: 1 + i);
        foreach (var row in Table.Currency.Values)
            if (row.sub_type is not (ECurrencySubType.xp or ECurrencySubType.relic))
                Player.Currency.Set(row.key_number, 20_000);
        Server.LatencyFrames = latencyFrames;
        var random = new Random(seed);
        var tappedButtons = new List<string>();
        // Stops at the first logged line, so the end of `tappedButtons` holds the taps that led to
        // it.
        for (var tapsLeft = 1000; tapsLeft > 0 && LogLines.Count == 0; tapsLeft--)
        {
            if (Scenes.Current != nameof(ESceneName.Outgame))
                EnterLobby(); // leaves a battle
            if (random.Next(12) == 0)
                PressBack();
            // The list is rebuilt each round because a tap can open or close windows. Exclusions
            // match any part of the path, so "Canvas_Setting" rules out the buttons inside that
            // window too.
            var buttons = UiManager.SceneRoot.Object.GetAllInChildren<Button>().Concat(UiManager.StaticRoot.Object.GetAllInChildren<Button>())
                .Where(static button => button.IsClickable && !Array.Exists(s_excludedButtons, button.Object.GetFullPath().Contains) && TestInput.CanTap(button)).ToList();
            if (buttons.Count > 0)
            {
                var button = buttons[random.Next(buttons.Count)];
                tappedButtons.Add(button.Object.GetFullPath());
                // Waits 0, 0.3 or 0.6 s; with 0 the next tap can come before the response.
                Tap(button, random.Next(3) * 0.3f);
            }
            Assert.All(Table.Currency.Keys, static key => Assert.True(GetBalance(key) >= 0, $"{key}: {GetBalance(key)}"));
        }
        // Gives late responses time to arrive and log their errors.
        HeadlessHost.RunFor(3);
        Assert.True(LogLines.Count == 0, string.Join('\n', LogLines.Take(1).Concat(tappedButtons.TakeLast(12))));
    }

    private static void PressBack()
    {
        Input.FeedKey(Key.Escape, true);
        HeadlessHost.RunFrames(1);
        Input.FeedKey(Key.Escape, false);
        HeadlessHost.RunFrames(1);
    }
}
