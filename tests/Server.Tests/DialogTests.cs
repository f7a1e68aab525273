using Emberwatch.Engine;
using Emberwatch.Server.Calls;
using HVT;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto;

namespace Emberwatch.Server.Tests;

public sealed class DialogTests : ServerTestBase
{
    public DialogTests() => Assert.True(Assets.IsMounted || Assets.Mount());

    [Fact]
    public void If_the_server_cant_be_reached_at_startup_the_player_can_restart()
    {
        var titleCount = 0;
        Scenes.Register(IntroSceneManager.SceneName, () => titleCount++);
        ConnectTo($"127.0.0.1:{KillableServer.GetFreePort()}");
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize(), 120);
        Assert.Equal(4, ShownToPlayer.Count);
        Assert.Equal(0, titleCount);
        Scenes.Find<Popup_Common>()!.buttonOk.button!.Press();
        Assert.Equal(1, titleCount);
    }

    [Fact]
    public void The_game_can_use_a_server_in_another_process()
    {
        var port = KillableServer.GetFreePort();
        using var server = KillableServer.Start(ServerFolder, PassPhrase, port);
        ConnectTo($"127.0.0.1:{port}");
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize(), 60);
        Assert.True(GameManager.Instance.IsInitialized);
        Assert.Equal([], ShownToPlayer);
        Assert.NotEqual("", Player.TarnID); // also logged in to the platform
    }

    [Fact]
    public void Calls_that_fail_together_show_a_single_error_and_lead_to_the_title_once()
    {
        var titleCount = 0;
        Scenes.Register(IntroSceneManager.SceneName, () => titleCount++);
        StartServer();
        LogIn();
        StartServer(Options with { FindSimulatedCallError = static _ => new CallException(ErrorCode.Unauthenticated, CallException.TitleAction, "Who are you?") });
        Current = new GameBridge();
        Task[] calls = [Api.Data.LoadMoneyAsync(), Api.Data.LoadMoneyAsync(), Api.Gift.ListHistoryAsync()];
        HeadlessHost.RunUntilCompleted(Async.Until(static () => !UiManager.IsPopupEmpty));
        Scenes.Find<Popup_Common>()!.buttonOk.button!.Press();
        Assert.True(HeadlessHost.RunUntil(() => Array.TrueForAll(calls, static call => call.IsCompleted), timeout: 10));
        Assert.All(calls, static call => Assert.IsType<ApiAbortException>(call.Exception!.InnerException));
        HeadlessHost.RunFor(1);
        Assert.Equal((1, true), (titleCount, UiManager.IsPopupEmpty));
    }

    [Fact]
    public void An_error_that_allows_a_retry_opens_a_popup_that_repeats_the_call()
    {
        TemplateValues.Translate = LocalizationManager.GetLocalizedString;
        LocalizationManager.SetLanguage("en");
        var busy = true;
        StartServer();
        LogIn();
        StartServer(Options with { FindSimulatedCallError = _ => busy ? new CallException(ErrorCode.RequestLocked, CallException.RetryAction, "<b>Hold</b> on.") : null });
        Current = new GameBridge();
        Current.SetUserInputBlock(true);

        var call = Api.Data.LoadMoneyAsync();
        HeadlessHost.RunUntilCompleted(Async.Until(static () => !UiManager.IsPopupEmpty));
        var popup = Scenes.Find<Popup_Common>()!;
        Assert.Equal(("<b>Hold</b> on.\n(2003)", false, "Try again"), (popup.textMessage.Value, popup.textMessage.IsRichText, popup.buttonOk.text.Value));
        Assert.False(popup.buttonCancel.Object.Active);
        Assert.True(UiManager.IsEmpty); // input isn't blocked anymore
        HeadlessHost.RunFor(2);
        Assert.False(call.IsCompleted);

        busy = false;
        popup.Destroy();
        HeadlessHost.RunFrames(2);
        Assert.IsType<Canvas_Loading>(UiManager.LastView); // the call is still running
        GetResponse(call);
    }
}
