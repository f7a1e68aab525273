using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.BattleUi;

public sealed class ChapterEndTests() : BattleUiTestBase(41010)
{
    /// <summary>
    /// The puzzle and the victory screen must cover the battlefield without a gap, because its monsters have stopped moving.
    /// </summary>
    [Fact]
    public void The_victory_screen_opens_before_the_puzzle_closes()
    {
        Game.EndGame(win: true, endByUser: false);
        var (puzzle, result) = (UiManager.Get<Canvas_Puzzle>(), UiManager.Get<Canvas_IngameEnd_Success>());
        Assert.True(HeadlessHost.RunUntil(() => puzzle.State == EUiState.Appeared, 10));
        Assert.True(HeadlessHost.RunUntil(() => puzzle.State != EUiState.Appeared, 20));
        Assert.Equal(EUiState.Appeared, result.State);
    }
}
