namespace HVT;

/// <summary>One timeline of waves; won when nothing comes any more and nothing lives.</summary>
public sealed class Game_KillAll : Game
{
    public override void Initialize(GameInitData data)
    {
        base.Initialize(data);
        WaveController = CreateWaveController(CurStage.sequence, ESequenceType.final);
    }

    protected override void UpdateGame()
    {
        if (!IsGameEnd && CheckGameEnd())
            EndGameAfterTime(true, 2).Forget();
    }

    public bool CheckGameEnd() => WaveController!.IsSpawnFinished && allMonsters.Count == 0;
}
