using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Base of rush attacks: the monster runs straight toward the hero. A wall stops it.</summary>
public abstract class MonsterSkillBase_Rush : MonsterSkillBase
{
    protected int rushCount = 1;
    protected float duration = 1.9f; // seconds per rush

    protected MonsterAction_MoveLinear action_move { get; } = new();

    protected MonsterSkillPhases Phases { get; private set; } = null!;

    protected override void Configure(MonsterSkillInfo row) =>
        (duration, rushCount, action_move.distance) = (row.duration_time.ToTime(), row.param1, row.GetRange(Level) * 0.01f);

    public override void SetActivator(Damageable user)
    {
        base.SetActivator(user);
        var fixedPhases = MonsterSkillPhases.CreateWithFixedDurations(new(0, animationName: "rush_multi_start"), new(0, animationName: "rush_multi_move"), new(0));
        Phases = CreatePhases("rush_multi", "move", fixedPhases);
    }

    /// <summary>Returns the end position of a rush toward the hero.</summary>
    protected Vector2 GetRushTarget()
    {
        var offset = Player.Position - Monster.Position;
        return Monster.Position + Util.NormalizeOrZero(offset) * action_move.distance;
    }

    /// <summary>Rushes to a position. If a wall is in the way, the monster waits there for the rest of the duration.</summary>
    protected object Rush(Vector2 target)
    {
        SoundController.Instance.PlaySoundByKey(MonsterSkillInfo!.attack_sound);
        var from = Monster.Position;
        var end = PhysicsWorld.LineCast(from, target, Layer.WallLayer, out var wall) ? wall.Point : target;
        Phases.Middle.PlayAnim(activator!);
        action_move.TargetPos = end;
        if (target != from)
            action_move.Activate(Monster, duration * Vector2.Distance(from, end) / Vector2.Distance(from, target));
        return Wait.Seconds(duration);
    }
}

/// <summary>Marks the path before each rush, and repeats the attack while the hero is near.</summary>
public sealed class MonsterSkill_RushMulti : MonsterSkillBase_Rush
{
    private readonly MonsterAction_Guide_Linear action_guide = new();
    private float playerCheckRange = 5;
    private float m_guideTime;

    protected override void Configure(MonsterSkillInfo row)
    {
        base.Configure(row);
        playerCheckRange = row.param2 * 0.01f;
        m_guideTime = row.param3.ToTime();
        action_guide.Setup(LoadTemplate(row.res_1));
        (action_guide.scaleTime, action_guide.registerTargetTime, action_guide.distance) = (0.5f * m_guideTime, 0.9f * m_guideTime, action_move.distance);
    }

    protected override IEnumerator Action()
    {
        for (var i = 0; i < Math.Max(1, rushCount); i++)
        {
            Phases.Start.PlayAnim(activator!);
            action_guide.Activate(Monster);
            yield return Wait.Seconds(action_guide.registerTargetTime);
            var target = GetRushTarget();
            yield return Wait.Seconds(m_guideTime - action_guide.registerTargetTime);
            yield return Rush(target);
            yield return Wait.Seconds(Phases.End.PlayAnim(activator!));
            if (!IsPlayerInRange())
                yield break;
        }
    }

    public override void OnRemoved() => action_guide.Hide();

    private bool IsPlayerInRange() => Vector2.Distance(Monster.Position, Player.Position) < playerCheckRange;
}

/// <summary>Rushes several times without a warning.</summary>
public sealed class MonsterSkill_RushMultiDirect : MonsterSkillBase_Rush
{
    protected override IEnumerator Action()
    {
        for (var i = 0; i < rushCount; i++)
        {
            yield return Wait.Seconds(Phases.Start.PlayAnim(activator!));
            yield return Rush(GetRushTarget());
            yield return Wait.Seconds(Phases.End.PlayAnim(activator!));
        }
    }
}
