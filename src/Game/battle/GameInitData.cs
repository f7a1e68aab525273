namespace HVT;

/// <summary>Start parameters of a battle, set as <see cref="IngameManager.s_startData"/> before the scene is loaded.</summary>
public sealed class GameInitData
{
    /// <summary>Resumes the saved run, whose stage replaces <see cref="StageKey"/>.</summary>
    public bool FromSavedData;

    public int StageKey;

    /// <summary>The party, main hero first.</summary>
    public List<int> CharacterKeys = [];

    public string? BossSeasonId;
}
