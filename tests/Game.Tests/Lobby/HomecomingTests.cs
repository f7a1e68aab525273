using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>What opens by itself for a player who comes home from a fight.</summary>
public sealed class HomecomingTests : InLobby
{
    [Fact]
    public void Each_lost_fight_opens_the_next_page_of_the_guide_and_after_the_last_none()
    {
        var guide = UiManager.Get<Canvas_GameGuide>();
        for (var page = 0; page < guide.buttons.Length; page++)
        {
            Lose();
            guide = Open<Canvas_GameGuide>();
            HeadlessHost.Run(12); // it does not turn by itself
            Assert.Equal(guide.usm.usm.states[page].StateName, guide.usm.CurrentStateName);
            UiManager.Pop(guide, true);
            HeadlessHost.Run(1);
        }
        Lose();
        Assert.Null(UiManager.TopView);
    }

    private static void Lose()
    {
        HVT.Game.StageEndData = new StageEndDTO { lastPlayedStage = Table.Stage[StageInfo.FirstBeacon] };
        EnterLobby();
    }
}
