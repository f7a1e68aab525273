using Emberwatch.Engine;
using Emberwatch.Server.Calls;
using HVT;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;

namespace Emberwatch.Server.Tests;

public sealed class DialogTests : Services
{
    public DialogTests() => Assert.True(Assets.IsMounted || Assets.Mount());

    [Fact]
    public void A_start_that_never_reaches_the_server_begins_again_instead_of_standing_still()
    {
        var titles = 0;
        Scenes.Register(IntroSceneManager.SceneName, () => titles++);
        ConnectTo($"127.0.0.1:{MortalServer.FreePort()}");
        HeadlessHost.Finish(GameManager.Instance.Initialize(), 120);
        Assert.Equal(4, Seen.Count);
        Assert.Equal(0, titles);
        Scenes.Find<Popup_Common>()!.buttonOk.button!.Press();
        Assert.Equal(1, titles);
    }

    [Fact]
    public void A_game_finds_everything_at_a_server_elsewhere_that_shares_its_settings()
    {
        var port = MortalServer.FreePort();
        using var server = MortalServer.Start(ServerFolder, PassPhrase, port);
        ConnectTo($"127.0.0.1:{port}");
        HeadlessHost.Finish(GameManager.Instance.Initialize(), 60);
        Assert.True(GameManager.Instance.IsInitialized);
        Assert.Equal([], Seen);
        Assert.NotEqual("", Player.TarnID); // also logged in to the platform
    }

    [Fact]
    public void Calls_refused_at_once_are_one_notice_and_one_way_to_the_title()
    {
        var titles = 0;
        Scenes.Register(IntroSceneManager.SceneName, () => titles++);
        Serve();
        LogIn();
        Serve(Options with { Refuse = static _ => new Refusal(ErrorCode.Unauthenticated, Refusal.Title, "Who are you?") });
        Current = new NetShell();
        Task[] calls = [Api.Data.LoadMoneyAsync(), Api.Data.LoadMoneyAsync(), Api.Gift.ListHistoryAsync()];
        HeadlessHost.Finish(Async.Until(static () => !UiManager.IsPopupEmpty));
        Scenes.Find<Popup_Common>()!.buttonOk.button!.Press();
        Assert.True(HeadlessHost.RunUntil(() => Array.TrueForAll(calls, static call => call.IsCompleted), atMost: 10));
        Assert.All(calls, static call => Assert.IsType<ApiAbortException>(call.Exception!.InnerException));
        HeadlessHost.Run(1);
        Assert.Equal((1, true), (titles, UiManager.IsPopupEmpty));
    }

    [Fact]
    public void The_game_asks_in_its_own_window_and_sends_the_call_again_when_the_player_agrees()
    {
        TemplateValues.Translate = LocalizationManager.GetLocalizedString;
        LocalizationManager.SetLanguage("en");
        var busy = true;
        Serve();
        LogIn();
        Serve(Options with { Refuse = _ => busy ? new Refusal(ErrorCode.RequestLocked, Refusal.Retry, "<b>Hold</b> on.") : null });
        Current = new NetShell();
        Current.SetUserInputBlock(true);

        var call = Api.Data.LoadMoneyAsync();
        HeadlessHost.Finish(Async.Until(static () => !UiManager.IsPopupEmpty));
        var popup = Scenes.Find<Popup_Common>()!;
        Assert.Equal(("<b>Hold</b> on.\n(2003)", false, "Try again"), (popup.textMessage.Value, popup.textMessage.Rich, popup.buttonOk.text.Value));
        Assert.False(popup.buttonCancel.Object.Active);
        Assert.True(UiManager.IsEmpty); // input isn't blocked anymore
        HeadlessHost.Run(2);
        Assert.False(call.IsCompleted);

        busy = false;
        popup.Destroy();
        HeadlessHost.Frames(2);
        Assert.IsType<Canvas_Loading>(UiManager.LastView); // the call is still running
        Reply(call);
    }
}
