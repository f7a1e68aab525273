using System.Numerics;

namespace HVT;

/// <summary>Creates damage areas from one row of the projectile table.</summary>
public sealed class MonsterAction_DOTGround
{
    private Action<DOTGround>? _onAreaDestroyed;

    /// <summary>The latest damage area. Null after it was destroyed.</summary>
    public DOTGround? dot { get; private set; }

    public DamageTargetAffector damageAffector = null!;
    public float scale = 1;
    public int key;

    public DOTGround Activate(Damageable owner) => SetUpArea(Table.Projectile[key].CreateDot(owner.Object), owner);

    public DOTGround ActivateFlame(Damageable owner)
    {
        var flame = SetUpArea(Table.Projectile[key].CreateDotFlame(owner.Object), owner);
        flame.Object.LocalScale = new Vector2(scale);
        return flame;
    }

    private DOTGround SetUpArea(DOTGround area, Damageable owner)
    {
        damageAffector.Initialize(owner, null);
        area.Affector = damageAffector;
        (owner as MonsterController)?.DelayReuse(area.affectTime);
        area.onDestroy += _onAreaDestroyed ??= OnAreaDestroyed;
        return dot = area;
    }

    private void OnAreaDestroyed(DOTGround area)
    {
        area.onDestroy -= _onAreaDestroyed; // unsubscribe, because the pooled area will be reused
        if (dot == area)
            dot = null;
    }
}

/// <summary>Damages all enemies in a circle, once.</summary>
public sealed class MonsterAction_DamageRange
{
    public DamageRangeAffector damageAffector = null!;

    public void Setup(float damageRate, float radius, Template? hitEffect) =>
        (damageAffector.DamageRate, damageAffector.Radius, damageAffector.effect) = (damageRate, radius, hitEffect);

    public void Activate(MonsterController monster, Vector2 position)
    {
        damageAffector.Initialize(monster, null);
        damageAffector.Affect(position);
    }
}

/// <summary>Creates an object from a template, e.g. a warning on the ground.</summary>
public class MonsterAction_SpawnObject
{
    public Template? targetTemplate;
    public float range = 1; // scale of the created object
    public float destroyAfterTime; // seconds; 0 = never

    public virtual SceneObject? Activate(MonsterController monster, Vector2 position)
    {
        if (targetTemplate is null)
            return null;
        var spawnedObject = PoolManager.Instance.PopGameObject(targetTemplate, position);
        spawnedObject.LocalScale = new Vector2(range);
        if (destroyAfterTime > 0)
            ResourceManager.DestroyAfterTime(spawnedObject, destroyAfterTime);
        return spawnedObject;
    }
}

/// <summary>Summons monsters around a monster and links them to this summoner.</summary>
public sealed class MonsterAction_SummonMonster
{
    private const string GLOBAL_SUMMON_EFFECT_PATH = "Effect/Monster_Skills/fx_mon_spawn_00";

    private readonly List<MonsterController> _summonedMonsters = [];

    public int monsterKey;
    public int monsterCount;
    public bool linkDamage;
    public bool linkDie;
    public MonsterLink_Die.EDieAction dieAction;
    public float m_spawnDist;

    public void Activate(MonsterController monster)
    {
        if (monster.m_linker is not { } linker)
        {
            linker = new MonsterLinker(monster);
            if (linkDamage)
                linker.AddLink(new MonsterLink_Damage());
            if (linkDie)
                linker.AddLink(new MonsterLink_Die { DieAction = dieAction });
        }
        _summonedMonsters.Clear();
        _summonedMonsters.AddRange(Game.Current.TrySpawnMonsters(monsterKey, monster.Level, monsterCount, monster.Position, new PositionGetter_RandomPoint(m_spawnDist)));
        foreach (var summonedMonster in _summonedMonsters)
            if (Effects.Play(GLOBAL_SUMMON_EFFECT_PATH, summonedMonster.Position) is { } effect)
                effect.LocalScale = new Vector2(summonedMonster.Radius);
        linker.RegisterMonsters(_summonedMonsters);
    }
}
