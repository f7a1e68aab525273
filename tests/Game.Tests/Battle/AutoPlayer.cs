/*
 * Steers the hero in automated battles. Each Update first spends skill points and opens boxes,
 * then scores a ring of directions and moves along the best. Goal supplies the point to head for,
 * and Score weighs it against walls, monsters and the previous direction. The timers advance by
 * Time.Delta, so Update has to run once per frame.
 */
using System.Numerics;
using Bramwick.Core;
using Emberwatch.Engine;
using HVT;

namespace Emberwatch.Game.Tests.Battle;

/// <summary>
/// Plays like somebody who has understood two things: stay away from the crowd, take the first card. Walks on along the
/// way at the pace that the stage was made for.
/// </summary>
public sealed class AutoPlayer : IPlayerInput
{
    /// <summary>
    /// Sixteen directions are 22.5 degrees apart.
    /// </summary>
    private const int Ways = 16;
    private const float Reach = 2;

    private readonly HVT.Game _game;
    /// <summary>
    /// Seconds spent in the current section. It restarts when the boss zone changes and stands
    /// still during boss fights.
    /// </summary>
    private float _sectionTime;
    private BossZone? _section;
    private Vector2 _last;
    private Vector2 _cameFrom;
    private float _lookBack;
    /// <summary>
    /// While this is above zero, Score ignores monsters.
    /// </summary>
    private float _breakOut;

    public AutoPlayer(HVT.Game game)
    {
        _game = game;
        game.m_PlayerInputController = this;
    }

    /// <summary>Seconds taken to cross a section before its boss room is entered.</summary>
    public float Pace { get; set; } = 105;

    public void Update()
    {
        // The loop relies on each accepted card using up a point. The first card is taken without
        // comparing.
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
        NoteCorner(hero);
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

    /// <summary>Who gets nowhere stands in a corner and has to go through the crowd.</summary>
    private void NoteCorner(Vector2 hero)
    {
        _breakOut -= Time.Delta;
        _lookBack += Time.Delta;
        if (_lookBack < 1.5f)
            return;
        // Less than 1.2 units of progress in 1.5 seconds counts as stuck and turns off the fear of
        // monsters for the next 1.5 seconds.
        if (Vector2.Distance(hero, _cameFrom) < 1.2f)
            _breakOut = 1.5f;
        (_lookBack, _cameFrom) = (0, hero);
    }

    private float Score(Vector2 hero, Vector2 way, Vector2 goal)
    {
        var score = Vector2.Dot(way, _last) * 0.3f; // no trembling
        // Only the nearest obstacle counts, and more the closer it is: a wall at 0.5 costs 7
        // points, one at 2.5 costs 3.
        for (var ahead = 0.5f; ahead <= 2.5f; ahead += 0.5f)
            if (_game.CurrentMap.GetTileType(hero + way * ahead) is ETileType.Wall or ETileType.None)
            {
                score -= 8 - ahead * 2;
                break;
            }
        var to = goal - hero;
        // Within one unit the goal no longer pulls. This also keeps a zero vector, which Goal
        // causes by returning the hero's own position, away from Normalize.
        if (to.LengthSquared() > 1)
            score += Vector2.Dot(way, Vector2.Normalize(to)) * 1.5f;
        if (_breakOut > 0)
            return score;
        var next = hero + way;
        foreach (var monster in _game.allMonsters)
        {
            var distance = Vector2.Distance(monster.Position, next) - monster.Radius;
            var room = monster == _game.CurBoss ? 1.5f : 3;
            // The penalty grows with the square of the missing room. A monster 1 unit away costs 2
            // * 2 * 0.7 = 2.8, more than the goal can add, but only 0.6 once the section takes
            // longer than Pace.
            if (distance < room)
                score -= (room - distance) * (room - distance) * (monster == _game.CurBoss ? 4 : _sectionTime > Pace ? 0.15f : 0.7f);
        }
        return score;
    }

    private Vector2 Goal(Vector2 hero)
    {
        // A weapon has to reach what it should hit.
        if (_game.CurBoss is { IsDead: false } boss)
            return Vector2.Distance(hero, boss.Position) > Reach + boss.Radius ? boss.Position : hero;
        if (_game is not Game_Normal { GameState: EGameState.Normal } walk)
            return hero;
        if (_section != walk.CurrentBossZone)
            (_section, _sectionTime) = (walk.CurrentBossZone, 0);
        _sectionTime += Time.Delta;

        var nodes = walk.CurrentMap.Nodes;
        var room = nodes.IndexOf(walk.CurrentMap.GetBossNode(walk.nextBossData.bossType)!);
        var start = walk.nextBossData.bossType == EBossType.FinalBoss && walk.CurrentMap.GetBossNode(EBossType.MidBoss1) is { } mid ? nodes.IndexOf(mid) : 0;
        // The node where the hero should be by now. With start 10, room 50 and half of Pace gone,
        // it is 10 + 20 = 30.
        var due = start + (int)((room - start) * Math.Min(1, _sectionTime / Pace));
        // The last step of the way that can be seen from here, but none behind a corner.
        var here = NearestInSight(nodes, hero);
        // The schedule may call the hero back by one node at most, and never past the boss room.
        due = Math.Clamp(due, Math.Max(0, here - 1), room);
        // Tries the farthest node first, up to four ahead, and takes the first one in sight.
        for (var i = Math.Min(due, here + 4); i > here; i--)
            if (Sees(hero, nodes[i].position))
                return nodes[i].position;
        return nodes[Math.Min(here, due)].position;
    }

    private int NearestInSight(List<MapNode> nodes, Vector2 hero)
    {
        var (best, nearest) = (0, float.MaxValue);
        // Sees comes last because it samples the map, which is needed only for nodes closer than
        // the best so far. If none qualifies, the result is node 0.
        for (var i = 0; i < nodes.Count; i++)
            if (Vector2.Distance(nodes[i].position, hero) is var distance && distance < nearest && distance < 15 && Sees(hero, nodes[i].position))
                (best, nearest) = (i, distance);
        return best;
    }

    private bool Sees(Vector2 from, Vector2 to)
    {
        // Samples lie less than half a unit apart: a distance of 3 gives 7 steps. The added 1 also
        // prevents a division by zero when both points are equal.
        var steps = (int)(Vector2.Distance(from, to) * 2) + 1;
        for (var i = 1; i <= steps; i++)
            if (_game.CurrentMap.GetTileType(Vector2.Lerp(from, to, (float)i / steps)) is ETileType.Wall or ETileType.None)
                return false;
        return true;
    }
}
