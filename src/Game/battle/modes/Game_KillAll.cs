using System.Numerics;

namespace HVT;

/// <summary>One timeline of waves; won when nothing comes any more and nothing lives.</summary>
public sealed class Game_KillAll : Game
{
    private const int Few = 5; // so many left are worth a search
    private const float Patience = 10; // seconds without a step towards the hero
    private const float InSight = 6;

    // Water or a wall may hold back the last ones, who only know the straight way.
    private readonly Dictionary<MonsterController, (float Distance, float Since)> _nearest = [];

    public override void Initialize(GameInitData data)
    {
        base.Initialize(data);
        WaveController = CreateWaveController(CurStage.sequence, ESequenceType.final);
    }

    protected override void UpdateGame()
    {
        if (IsGameEnd)
            return;
        if (CheckGameEnd())
            EndGameAfterTime(true, 2).Forget();
        else if (WaveController!.IsSpawnFinished && allMonsters.Count <= Few)
            BringLastOnesTogether();
    }

    public bool CheckGameEnd() => WaveController!.IsSpawnFinished && allMonsters.Count == 0;

    /// <summary>Shows where the nearest is, and sets down anew near the hero who can't come to him.</summary>
    private void BringLastOnesTogether()
    {
        var hero = CurPlayer.Position;
        Screens?.PointTo(GetNearestMonster(hero)!.Position);
        foreach (var monster in allMonsters)
        {
            var distance = Vector2.Distance(monster.Position, hero);
            if (!_nearest.TryGetValue(monster, out var best) || distance < best.Distance - 0.5f || distance < InSight)
                _nearest[monster] = (distance, Time.Now);
            else if (Time.Now - best.Since > Patience)
            {
                monster.SetPosition(GetSpawnPosition(hero, new PositionGetter_Random(InSight), 0, 1));
                Effects.Play("Effect/Monster_Skills/fx_mon_spawn_00", monster.Position);
                _nearest.Remove(monster);
            }
        }
    }
}
