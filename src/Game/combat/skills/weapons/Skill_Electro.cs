using System.Collections;

namespace HVT;

/// <summary>An electric field around the hero.</summary>
public sealed class Skill_Electro : SkillBase_DotGround;

/// <summary>Plays sparks at random positions in the damage area.</summary>
public sealed class Fx_Electro : Component
{
    private CircleCollider col = null!;

    public Particles electric = null!;
    public float rate = 4; // sparks per second

    protected override void OnCreate() => col = Object.GetInParents<CircleCollider>()!;

    protected override void OnEnable() => StartCoroutine(PlaySparks());

    private IEnumerator PlaySparks()
    {
        // Don't use GlobalRandom here: effects would change the random numbers of the battle, which has to be reproducible.
        var interval = 1 / rate;
        yield return Wait.Seconds(interval * Random.Shared.NextSingle());
        while (true)
        {
            Spark();
            yield return Wait.Seconds(interval * (0.8f + 0.4f * Random.Shared.NextSingle()));
        }
    }

    private void Spark()
    {
        var scale = MathF.Abs(col.Object.WorldScale.X);
        var (minDistance, maxDistance) = (scale * 0.7f, scale * (col.Radius * 0.9f - 0.15f));
        var angle = Random.Shared.NextSingle() * 360;
        electric.Object.Position = col.Object.Position + Util.AngleToVector(angle) * (minDistance + (maxDistance - minDistance) * Random.Shared.NextSingle());
        electric.Play();
    }
}
