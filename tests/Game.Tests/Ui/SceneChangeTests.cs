using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

public sealed class SceneChangeTests : UiTestBase
{
    /// <summary>As after a battle: time scale 0, while persistent UI objects are still animating.</summary>
    [Fact]
    public void A_scene_change_works_while_the_game_is_paused_and_leaves_nothing_behind()
    {
        Scenes.Register(nameof(ESceneName.Outgame), static () => { });
        Scenes.Load(nameof(ESceneName.Outgame));
        CTS.RefreshSceneCts();
        ToastMessage.DoMessage("Well fought");
        var closing = UiManager.AddPopup<Popup_Common>();
        closing.Deactive = closing.Object.Add(new CachedAnimationController { playOnEnable = false, animationType = ECachedAnimation.PopupClose, targetObj = closing.Object });
        UiManager.AddPopup<Popup_Common>(); // stays open
        HeadlessHost.RunFor(0.2f);
        UiManager.Instance.Enqueue<Canvas_Loading>(null);
        UiManager.Instance.Enqueue<Canvas_ItemResult>(new ItemResultSetupData { Title = Canvas_ItemResult.ETitleText.Reward, Items = [] });
        Time.Scale = 0;
        UiManager.Pop(closing, true);
        Assert.Equal(EUiState.Disappearing, closing.State);

        IngameManager.CreateUi = static _ => null; // the scene change only fades out the screen if battles have a UI
        var change = GameManager.Instance.ChangeScene(ESceneName.Outgame);
        var sceneToken = CTS.Token;
        // The second scene change is ignored, because the first is still running.
        Assert.True(GameManager.Instance.ChangeScene(ESceneName.Ingame).IsCompletedSuccessfully);
        Assert.True(sceneToken.IsCancellationRequested);
        Assert.True(HeadlessHost.RunUntil(() => change.IsCompleted, timeout: 3));
        Assert.True(change.IsCompletedSuccessfully);
        HeadlessHost.RunFor(1);

        Assert.Equal(nameof(ESceneName.Outgame), Scenes.Current);
        Assert.Equal((EUiState.Disappeared, false), (closing.State, closing.Object.Active));
        Assert.True(UiManager.IsEmpty && UiManager.IsPopupEmpty);
        Assert.Null(Scenes.Find<Canvas_Loading>());
        Assert.NotNull(UiManager.StaticRoot.toastMessage.GetInChildren<ToastMessage>());
        HeadlessHost.RunFor(5);
        Assert.Empty(UiManager.StaticRoot.toastMessage.Children);
        Assert.Empty(LogLines);
    }

    public override void Dispose()
    {
        CompositionRoot.Reset();
        base.Dispose();
    }

    [Fact]
    public void A_reused_popup_keeps_nothing_of_its_last_use()
    {
        var pressed = 0;
        var first = UiManager.AddPopup<Popup_Common>();
        first.SetTitleText("One");
        first.buttonOk.SetListener(() => pressed++);
        first.buttonOk.SetString("Quit");
        first.buttonClose.Object.SetActive(false);
        first.buttonCancel.Object.SetActive(false);
        first.EnableBackButton(false);
        HeadlessHost.RunFor(0.2f);
        first.buttonOk.button!.Press();
        Assert.True(Bramwick.BackButton.Back());
        Assert.Equal((1, true), (pressed, first.IsActive));
        first.Destroy();
        HeadlessHost.RunFor(0.2f);

        var second = UiManager.AddPopup<Popup_Common>();
        Assert.Same(first, second);
        Assert.True(second.buttonCancel.Object.Active && second.buttonClose.Object.Active);
        Assert.Equal("OK", second.buttonOk.text.Value);
        second.buttonOk.button!.Press();
        Assert.Equal((1, false), (pressed, second.IsActive));

        LocalizationManager.SetLanguage("ko");
        Assert.Equal("확인", UiManager.AddPopup<Popup_Common>().buttonOk.text.Value);
        Assert.True(Bramwick.BackButton.Back());
        Assert.True(UiManager.IsPopupEmpty);
        Assert.Empty(LogLines);
    }
}
