using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>The server takes its time, and the player is elsewhere by then.</summary>
public sealed class LateAnswerTests : InLobby
{
    [Fact]
    public void What_the_lobby_still_asked_for_arrives_in_the_fight_and_does_not_end_it()
    {
        IngameScene.Register();
        IngameUiController.Register();
        var guide = UiManager.Get<Canvas_World>().Object.GetInChildren<World_GuideMission>()!;
        QuestProgress.Set(EQuestConditionType.achieve_main_stage, 41001);
        UiManager.Add<Canvas_DailyEventDungeon>();
        HeadlessHost.Run(0.5f);
        var enter = UiManager.Get<Canvas_DailyEventDungeon>().dailySlot.button_playEnergy;
        Server.Delay = 90; // frames
        Tap(enter, wait: 0.5f);
        Assert.False(Finger.Reaches(enter)); // a finger reaches nothing any more
        guide.OnClick_Complete();
        Assert.True(HeadlessHost.RunUntil(static () => IngameManager.GetInstanceOrNull()?.Initialized == true, atMost: 10));
        HeadlessHost.Run(6);
        Assert.Equal(67002, Player.GuideMission.CurrentQuest!.QuestId);

        Server.Delay = 0;
        var gold = Held(Gold);
        HVT.Game.Current.Stage.AddReward_Gold(100);
        HVT.Game.Current.EndGame(win: true, endByUser: false);
        HeadlessHost.Run(1);
        Assert.InRange(Held(Gold), gold + 100, long.MaxValue);
        Assert.True(IsOpen<Canvas_IngameEnd_Success>());
    }

    [Fact]
    public void Loot_that_could_not_be_stored_is_stored_in_the_lobby_and_until_then_the_fight_is_kept()
    {
        IngamePlayer.Data.CreateNewData(41001);
        IngamePlayer.Data.Save();
        IngamePlayer.DbContext = null; // as at the end of a fight
        Give(Gold, 120);
        Server.Fate = static call => call == "Save" ? Outcome.Refused : Outcome.Answered;
        Finish(Save.SaveChanges(false));
        EnterLobby();
        Assert.True(AppUtil.ExistBinaryFile(IngameData.FileName));
        Server.Fate = static _ => Outcome.Answered;
        EnterLobby();
        Assert.Equal((false, Save.Currency.ToJson()), (Save.HasUnsaved, Stored.Documents["Currency"]));
    }

    [Fact]
    public void A_window_that_opens_by_itself_over_a_wait_leaves_no_cover_behind()
    {
        UiManager.Add<Canvas_PatrolBoost>();
        HeadlessHost.Run(0.5f);
        Server.Delay = 60; // frames
        Tap(UiManager.Get<Canvas_PatrolBoost>().btnEnergy);
        UiManager.Add<Canvas_Attend>();
        HeadlessHost.Run(4);
        for (var presses = 0; presses < 5; presses++)
            Finger.Press(Key.Escape, 0.5f);
        Assert.Null(UiManager.TopView);
    }
}
