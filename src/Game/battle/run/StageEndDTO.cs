namespace HVT;

/// <summary>Result of a battle, for the result screen and the lobby.</summary>
public sealed class StageEndDTO
{
    public required StageInfo lastPlayedStage;
    public bool win;

    /// <summary>Whether the player has quit from the pause screen.</summary>
    public bool endByUser;

    /// <summary>Score at the end of the run. Projectiles in flight can still change <see cref="Game.Score"/>, but not this copy.</summary>
    public long score;
    public bool completeNewChapter;
    public bool completeNewStage;
    public bool completeNewStage_survival;
    public int prevLevel;
    public long prevExp;
    public int curLevel;
    public long curExp;
    public List<EUnlockContent> newlyUnlockedContents = [];

    /// <summary>Whether the hero has dealt damage in a boss raid. That is a success, even though he always dies.</summary>
    public bool IsSuccessfulBossRaid => lastPlayedStage.stage_type == EStageType.boss_raid && score > 0;

    public bool IsSuccess => win || IsSuccessfulBossRaid;
}
