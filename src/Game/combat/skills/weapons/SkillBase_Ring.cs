using System.Numerics;

namespace HVT;

/// <summary>Throws on all sides at once, each volley turned anew.</summary>
public abstract class SkillBase_Ring : SkillBase_Shoot
{
    private readonly EndPositionGetter _posGetter = new();

    /// <summary>How far off its shots are aimed; most fly on.</summary>
    protected virtual float Distance => 1;

    protected override void OnCreate()
    {
        base.OnCreate();
        hitAffector ??= Object.GetOrAdd<DamageTargetAffector>();
    }

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        hitAffector?.Setup(Info!, level, EDamageTagFlag.Projectile);
        projCount = level.attack_value1;
    }

    protected override Vector2 CalcEndPos(int index) => Object.Position + _posGetter.GetEndPos(index, projCount) * Distance;
}

/// <summary>Spreads the shots of a volley evenly around a circle.</summary>
public sealed class EndPositionGetter
{
    private float _rndAngle;

    public Vector2 GetEndPos(int index, int projCount)
    {
        if (index == 0)
            _rndAngle = GlobalRandom.Range(0f, 360f);
        return Util.AngleToVector(_rndAngle + (float)index / projCount * 360);
    }
}
