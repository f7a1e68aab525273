namespace HVT;

/// <summary>How a battle ended, for the end screen and the lobby.</summary>
public sealed class StageEndDTO
{
    public required StageInfo lastPlayedStage;
    public bool win;

    /// <summary>Given up from the pause screen.</summary>
    public bool endByUser;

    /// <summary>Taken once, for the result and the ranking: what is in the air may still strike.</summary>
    public long score;
    public bool completeNewChapter;
    public bool completeNewStage;
    public bool completeNewStage_survival;
    public int prevLevel;
    public long prevExp;
    public int curLevel;
    public long curExp;
    public List<EUnlockContent> newlyUnlockedContents = [];

    /// <summary>Every hunt ends with a fall. That is no defeat for who has struck.</summary>
    public bool IsGoodHunt => lastPlayedStage.stage_type == EStageType.boss_raid && score > 0;

    public bool IsSuccess => win || IsGoodHunt;
}
