using Bramwick.QA;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.BattleUi;

/// <summary>A window that covers the battle pauses it and captures the keyboard.</summary>
public sealed class OverlayTests : BattleUiTestBase
{
    private static Canvas_SelectSkill Cards => UiManager.Get<Canvas_SelectSkill>();

    public static TheoryData<string> Overlays => ["question", "video ad", "store", "accounts", "console", "buttons"];

    [Theory, MemberData(nameof(Overlays))]
    public void An_overlay_pauses_the_battle_and_captures_the_keyboard(string overlay)
    {
        QAManager.Initialize();
        try
        {
            HeadlessHost.RunFor(1.1f); // no window opens in the first second of a battle
            var pausesBattle = overlay != "buttons"; // the debug buttons act on the running battle, so they don't pause it
            Open(overlay);
            HeadlessHost.RunFor(0.3f);
            Assert.Equal((pausesBattle, pausesBattle ? 0 : 1), (IngameManager.Instance.IsPaused, Time.Scale));
            Press(Key.Escape);
            HeadlessHost.RunFor(0.5f);
            Assert.Equal((false, false, 1), (IsOpen<Canvas_Pause>(), IngameManager.Instance.IsPaused, Time.Scale));

            Game.Skill.AddPoint(1);
            Assert.True(HeadlessHost.RunUntil(static () => Cards.State == EUiState.Appeared, 1));
            Open(overlay);
            HeadlessHost.RunFor(0.3f);
            Press(Key.Z);
            Press(Key.C);
            HeadlessHost.RunFor(0.5f);
            Assert.Equal((true, 1, 0), (Cards.IsActive, Game.Skill.Point, Time.Scale));
            Press(Key.Escape);
            HeadlessHost.RunFor(0.5f);
            Assert.Equal((true, 0), (Cards.IsActive, Time.Scale));
            Press(Key.C);
            HeadlessHost.RunFor(0.5f);
            Assert.Equal((false, 0, 1), (Cards.IsActive, Game.Skill.Point, Time.Scale));
        }
        finally
        {
            Canvas_QAController.Instance!.Object.Destroy();
        }
    }

    private static void Open(string overlay)
    {
        switch (overlay)
        {
            case "question":
                UiManager.AddPopup<Popup_Common>();
                break;
            case "video ad":
                new VideoAdController().ShowRewardedAd();
                break;
            case "store":
                UiManager.Add<Canvas_StoreDialog>();
                break;
            case "accounts":
                UiManager.Add<Canvas_AccountPicker>();
                break;
            case "console":
                Press(Key.Return);
                break;
            case "buttons":
                Press(Key.Q);
                break;
        }
    }
}
