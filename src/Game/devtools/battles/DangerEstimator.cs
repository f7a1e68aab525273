using System.Numerics;

namespace HVT;

/// <summary>Estimates the danger near the hero: from monsters, projectiles, telegraphed attacks and the magnetic field.</summary>
internal sealed class DangerEstimator(Game game)
{
    private const float SightRange = 7;
    private const float MeleeRange = 0.6f;
    private const float SafetyMargin = 1; // extra distance around a monster's range that also counts as dangerous
    private const float MagneticFieldFrontOffset = 2.5f; // distance from the center of a magnetic field segment to its front edge
    private const float PreferredMagneticFieldDistance = 4;

    private readonly List<Threat> _threats = [];
    private readonly List<(Vector2 From, Vector2 To, float Width)> _chargePaths = [];
    private readonly List<Collider> _projectiles = [];
    private readonly List<(Vector2 Min, Vector2 Max)> _magneticFieldAreas = [];

    /// <summary>Whether the magnetic field is close to the hero.</summary>
    public bool IsMagneticFieldNear { get; private set; }

    private readonly record struct Threat(Vector2 Position, Vector2 Velocity, float Radius, float Weight, float MoveTime);

    public void Update(Vector2 heroPosition)
    {
        _threats.Clear();
        _chargePaths.Clear();
        UpdateMagneticField(heroPosition);
        foreach (var monster in game.allMonsters)
        {
            var offset = heroPosition - monster.Position;
            var distance = offset.Length();
            if (distance > SightRange && monster.MonsterType == EMonsterType.Normal)
                continue;
            var (speed, weight, radius) = (monster.Movement.MoveSpeed, monster.MonsterType == EMonsterType.Normal ? 1f : 4, monster.Radius + MeleeRange);
            foreach (var skill in monster.Skills)
                if (skill.IsActivating && skill is MonsterSkillBase_Leap)
                    (speed, weight, radius) = (0, 8, 2.6f); // leap attack: the danger is where the monster lands, right below it
                else if (skill.IsActivating && skill is MonsterSkillBase_Rush && distance > 0.1f)
                    _chargePaths.Add((monster.Position, monster.Position + offset / distance * 9, monster.Radius + 0.5f));
            // Prediction: the monster walks straight to the hero's current position and stops there.
            _threats.Add(new(monster.Position, distance > 0.1f ? offset / distance * speed : Vector2.Zero, radius, weight, speed > 0 ? distance / speed : 0));
        }
        PhysicsWorld.OverlapCircle(heroPosition, SightRange, Layers.GetMask(Layer.MonsterProjectile), _projectiles, includeTriggers: true);
        foreach (var projectile in _projectiles)
        {
            var size = projectile.Bounds.Max.X - projectile.Bounds.Min.X; // the query also finds damage areas, which can be large
            _threats.Add(new(projectile.Object.Position, projectile.Object.TryGet<LinearMove>(out var move) ? move.Velocity : Vector2.Zero, Math.Max(0.7f, size / 2 + 0.3f), 4, float.MaxValue));
        }
    }

    private void UpdateMagneticField(Vector2 heroPosition)
    {
        _magneticFieldAreas.Clear();
        if (game.magneticFieldEnable)
            foreach (var segment in game.CurrentMap.Object.GetOrCreateChildByName("MagneticField").Children)
                _magneticFieldAreas.Add((segment.Position + new Vector2(-35, -11.5f), segment.Position + new Vector2(35, MagneticFieldFrontOffset)));
        IsMagneticFieldNear = _magneticFieldAreas.Exists(area => Vector2.Distance(Vector2.Clamp(heroPosition, area.Min, area.Max), heroPosition) < PreferredMagneticFieldDistance);
    }

    /// <summary>Returns how dangerous a position will be in some seconds.</summary>
    public float GetDanger(Vector2 position, float seconds)
    {
        var sum = 0f;
        foreach (var threat in _threats)
        {
            var gap = Vector2.Distance(threat.Position + threat.Velocity * Math.Min(seconds, threat.MoveTime), position) - threat.Radius;
            if (gap < SafetyMargin)
                sum += threat.Weight * (gap < 0 ? 1 : 0.3f * (SafetyMargin - gap) / SafetyMargin);
        }
        foreach (var (from, to, width) in _chargePaths)
        {
            var lane = to - from;
            var progress = Math.Clamp(Vector2.Dot(position - from, lane) / lane.LengthSquared(), 0, 1);
            if (Vector2.Distance(from + lane * progress, position) < width)
                sum += 6;
        }
        foreach (var (min, max) in _magneticFieldAreas)
            if (position.X > min.X && position.X < max.X && position.Y > min.Y && position.Y < max.Y + 0.5f)
                return sum + 3;
        return sum;
    }
}
