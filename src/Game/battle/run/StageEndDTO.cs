namespace HVT;

/// <summary>Result of a battle, for the result screen and the lobby.</summary>
public sealed class StageEndDTO
{
    public required StageInfo lastPlayedStage;
    public bool win;

    /// <summary>Whether the player has quit from the pause screen.</summary>
    public bool endByUser;

    /// <summary>A copy of <see cref="Game.Score"/>, which projectiles still in flight can change after the end.</summary>
    public long score;
    public bool completeNewChapter;
    public bool completeNewStage;
    public bool completeNewStage_survival;
    public int prevLevel;
    public long prevExp;
    public int curLevel;
    public long curExp;
    public List<EUnlockContent> newlyUnlockedContents = [];

    /// <summary>A boss raid always ends with the hero's death. It counts as a success if the hero has dealt any damage.</summary>
    public bool IsSuccessfulBossRaid => lastPlayedStage.stage_type == EStageType.boss_raid && score > 0;

    public bool IsSuccess => win || IsSuccessfulBossRaid;
}
