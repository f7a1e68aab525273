using Emberwatch.Engine;
using Vey.Engine.Tarn;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>The windows that players see in the place of a phone's own.</summary>
public sealed class WindowTests : Phone
{
    [Fact]
    public void A_page_is_drawn_and_goes_when_it_is_closed()
    {
        PhoneScreens.Install();
        var reading = TarnSdk.Terms.OpenTermsAndPolicyAsync(null, null);
        Finish(Async.Until(() => UiManager.Get<Canvas_PageView>().text_title.Value == "Terms"));
        var window = UiManager.Get<Canvas_PageView>();
        window.btn_close.Press();
        Finish(reading);
        HeadlessHost.Run(1);
        Assert.False(window.Object.Active);
    }
}
