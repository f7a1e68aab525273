using System.Numerics;

namespace HVT;

/// <summary>Movement other than walking: knockback, rush attacks and teleports. Walls stop the monster.</summary>
public partial class MonsterController
{
    private readonly List<Push> _knockbacks = [];
    private (Vector2 Target, Vector2 Velocity, float SecondsLeft) _currentMove;
    private bool m_isKnockback;

    private struct Push
    {
        public Vector2 TargetPosition;
        public float Elapsed, Duration;
    }

    public void Knockback(Vector2 direction, float force) => Knockback(direction, force, 0.5f);

    /// <summary>Pushes the monster away. Simultaneous knockbacks add up.</summary>
    public virtual void Knockback(Vector2 direction, float force, float duration)
    {
        if (m_immuneKnockback || _currentMove.SecondsLeft > 0)
            return;
        m_isKnockback = true;
        _knockbacks.Add(new Push { TargetPosition = Position + Util.NormalizeOrZero(direction) * force, Elapsed = Time.Delta, Duration = duration });
    }

    /// <summary>Moves straight to a position. Replaces the previous move, and makes the first step immediately.</summary>
    public void MoveTo(Vector2 target, float speed)
    {
        var offset = target - Position;
        _currentMove = (target, Util.NormalizeOrZero(offset) * speed, speed > 0 ? offset.Length() / speed : 0);
        view?.LookAt(offset);
        ContinueMove(Time.Delta);
    }

    /// <summary>If the monster is close to the hero, teleports it to 2 units outside its attack range.</summary>
    public void MoveOutOfAttackRange()
    {
        var (hero, distance) = (Player.Position, Radius + MeleeRange + 2);
        if (Vector2.Distance(Position, hero) >= distance)
            return;
        var angle = Util.SignedAngle(Position - hero);
        foreach (var angleOffset in (ReadOnlySpan<float>)[0, 45, -45, 90, -90, 135, -135, 180])
        {
            var place = hero + Util.AngleToVector(angle + angleOffset) * distance;
            if (!Game.Current.IsReachableByHero(place) || Game.Current.GetRay(hero, place) != place)
                continue;
            SetPosition(place);
            return;
        }
    }

    private void UpdateForcedMovement(float step)
    {
        if (_currentMove.SecondsLeft > 0)
            ContinueMove(step);
        for (var i = 0; i < _knockbacks.Count; i++)
        {
            var push = _knockbacks[i];
            if (push.Elapsed >= push.Duration)
            {
                m_isKnockback = false;
                _knockbacks.RemoveAt(i--);
                continue;
            }
            var remainingFraction = 1 - push.Elapsed / push.Duration;
            MoveUnlessBlocked(Position + (push.TargetPosition - Position) * (1 - remainingFraction * remainingFraction));
            push.Elapsed += step;
            _knockbacks[i] = push;
        }
    }

    private void ContinueMove(float step)
    {
        if (Vector2.Distance(Position, _currentMove.Target) < _currentMove.Velocity.Length() * step)
        {
            _currentMove.SecondsLeft = 0;
            return;
        }
        _currentMove.SecondsLeft -= step;
        MoveUnlessBlocked(Position + _currentMove.Velocity * step);
    }

    private void MoveUnlessBlocked(Vector2 position)
    {
        if (!Game.Current.CurrentMap.IsWall(position))
            SetPosition(position);
    }
}
