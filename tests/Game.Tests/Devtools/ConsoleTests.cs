using Bramwick.QA;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Devtools;

public sealed class ConsoleTests : UiTestBase
{
    private readonly List<string> _messages = [];
    private readonly object _source = new();

    public ConsoleTests() => QAManager.TextWritten += _messages.Add;

    public override void Dispose()
    {
        QAManager.TextWritten -= _messages.Add;
        QAManager.Unregister(_source);
        base.Dispose();
    }

    [Theory]
    [InlineData("/start 1001", "one 1001")]
    [InlineData("/START 1001 7", "more 1001 '7'")]
    [InlineData("/start 1001  auto  7 ", "more 1001 'auto  7 '")]
    [InlineData("/start fast", null)] // a single argument is too few for the command that accepts any string
    [InlineData("/start", null)]
    [InlineData("/speed 1.5", "speed 1.5")]
    [InlineData("/speed  2", null)]
    [InlineData(" /speed 2", null)]
    [InlineData("/god TRUE", "god True")]
    [InlineData("/god maybe", null)]
    public void A_line_runs_the_first_command_that_accepts_its_arguments(string line, string? expected)
    {
        string? ran = null;
        QAManager.Register(new StringCommand<int>("/start", "", stage => ran = $"one {stage}"), _source);
        QAManager.Register(new StringCommand<int, string>("/start", "", (stage, words) => ran = $"more {stage} '{words}'"), _source);
        QAManager.Register(new StringCommand<float>("/speed", "", speed => ran = FormattableString.Invariant($"speed {speed}")), _source);
        QAManager.Register(new StringCommand<bool>("/god", "", on => ran = $"god {on}"), _source);
        QAManager.RunStringCommand(line);
        Assert.Equal(expected, ran);
        Assert.NotEmpty(_messages);
    }

    [Fact]
    public void An_invalid_line_reports_the_expected_arguments()
    {
        QAManager.Register(new StringCommand<int, int>("/summon", "", static (monsterKey, amount) => { }), _source);
        QAManager.RunStringCommand("/summon wolf");
        QAManager.RunStringCommand("");
        Assert.Contains("/summon monsterKey amount", Assert.Single(_messages));
    }

    [Fact]
    public void The_log_panel_shows_the_frame_rate_until_a_command_prints_something()
    {
        QAManager.Initialize();
        var console = Canvas_QAController.Instance!;
        console.OnClick_LogBtn();
        HeadlessHost.RunFor(0.6f);
        Assert.Equal(FormattableString.Invariant($"FPS: {console.fps}\n"), console.logText.Value);
        Assert.InRange(console.fps, 10, 1000);
        QAManager.Write("done");
        HeadlessHost.RunFor(0.6f);
        Assert.Equal("done", console.logText.Value);
        console.Object.Destroy();
    }

    [Fact]
    public void The_game_is_paused_while_typing_and_a_changed_speed_applies_afterwards()
    {
        QAManager.Initialize();
        var keys = 0;
        QAManager.Register(new StringCommand<float>("/speed", "", static speed => Time.Scale = speed), _source);
        QAManager.Register(new KeyCommand(Key.L, "", () => keys++), _source);
        Tap(Key.Return);
        Input.FeedText("/speed 3");
        Tap(Key.L);
        Assert.Equal((0, 0), (Time.Scale, keys));
        Tap(Key.Return);
        Tap(Key.L);
        Assert.Equal((3, 1), (Time.Scale, keys));
        Tap(Key.Return); // opens the console again
        Input.FeedText("/speed 2");
        Tap(Key.L);
        Tap(Key.Return);
        Assert.Equal((2, 1), (Time.Scale, keys));
        Canvas_QAController.Instance!.Object.Destroy();
        Time.Scale = 1;

        static void Tap(Key key)
        {
            Input.FeedKey(key, true);
            HeadlessHost.RunFrames(1);
            Input.FeedKey(key, false);
            HeadlessHost.RunFrames(1);
        }
    }
}
