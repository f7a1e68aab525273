using System.Numerics;

namespace HVT;

/// <summary>Movement other than walking: knockback, charges and teleports. Walls block it.</summary>
public partial class MonsterController
{
    private readonly List<Push> _pushes = [];
    private (Vector2 Target, Vector2 Velocity, float Left) _slide;
    private bool m_isKnockback;

    private struct Push
    {
        public Vector2 To;
        public float Age, Length;
    }

    public void Knockback(Vector2 direction, float force) => Knockback(direction, force, 0.5f);

    /// <summary>Pushes the monster away. Several pushes add up.</summary>
    public virtual void Knockback(Vector2 direction, float force, float duration)
    {
        if (m_immuneKnockback || _slide.Left > 0)
            return;
        m_isKnockback = true;
        _pushes.Add(new Push { To = Position + Util.Toward(direction) * force, Age = Time.Delta, Length = duration });
    }

    /// <summary>Moves straight to a position. Replaces the previous move, and makes the first step immediately.</summary>
    public void MoveTo(Vector2 target, float speed)
    {
        var way = target - Position;
        _slide = (target, Util.Toward(way) * speed, speed > 0 ? way.Length() / speed : 0);
        view?.LookAt(way);
        Slide(Time.Delta);
    }

    /// <summary>Teleports a monster that is close to the hero to 2 units outside its attack range.</summary>
    public void StandOff()
    {
        var (hero, distance) = (Player.Position, Radius + BiteDistance + 2);
        if (Vector2.Distance(Position, hero) >= distance)
            return;
        var away = Util.SignedAngle(Position - hero);
        foreach (var aside in (ReadOnlySpan<float>)[0, 45, -45, 90, -90, 135, -135, 180])
        {
            var place = hero + Util.AngleToVector(away + aside) * distance;
            if (!Game.Current.IsOpen(place) || Game.Current.GetRay(hero, place) != place)
                continue;
            SetPosition(place);
            return;
        }
    }

    private void MoveByForce(float step)
    {
        if (_slide.Left > 0)
            Slide(step);
        for (var i = 0; i < _pushes.Count; i++)
        {
            var push = _pushes[i];
            if (push.Age >= push.Length)
            {
                m_isKnockback = false;
                _pushes.RemoveAt(i--);
                continue;
            }
            var left = 1 - push.Age / push.Length;
            GoUnlessWall(Position + (push.To - Position) * (1 - left * left));
            push.Age += step;
            _pushes[i] = push;
        }
    }

    private void Slide(float step)
    {
        if (Vector2.Distance(Position, _slide.Target) < _slide.Velocity.Length() * step)
        {
            _slide.Left = 0;
            return;
        }
        _slide.Left -= step;
        GoUnlessWall(Position + _slide.Velocity * step);
    }

    private void GoUnlessWall(Vector2 place)
    {
        if (!Game.Current.CurrentMap.IsWall(place))
            SetPosition(place);
    }
}
