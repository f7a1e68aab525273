/*
 * Each use drops projCount projectiles one after another, at points 3 units from the activator.
 * Action gets the directions from ChooseDirections and starts one ShootProejctile coroutine per
 * point, which lights the ground or, in a wall, only shows a break effect. _directionIndex
 * survives between uses and supplies the first direction of the next one.
 */
using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Sets the ground around the hero on fire, in several directions. With each use, they rotate by 60 degrees.</summary>
public sealed class Skill_FireStatue : CoolTimeSkill, IHasDuration, IHasRange
{
    private const string BreakEffect = "Effect/Etc/Fx_MineBreak";
    private const int DirectionCount = 6;
    private const float radius = 3;
    private const float projInterval = 0.2f;

    private int projCount = 1;
    private int _directionIndex;

    public DOTGroundAffector affector = null!;

    /// <summary>Effect of the projectile that falls from above and sets the ground on fire.</summary>
    public Template shootEff = null!;

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        affector.lifeTime = info.duration_time.ToTime();
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        var level = Info!.GetLevelData(Level);
        affector.damageAffector.Setup(Info, level);
        (projCount, affector.range) = (level.attack_value1, level.attack_value2 * 0.01f);
    }

    /// <summary>
    /// Starts from the duration in the skill data, so a new bonus replaces the previous one instead
    /// of adding to it.
    /// </summary>
    public void ApplyDurationIncrement(float value) => affector.lifeTime = (1 + value) * Info!.duration_time.ToTime();

    public void ApplyRangeIncrement(float value) => affector.RangeIncrement = value;

    protected override IEnumerator Action()
    {
        var directions = ChooseDirections(_directionIndex, projCount);
        _directionIndex = (_directionIndex + 1) % DirectionCount;
        foreach (var direction in directions)
        {
            yield return Wait.Seconds(projInterval);
            // Runs as its own coroutine, so that the fall doesn't delay the next drop. The
            // activator's position is read anew for each drop, so the pattern follows a hero who
            // moves.
            StartCoroutine(ShootProejctile(activator!.Position + Util.AngleToVector(direction * 60f) * radius));
        }
    }

    /// <summary>Selects pairs of opposite directions. Returns their indices (multiples of 60 degrees) in ascending order.</summary>
    public static List<int> ChooseDirections(int first, int count)
    {
        var directions = new List<int>(count);
        for (var next = first; count > 0; count--)
        {
            directions.Add(next);
            var opposite = (next + DirectionCount / 2) % DirectionCount;
            // If the opposite direction is already taken, the pair is complete and the next pair
            // starts one step further. First 0 and count 4 selects 0, 3, 1, 4, which is returned
            // as 0, 1, 3, 4. A count above 6 repeats directions.
            next = directions.Contains(opposite) ? (opposite + 1) % DirectionCount : opposite;
        }
        directions.Sort();
        return directions;
    }

    private IEnumerator ShootProejctile(Vector2 end)
    {
        // Kept as a handle because the pooled effect may be gone before the end of this method;
        // Get is then null and nothing is destroyed.
        Handle<PoolableGameObject> fallingEffect = PoolManager.Instance.PopGameObject(shootEff, end).Get<PoolableGameObject>();
        yield return Wait.Seconds(0.2f);
        if (!Game.Current.CurrentMap.IsWall(end))
        {
            affector.Affect(end);
            yield break;
        }
        yield return Wait.Seconds(0.1f);
        Effects.Play(BreakEffect, end);
        ResourceManager.Destroy(fallingEffect.Get()?.Object);
    }
}
