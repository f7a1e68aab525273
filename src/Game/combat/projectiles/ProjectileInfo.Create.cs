using System.Numerics;

namespace HVT;

/// <summary>Creates projectiles, damage areas and traps. The caller sets shooter, affector and position.</summary>
public sealed partial class ProjectileInfo
{
    private Action<Projectile>? _onHit;

    public int GetLayer() => alignment switch
    {
        EAlignment.monster => Layers.GetIndex(Layer.MonsterProjectile),
        EAlignment.player => Layers.GetIndex(Layer.PlayerProjectile),
        _ => -1,
    };

    public Projectile CreateProjectile(Vector2 position)
    {
        var instance = InstantiateBaseTemplate("Monsters/Base/" + type switch
        {
            EProjectileType.proj_linear => "projBase_linear",
            EProjectileType.proj_return => "projBase_return",
            EProjectileType.proj_destination => "projBase_destination",
            EProjectileType.proj_spin => "projBase_spin",
            EProjectileType.proj_linear_reflect => "projBase_reflect",
            EProjectileType.proj_linear_reflect_mon => "projBase_reflect_mon",
            EProjectileType.proj_linear_reflect_diagonal => "projBase_reflect_diagonal",
            EProjectileType.proj_guided => "projBase_guided",
            _ => throw CreateTypeError("flying projectile"),
        }, position);
        var projectile = instance.Get<Projectile>()!;
        projectile.SetRenderer(InstantiateVisual(instance));
        projectile.PierceCount = pierce;
        projectile.DestroyOnHitWall = destroy_hit_wall;

        var mover = projectile.mover;
        mover.rotate = rotate_forward;
        if (mover is BoomerangMove boomerang)
            (boomerang.lifetime, boomerang.distance) = (lifetime.ToTime(), speed * 0.01f);
        else
            mover.Speed = type == EProjectileType.proj_spin ? speed : speed * 0.01f;
        if (instance.Get<DestroyOnBounce>() is { } bounceLimit)
            bounceLimit.destroyOnBounce = destroy_bounce > 0 ? destroy_bounce : 99999999;

        projectile.onHit += _onHit ??= OnHit;
        SoundController.Instance.PlaySoundByKey(shoot_sound);
        return projectile;
    }

    public void OnHit(Projectile projectile) => SoundController.Instance.PlaySoundByKey(hit_sound);

    /// <summary>
    /// Creates a damage area as a child of <paramref name="parent"/>. If <c>global</c> is set, the area has no parent,
    /// and the caller has to set its position.
    /// </summary>
    public DOTGround CreateDot(SceneObject parent)
    {
        var instance = InstantiateBaseTemplate("Monsters/Base/dotBase", Vector2.Zero, global ? null : parent);
        var ground = instance.Get<DOTGround>()!;
        ground.SetRenderer(InstantiateVisual(instance));
        return SetUpArea(ground);
    }

    /// <summary>Creates a damage area from the template at <see cref="resource_path"/>. The caller has to set its size.</summary>
    public DOTGround CreateDotFlame(SceneObject parent)
    {
        var instance = global ? ResourceManager.Instantiate(resource_path, Vector2.Zero) : ResourceManager.Instantiate(resource_path, Vector2.Zero, parent);
        instance.Layer = GetLayer();
        return SetUpArea(instance.Get<DOTGround>() ?? throw new InvalidOperationException($"projectile {key_number}, resource_path: \"{resource_path}\" has no {nameof(DOTGround)}."));
    }

    /// <summary>Creates a trap.</summary>
    public SceneObject CreateObject()
    {
        var instance = InstantiateBaseTemplate("Monsters/Base/" + type switch
        {
            EProjectileType.trigger_mine => "triggerBase_mine",
            EProjectileType.trigger_thorn => "triggerBase_thorn",
            _ => throw CreateTypeError("trap"),
        }, Vector2.Zero);
        var trap = instance.Get<Triggerable>()!;
        trap.SetRenderer(InstantiateVisual(instance));
        trap.TriggerTime = trigger_time.ToTime();
        if (eff_path.Length > 0)
            trap.TriggerEffectTemplate = ResourceManager.LoadAsset<Template>(eff_path);
        SoundController.Instance.PlaySoundByKey(shoot_sound);
        return instance;
    }

    private SceneObject InstantiateBaseTemplate(string path, Vector2 position, SceneObject? parent = null)
    {
        var instance = ResourceManager.Instantiate(path, position, parent);
        instance.Layer = GetLayer();
        instance.LocalRotation = 0;
        instance.LocalScale = new Vector2(scale * 0.01f * 2);
        return instance;
    }

    private SceneObject InstantiateVisual(SceneObject parent) => ResourceManager.Instantiate(resource_path, Vector2.Zero, parent);

    private DOTGround SetUpArea(DOTGround area)
    {
        area.Setup(attack_interval.ToTime(), lifetime.ToTime());
        SoundController.Instance.PlaySoundByKey(shoot_sound);
        return area;
    }

    private InvalidOperationException CreateTypeError(string expectedType) => new($"projectile {key_number}: the type {type} is not a {expectedType}.");
}
