using System.Numerics;

namespace HVT;

/// <summary>One timeline of waves; won when nothing comes any more and nothing lives.</summary>
public sealed class Game_KillAll : Game
{
    private const int Few = 5; // so many left are worth a search
    private const float Patience = 10; // seconds without a step towards the hero
    private const float PatienceInSight = 20; // the hero may still walk round the wall, or an archer keep his distance
    private const float InSight = 9;
    private const float AtHand = 2;

    // Water or a wall may hold them back, for they only know the straight way.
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
            WinSoon();
        else if (WaveController!.IsSpawnFinished)
            BringStragglers();
    }

    public bool CheckGameEnd() => WaveController!.IsSpawnFinished && allMonsters.Count == 0;

    /// <summary>When nothing new comes, who can't reach the hero is set down anew near him. Of the last ones he is shown the nearest.</summary>
    private void BringStragglers()
    {
        var hero = CurPlayer.Position;
        if (allMonsters.Count <= Few)
            Screens?.PointTo(GetNearestMonster(hero)!.Position);
        foreach (var monster in allMonsters)
        {
            var distance = Vector2.Distance(monster.Position, hero);
            if (!_nearest.TryGetValue(monster, out var best) || distance < best.Distance - 0.5f || distance < AtHand)
                _nearest[monster] = (distance, Time.Now);
            else if (Time.Now - best.Since > (distance < InSight ? PatienceInSight : Patience))
            {
                monster.SetPosition(GetSpawnPosition(hero, new PositionGetter_Random(InSight), 0, 1));
                Effects.Play("Effect/Monster_Skills/fx_mon_spawn_00", monster.Position);
                _nearest.Remove(monster);
            }
        }
    }
}
