using System.Numerics;

namespace HVT;

/// <summary>What a hit is worth, as its number shows it.</summary>
public readonly record struct DamgeTextData(int damage, bool crit);

/// <summary>Numbers, bars and arrows that live among the fighters.</summary>
public sealed class Canvas_IngameWorld : SingletonMono<Canvas_IngameWorld>
{
    private const float Aside = 0.8f; // units that a number drifts away from the hero
    private const int MostNumbers = 24; // more at once nobody reads, and they hide the fight
    private const int MostWithCritical = 30;

    private GameObjectPool _normal = null!;
    private GameObjectPool _critical = null!;
    private GameObjectPool _hero = null!;

    public HealthBar healthBar = null!;
    public SceneObject healthBars = null!;
    public DamageText damageText = null!;
    public DamageText damageText_Critical = null!;
    public DamageText damageText_Hero = null!;
    public SceneObject damageTexts = null!;
    public IngamePositionGuideArrow bossRoomArrow = null!;

    protected override void OnAwake()
    {
        _normal = new GameObjectPool(damageText.Object, damageTexts, 30);
        _critical = new GameObjectPool(damageText_Critical.Object, damageTexts, 10);
        _hero = new GameObjectPool(damageText_Hero.Object, damageTexts, 10);
    }

    public HealthBar CreateHealthBar() => Template.Copy(healthBar.Object, healthBars).Get<HealthBar>()!;

    /// <param name="rndRange">The number may appear that far from the place.</param>
    /// <param name="scale">0.6 to 1: weak hits have smaller numbers.</param>
    public void CreateDamageText(Vector2 place, DamgeTextData data, float rndRange, float scale) =>
        Create(data.crit ? _critical : _normal, place, data, rndRange, scale);

    public void CreatePlayerDamageText(Vector2 place, DamgeTextData data, float rndRange) => Create(_hero, place, data, rndRange, 1);

    private static void Create(GameObjectPool pool, Vector2 place, DamgeTextData data, float rndRange, float scale)
    {
        var camera = IngameManager.Instance.Cam;
        if (!GameSettings.ShowDamage
            || DamageText.Shown >= (data.crit ? MostWithCritical : MostNumbers)
            || Vector2.Clamp(place, camera.GetMin(), camera.GetMax()) != place)
            return;
        // not the battle's own dice: whether numbers show must not change a fight
        var (sin, cos) = MathF.SinCos(Random.Shared.NextSingle() * MathF.Tau);
        var aside = new Vector2(cos, sin) * (rndRange * MathF.Sqrt(Random.Shared.NextSingle()));
        var text = pool.PopItem(place + aside).Get<DamageText>()!;
        text.Scale = scale;
        if (Game.Current.CurPlayer is { } hero && place - hero.Position is var way && way.LengthSquared() > 0.01f)
            text.Drift = Vector2.Normalize(way) * Aside;
        text.Setup(data.damage);
    }
}
