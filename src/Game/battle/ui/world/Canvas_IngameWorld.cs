using System.Numerics;

namespace HVT;

/// <summary>Content of a damage number.</summary>
public readonly record struct DamgeTextData(int damage, bool crit);

/// <summary>UI elements on the battlefield: damage numbers, health bars and the guide arrow.</summary>
public sealed class Canvas_IngameWorld : SingletonMono<Canvas_IngameWorld>
{
    private const float DriftDistance = 0.8f; // units by which damage numbers move away from the hero
    private const int MaxDamageNumbers = 24; // max. damage numbers on screen; more would hide the fight
    private const int MaxDamageNumbersWithCriticals = 30;

    private GameObjectPool _normalDamageTextPool = null!;
    private GameObjectPool _criticalDamageTextPool = null!;
    private GameObjectPool _heroDamageTextPool = null!;

    public HealthBar healthBar = null!;
    public SceneObject healthBars = null!;
    public DamageText damageText = null!;
    public DamageText damageText_Critical = null!;
    public DamageText damageText_Hero = null!;
    public SceneObject damageTexts = null!;
    public IngamePositionGuideArrow bossRoomArrow = null!;

    protected override void OnAwake()
    {
        _normalDamageTextPool = new GameObjectPool(damageText.Object, damageTexts, 30);
        _criticalDamageTextPool = new GameObjectPool(damageText_Critical.Object, damageTexts, 10);
        _heroDamageTextPool = new GameObjectPool(damageText_Hero.Object, damageTexts, 10);
    }

    public HealthBar CreateHealthBar() => Template.Copy(healthBar.Object, healthBars).Get<HealthBar>()!;

    /// <param name="rndRange">Maximum random distance from the position.</param>
    /// <param name="scale">0.6 to 1: weak hits get smaller numbers.</param>
    public void CreateDamageText(Vector2 position, DamgeTextData data, float rndRange, float scale) =>
        Create(data.crit ? _criticalDamageTextPool : _normalDamageTextPool, position, data, rndRange, scale);

    public void CreatePlayerDamageText(Vector2 position, DamgeTextData data, float rndRange) => Create(_heroDamageTextPool, position, data, rndRange, 1);

    private static void Create(GameObjectPool pool, Vector2 position, DamgeTextData data, float rndRange, float scale)
    {
        var camera = IngameManager.Instance.Cam;
        if (!GameSettings.ShowDamage
            || DamageText.VisibleCount >= (data.crit ? MaxDamageNumbersWithCriticals : MaxDamageNumbers)
            || Vector2.Clamp(position, camera.GetMin(), camera.GetMax()) != position)
            return;
        // Don't use the battle's random numbers: the result of a battle must not depend on the setting for damage numbers.
        var (sin, cos) = MathF.SinCos(Random.Shared.NextSingle() * MathF.Tau);
        var randomOffset = new Vector2(cos, sin) * (rndRange * MathF.Sqrt(Random.Shared.NextSingle()));
        var text = pool.PopItem(position + randomOffset).Get<DamageText>()!;
        text.Scale = scale;
        if (Game.Current.CurPlayer is { } hero && position - hero.Position is var offset && offset.LengthSquared() > 0.01f)
            text.DriftOffset = Vector2.Normalize(offset) * DriftDistance;
        text.Setup(data.damage);
    }
}
