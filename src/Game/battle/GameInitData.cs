namespace HVT;

/// <summary>Start parameters of a battle, set as <see cref="IngameManager.s_startData"/> before the scene is loaded.</summary>
public sealed class GameInitData
{
    /// <summary>Whether to resume the saved battle. <see cref="StageKey"/> is ignored then.</summary>
    public bool FromSavedData;

    public int StageKey;

    /// <summary>Keys of the party's heroes, main hero first.</summary>
    public List<int> CharacterKeys = [];

    public string? BossSeasonId;
}
