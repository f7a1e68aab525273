namespace HVT;

/// <summary>How a battle begins: the lobby leaves it in <see cref="IngameManager.s_startData"/> before it loads the scene.</summary>
public sealed class GameInitData
{
    /// <summary>Goes on with the run of the run save, which then also names the stage.</summary>
    public bool FromSavedData;

    public int StageKey;

    /// <summary>The party, main hero first.</summary>
    public List<int> CharacterKeys = [];

    public string? BossSeasonId;
}
