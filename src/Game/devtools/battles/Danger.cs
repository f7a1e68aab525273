using System.Numerics;

namespace HVT;

/// <summary>What a player sees coming: bodies, shots, and the marks on the ground that big creatures show.</summary>
internal sealed class Danger(Game game)
{
    private const float View = 7;
    private const float Bite = 0.6f;
    private const float Shy = 1; // beyond its reach a creature still feels near

    private readonly List<Threat> _threats = [];
    private readonly List<(Vector2 From, Vector2 To, float Width)> _lanes = [];
    private readonly List<Collider> _shots = [];

    private readonly record struct Threat(Vector2 Place, Vector2 Speed, float Room, float Weight, float Until);

    public void Look(Vector2 hero)
    {
        _threats.Clear();
        _lanes.Clear();
        foreach (var monster in game.allMonsters)
        {
            var way = hero - monster.Position;
            var distance = way.Length();
            if (distance > View && monster.MonsterType == EMonsterType.Normal)
                continue;
            var (speed, weight, room) = (monster.Movement.MoveSpeed, monster.MonsterType == EMonsterType.Normal ? 1f : 4, monster.Radius + Bite);
            foreach (var skill in monster.Skills)
                if (skill.IsActivating && skill is MonsterSkillBase_Leap)
                    (speed, weight, room) = (0, 8, 2.6f); // comes down right there
                else if (skill.IsActivating && skill is MonsterSkillBase_Rush && distance > 0.1f)
                    _lanes.Add((monster.Position, monster.Position + way / distance * 9, monster.Radius + 0.5f));
            // It walks to where the hero is now and stays around there.
            _threats.Add(new(monster.Position, distance > 0.1f ? way / distance * speed : Vector2.Zero, room, weight, speed > 0 ? distance / speed : 0));
        }
        PhysicsWorld.OverlapCircle(hero, View, Layers.Mask(Layer.MonsterProjectile), _shots, triggers: true);
        foreach (var shot in _shots)
            _threats.Add(new(shot.Object.Position, shot.Object.TryGet<LinearMove>(out var move) ? move.Velocity : Vector2.Zero, 0.7f, 4, float.MaxValue));
    }

    /// <summary>How much it would hurt to stand there in so many seconds.</summary>
    public float At(Vector2 place, float after)
    {
        var sum = 0f;
        foreach (var threat in _threats)
        {
            var gap = Vector2.Distance(threat.Place + threat.Speed * Math.Min(after, threat.Until), place) - threat.Room;
            if (gap < Shy)
                sum += threat.Weight * (gap < 0 ? 1 : 0.3f * (Shy - gap) / Shy);
        }
        foreach (var (from, to, width) in _lanes)
        {
            var lane = to - from;
            var along = Math.Clamp(Vector2.Dot(place - from, lane) / lane.LengthSquared(), 0, 1);
            if (Vector2.Distance(from + lane * along, place) < width)
                sum += 6;
        }
        return sum;
    }
}
