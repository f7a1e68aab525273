namespace HVT;

/// <summary>Game mode that is won by surviving for a given time.</summary>
public sealed class Game_Survival : Game
{
    public override EGoal Goal => EGoal.Time;

    public override void Initialize(GameInitData data)
    {
        base.Initialize(data);
        WaveController = CreateWaveController(CurStage.sequence, ESequenceType.final);
        EndTime = CurStage.game_value;
    }

    protected override void UpdateGame()
    {
        if (IsGameEnd || GameTime <= EndTime)
            return;
        KillAllMonsters();
        EndWonRun();
    }
}
