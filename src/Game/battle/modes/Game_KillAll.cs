using System.Numerics;

namespace HVT;

/// <summary>Game mode that is won when all waves have spawned and all monsters are dead.</summary>
public sealed class Game_KillAll : Game
{
    private const int MaxMonstersForGuideArrow = 5; // number of monsters left at which the guide arrow appears
    private const float StuckTime = 10; // seconds without getting closer to the hero, after which a monster counts as stuck
    private const float StuckTimeNearHero = 20; // seconds; applies near the hero, where ranged monsters keep their distance
    private const float NearHeroDistance = 9;
    private const float ReachedHeroDistance = 2;

    // Smallest distance of each monster to the hero, and when it was reached. Used to find monsters that are stuck.
    private readonly Dictionary<MonsterController, (float Distance, float Since)> _closestApproaches = [];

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
            EndWonRun();
        else if (WaveController!.IsSpawnFinished)
            RelocateStuckMonsters();
    }

    public bool CheckGameEnd() => WaveController!.IsSpawnFinished && allMonsters.Count == 0;

    /// <summary>After the last wave, moves stuck monsters close to the hero and points the guide arrow to the nearest one.</summary>
    private void RelocateStuckMonsters()
    {
        var hero = CurPlayer.Position;
        if (allMonsters.Count <= MaxMonstersForGuideArrow)
            Ui?.SetGuideArrowTarget(GetNearestMonster(hero)!.Position);
        foreach (var monster in allMonsters)
        {
            var distance = Vector2.Distance(monster.Position, hero);
            if (!_closestApproaches.TryGetValue(monster, out var best) || distance < best.Distance - 0.5f || distance < ReachedHeroDistance)
                _closestApproaches[monster] = (distance, Time.Now);
            else if (Time.Now - best.Since > (distance < NearHeroDistance ? StuckTimeNearHero : StuckTime))
            {
                monster.SetPosition(GetSpawnPosition(hero, new PositionGetter_Random(NearHeroDistance), 0, 1));
                Effects.Play("Effect/Monster_Skills/fx_mon_spawn_00", monster.Position);
                _closestApproaches.Remove(monster);
            }
        }
    }
}
