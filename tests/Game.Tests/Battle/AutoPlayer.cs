using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

/// <summary>
/// Plays like somebody who has understood two things: stay away from the crowd, take the first card. Walks on along the
/// way at the pace that the stage was made for.
/// </summary>
public sealed class AutoPlayer : IPlayerInput
{
    private const int Ways = 16;

    private readonly HVT.Game _game;
    private float _sectionTime;
    private BossZone? _section;
    private Vector2 _last;

    public AutoPlayer(HVT.Game game)
    {
        _game = game;
        game.m_PlayerInputController = this;
    }

    /// <summary>Seconds taken to cross a section before its boss room is entered.</summary>
    public float Pace { get; set; } = 105;

    public void Update()
    {
        while (_game.Skill.Point > 0)
            _game.Skill.AcceptSelection(_game.Skill.GetCurrentSelections()[0]);
        while (_game.Skill.HasSkillBoxKey)
            _game.Skill.OpenSkillBox();
        _game.CurPlayer.SetMoveDirection(Choose());
    }

    private Vector2 Choose()
    {
        var hero = _game.CurPlayer.Position;
        var goal = Goal(hero);
        var best = Vector2.Zero;
        var bestScore = float.MinValue;
        for (var i = 0; i < Ways; i++)
        {
            var way = Util.AngleToVector(i * 360f / Ways);
            var score = Score(hero, way, goal);
            if (score > bestScore)
                (best, bestScore) = (way, score);
        }
        return _last = best;
    }

    private float Score(Vector2 hero, Vector2 way, Vector2 goal)
    {
        var score = Vector2.Dot(way, _last) * 0.3f; // no trembling
        for (var ahead = 0.5f; ahead <= 2.5f; ahead += 0.5f)
            if (_game.CurrentMap.IsWall(hero + way * ahead))
            {
                score -= 8 - ahead * 2;
                break;
            }
        var to = goal - hero;
        if (to.LengthSquared() > 1)
            score += Vector2.Dot(way, Vector2.Normalize(to)) * 1.5f;
        var next = hero + way;
        foreach (var monster in _game.allMonsters)
        {
            var distance = Vector2.Distance(monster.Position, next) - monster.Radius;
            if (distance < 3.5f)
                score -= (3.5f - distance) * (3.5f - distance) * (monster == _game.CurBoss ? 3 : 1) * 0.5f;
        }
        return score;
    }

    private Vector2 Goal(Vector2 hero)
    {
        if (_game is not Game_Normal { GameState: EGameState.Normal } walk)
            return hero;
        if (_section != walk.CurrentBossZone)
            (_section, _sectionTime) = (walk.CurrentBossZone, 0);
        _sectionTime += Time.Delta;

        var nodes = walk.CurrentMap.Nodes;
        var boss = nodes.IndexOf(walk.CurrentMap.GetBossNode(walk.nextBossData.bossType)!);
        var start = walk.nextBossData.bossType == EBossType.FinalBoss && walk.CurrentMap.GetBossNode(EBossType.MidBoss1) is { } mid ? nodes.IndexOf(mid) : 0;
        var due = start + (int)((boss - start) * Math.Min(1, _sectionTime / Pace));
        var here = nodes.IndexOf(walk.CurrentMap.GetNearestNode(hero)!);
        return nodes[Math.Clamp(due, Math.Max(0, here - 1), Math.Min(here + 2, boss))].position;
    }
}
