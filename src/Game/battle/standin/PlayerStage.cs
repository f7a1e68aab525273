/*
 * Remembers the highest normal stage won and credits a run's rewards, whether it was won or lost.
 */
namespace HVT;

/// <summary>How far the player has come.</summary>
public sealed class PlayerStage
{
    private int _highestCleared;

    public int GetHighestClearedStageKey() => _highestCleared;

    /// <summary>
    /// Relies on the order of the table, and throws if the chapter has no normal stage.
    /// </summary>
    public int GetHighestStageInChapter(int chapter) =>
        Table.Stage.Values.Last(stage => stage.stage_type == EStageType.normal && stage.chapter_num == chapter).key_number;

    /// <summary>Grants what the run brought home.</summary>
    public async Task SendRequest_StageEnd(int stageKey, bool win, EBossType boss, List<ItemData> rewards, string? bossSeason)
    {
        Player.Add(rewards);
        // Replaying an earlier stage must not lower the progress: after 12, winning 7 keeps 12.
        if (win && Table.Stage[stageKey].stage_type == EStageType.normal)
            _highestCleared = Math.Max(_highestCleared, stageKey);
        await Player.DbContext.SaveChanges(false);
    }
}
