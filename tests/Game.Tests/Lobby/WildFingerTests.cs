using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Monkey test: taps random buttons, faster than the server responds.</summary>
public sealed class WildFingerTests : InLobby
{
    /// <summary>Excluded buttons: they lead to the store, change the language or account, or quit the game.</summary>
    private static readonly string[] s_ways = ["btn_Buy", "btn_OK", "buttonOk", "Canvas_Setting", "Canvas_Language"];

    [Theory]
    [InlineData(1, 0)]
    [InlineData(2, 8)]
    public void Nothing_breaks_and_nobody_runs_into_debt(int seed, int delay)
    {
        foreach (var row in Table.Equip.Values.Take(40))
            for (var i = 0; i < 3; i++)
                Carry(row.key_number, level: 1 + i);
        foreach (var row in Table.Currency.Values)
            if (row.sub_type is not (ECurrencySubType.xp or ECurrencySubType.relic))
                Player.Currency.Set(row.key_number, 20_000);
        Server.Delay = delay;
        var random = new Random(seed);
        var trail = new List<string>();
        for (var left = 1000; left > 0 && Logged.Count == 0; left--)
        {
            if (Scenes.Current != nameof(ESceneName.Outgame))
                EnterLobby(); // leaves a battle
            if (random.Next(12) == 0)
                PressBack();
            var buttons = UiManager.SceneRoot.Object.GetAllInChildren<Button>().Concat(UiManager.StaticRoot.Object.GetAllInChildren<Button>())
                .Where(static button => button.IsUsable && !Array.Exists(s_ways, button.Object.GetFullPath().Contains) && Finger.Reaches(button)).ToList();
            if (buttons.Count > 0)
            {
                var button = buttons[random.Next(buttons.Count)];
                trail.Add(button.Object.GetFullPath());
                Tap(button, random.Next(3) * 0.3f);
            }
            Assert.All(Table.Currency.Keys, static key => Assert.True(Held(key) >= 0, $"{key}: {Held(key)}"));
        }
        HeadlessHost.Run(3);
        Assert.True(Logged.Count == 0, string.Join('\n', Logged.Take(1).Concat(trail.TakeLast(12))));
    }

    private static void PressBack()
    {
        Input.FeedKey(Key.Escape, true);
        HeadlessHost.Frames(1);
        Input.FeedKey(Key.Escape, false);
        HeadlessHost.Frames(1);
    }
}
