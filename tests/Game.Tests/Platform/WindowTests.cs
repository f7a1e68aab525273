/*
 * Installs PhoneScreens and opens pages through the SDK and the game's helper, then checks that
 * Canvas_PageView goes away, either by its close button or because loading failed.
 */
using Emberwatch.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Service;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>The windows that players see in the place of a phone's own.</summary>
public sealed class WindowTests : Phone
{
    [Fact]
    public void A_page_is_drawn_and_goes_when_it_is_closed()
    {
        PhoneScreens.Install();
        var reading = TarnSdk.Terms.OpenTermsAndPolicyAsync(null, null);
        // The page appears some frames after the call, so the button can't be pressed before the
        // title is there.
        Finish(Async.Until(() => UiManager.Get<Canvas_PageView>().text_title.Value == "Terms"));
        var window = UiManager.Get<Canvas_PageView>();
        window.btn_close.Press();
        Finish(reading);
        HeadlessHost.Run(1);
        Assert.False(window.Object.Active);
    }

    [Fact]
    public void A_page_that_can_not_be_loaded_closes_with_a_word()
    {
        PhoneScreens.Install();
        // Answers requests with 503, which must lead to a toast and no open window.
        Trouble = static _ => Server.Platform.Trouble.Answer(503, "");
        QelHelper.Tarn_OpenCustomerCenter(FormType.Board, null);
        Finish(Async.Until(static () => UiManager.StaticRoot.toastMessage.GetInChildren<ToastMessage>().Alive()));
        HeadlessHost.Run(1);
        Assert.False(UiManager.Get<Canvas_PageView>().Object.Active);
    }
}
