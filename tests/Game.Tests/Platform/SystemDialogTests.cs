using Emberwatch.Engine;
using Vey.Engine.Tarn;
using Vey.Engine.Tarn.Service;
using Vey.Engine.Ui;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>The windows that replace the system dialogs of a phone.</summary>
public sealed class SystemDialogTests : ServiceTestBase
{
    [Fact]
    public void A_page_is_shown_until_it_is_closed()
    {
        SimulatedSystemDialogs.Install();
        var pageClosed = TarnSdk.Terms.OpenTermsAndPolicyAsync(null, null);
        Finish(Async.Until(() => UiManager.Get<Canvas_PageView>().text_title.Value == "Terms"));
        var window = UiManager.Get<Canvas_PageView>();
        window.btn_close.Press();
        Finish(pageClosed);
        HeadlessHost.RunFor(1);
        Assert.False(window.Object.Active);
    }

    [Fact]
    public void Going_back_from_a_linked_page_restores_the_scroll_position()
    {
        SimulatedSystemDialogs.Install();
        var pageClosed = TarnSdk.Terms.OpenTermsAndPolicyAsync(null, null);
        var window = UiManager.Get<Canvas_PageView>();
        Finish(Async.Until(() => window.text_title.Value == "Terms"));
        var place = window.scroll.Offset = window.scroll.MaxOffset / 2;
        Assert.True(place.Y > 0);
        window.page.GetAllInChildren<PageElementView>().Find(static piece => piece.text.Value == "Chances")!.btn!.Press();
        Finish(Async.Until(() => window.text_title.Value == "Chances"));
        Assert.Equal(0, window.scroll.Offset.Y);
        window.btn_close.Press();
        Finish(Async.Until(() => window.text_title.Value == "Terms"));
        Assert.Equal(place, window.scroll.Offset);
        window.btn_close.Press();
        Finish(pageClosed);
    }

    [Fact]
    public void The_ad_consent_toast_survives_a_scene_change_but_not_a_return_to_the_title()
    {
        Scenes.Register("Next", static () => { });
        TarnUi.ShowAdvertisePolicyToast(true, false);
        UiManager.Clear();
        Scenes.Load("Next");
        HeadlessHost.RunFor(1.5f);
        Assert.Equal(1, Scenes.Find<AdvertisePolicyToastScript>()!.rawImage.Alpha);
        HeadlessHost.RunFor(2);
        Assert.Null(Scenes.Find<AdvertisePolicyToastScript>());

        TarnUi.ShowAdvertisePolicyToast(true, false);
        UiManager.ClearAll();
        Assert.Null(Scenes.Find<AdvertisePolicyToastScript>());
    }

    [Fact]
    public void A_page_that_fails_to_load_closes_with_a_message()
    {
        SimulatedSystemDialogs.Install();
        PlatformFailure = static _ => Server.Platform.SimulatedFailure.RespondWith(503, "");
        QelHelper.Tarn_OpenCustomerCenter(FormType.Board, null);
        Finish(Async.Until(static () => UiManager.StaticRoot.toastMessage.GetInChildren<ToastMessage>().IsAlive()));
        HeadlessHost.RunFor(1);
        Assert.False(UiManager.Get<Canvas_PageView>().Object.Active);
    }
}
