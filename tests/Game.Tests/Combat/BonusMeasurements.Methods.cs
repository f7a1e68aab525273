using System.Collections;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

// The methods that take the measurements.
public sealed partial class BonusMeasurements
{
    // ---- damage dealt by the hero

    private float MeasureDamage(EMonsterType type, bool weapon = false) => HitMonster(30, type, weapon).Min();

    private float MeasureCriticalDamage()
    {
        var damages = HitSilentTarget(1000);
        return 100 * damages.Max() / damages.Min();
    }

    private float MeasureCriticalChance()
    {
        var damages = HitSilentTarget(4 * TrialCount);
        var minDamage = damages.Min();
        return 100f * damages.Count(it => it > minDamage) / damages.Count;
    }

    /// <summary>Hits a target without effects and sounds, which is fast enough for thousands of hits.</summary>
    private List<float> HitSilentTarget(int count)
    {
        var (target, damages) = (new SceneObject("post").Add<SilentTarget>(), new List<float>(count));
        target.MaxHp = int.MaxValue;
        target.onDamaged += (_, damage) => damages.Add(damage);
        for (; count > 0; count--)
        {
            target.Hp = target.MaxHp;
            Game.Attack(Hero, target, new SkillDamageData(1000));
        }
        target.Object.DestroyNow();
        return damages;
    }

    private List<float> HitMonster(int count, EMonsterType type, bool weapon)
    {
        var (target, damages) = (SpawnMonster(type), new List<float>(count));
        _weaponAffector.Initialize(Hero, weapon ? GetWeaponSkill() : null);
        target.onDamaged += Add;
        for (; count > 0; count--)
        {
            target.Hp = target.MaxHp;
            _weaponAffector.Affect(target);
        }
        target.onDamaged -= Add;
        return damages;

        void Add(Damageable _, int damage) => damages.Add(damage);
    }

    private float MeasureInstantKillChance()
    {
        _weaponAffector.Initialize(Hero, GetWeaponSkill());
        var (killCount, target) = (0, SpawnMonster());
        for (var i = 0; i < TrialCount; i++)
        {
            target.Hp = target.MaxHp;
            _weaponAffector.Affect(target);
            if (!target.IsDead)
                continue;
            killCount++;
            _monsters.Clear();
            target = SpawnMonster();
        }
        return 100f * killCount / TrialCount;
    }

    private float MeasureKnockback()
    {
        var target = _arena.SpawnDummy(2, hp: int.MaxValue);
        _weaponAffector.Initialize(Hero, GetWeaponSkill());
        _weaponAffector.Affect(target);
        HeadlessHost.RunFor(0.6f);
        var distance = target.Position.X - _arena.Center.X - 2;
        target.RemoveDirectly();
        return distance;
    }

    private float CountShotsPerVolley()
    {
        var hits = 0;
        MonsterController[] targets = [_arena.SpawnDummy(3, hp: int.MaxValue), _arena.SpawnDummy(-3, hp: int.MaxValue)];
        foreach (var target in targets)
            target.onDamaged += (_, _) => hits++;
        var skill = SkillFactory.CreateNewSkill(Table.Skill[Pistol])!;
        Hero.EquipSkill(skill);
        HeadlessHost.RunFor(1.8f); // a single volley: the next one follows after two cooldowns
        Hero.UnEquipSkill(skill);
        skill.Destroy();
        foreach (var target in targets)
            target.RemoveDirectly();
        return hits;
    }

    private Skill GetWeaponSkill() => _whip ??= SkillFactory.CreateNewSkill(Table.Skill[Whip])!;

    private Skill? _whip;

    // ---- damage taken by the hero, and healing

    private void OnHeroHit(AttackResultData hit) => _lastDamageTaken = hit.damage;

    /// <summary>Damage taken, in percent of the monster's damage.</summary>
    private float MeasureDamageTaken(EMonsterType type, EDamageTagFlag tag = EDamageTagFlag.None)
    {
        var monster = SpawnMonster(type);
        Hero.Hp = Hero.MaxHp;
        Game.Attack(monster, Hero, new SkillDamageData(1, damageTag: tag));
        Hero.Hp = Hero.MaxHp;
        return _lastDamageTaken;
    }

    private float MeasureMagneticFieldDamage()
    {
        Hero.Hp = Hero.MaxHp;
        AilmentInvoker.AddAilment<Magnetic>(Hero, new(0, 200, float.MaxValue, null));
        HeadlessHost.RunFor(0.6f);
        Hero.Object.Get<Magnetic>()!.RemoveApplication();
        return _lastDamageTaken;
    }

    private float MeasureHealing(Action heal, float health)
    {
        Hero.MaxHp = 10_000_000;
        var before = Hero.Hp = (int)(health * Hero.MaxHp);
        heal();
        var healed = Hero.Hp - before;
        Hero.MaxHp = Hero.Hp = Hero.Cache.MaxHp;
        return healed;
    }

    private void UsePotion() => ((IngamePickUpObject)Game.CreateIngameObject(Table.Item[Potion], Hero.Position)).ForcePickUp();

    private static void UseStew() => SkillFactory.CreateNewSkill(Table.Skill[Stew])!.Destroy();

    private void HealWithDrone()
    {
        var drone = new SceneObject("drone").Add<HealAffector>();
        drone.Initialize(Hero, null);
        drone.Affect(Hero);
        drone.Object.DestroyNow();
    }

    private float MeasureRegeneration()
    {
        var before = Hero.Hp = Hero.MaxHp / 2;
        HeadlessHost.RunFor(5);
        var gained = Hero.Hp - before;
        Hero.Hp = Hero.MaxHp;
        return 100f * gained / Hero.MaxHp;
    }

    private float MeasureLevelUpHealing()
    {
        (IngamePlayer.CurrentRun.level.level, IngamePlayer.CurrentRun.level.exp) = (1, 0);
        Hero.Hp = 1;
        Game.AddExp(Game.Level.ExpToLevelUp);
        var gained = Hero.Hp - 1;
        Hero.Hp = Hero.MaxHp;
        return 100f * gained / Hero.MaxHp;
    }

    private float MeasureSpeed(float health)
    {
        Hero.Hp = (int)(health * Hero.MaxHp);
        HeadlessHost.RunFrames(1);
        var speed = Hero.Movement.MoveSpeed;
        Hero.Hp = Hero.MaxHp;
        HeadlessHost.RunFrames(1);
        return speed;
    }

    // ---- experience, gold and the start of a battle

    private float MeasureExperience()
    {
        var record = IngamePlayer.CurrentRun.level;
        (record.level, record.exp) = (1, 0);
        Game.AddExp(10_000);
        return Game.Level.CalcExpToLevelUp(1, record.level) + record.exp;
    }

    private float MeasureGold()
    {
        var before = Game.Stage.RewardGold;
        Game.AddReward_Gold(10_000);
        return Game.Stage.RewardGold - before;
    }

    /// <summary>
    /// The average skill level at the start of a battle: of the weapon's skill, or of all other attack skills together.
    /// </summary>
    private float MeasureStartingLevels(bool weapon)
    {
        const int Runs = 30;
        var (record, levels) = (IngamePlayer.CurrentRun.skill, 0);
        for (var i = 0; i < Runs; i++)
        {
            IngamePlayer.CurrentRun.skill = new();
            var skills = new IngameSkill();
            skills.Init();
            levels += skills.AttackSkills.Where(it => (it.Info.acquire_type == ESkillAcquireType.weapon) == weapon && skills.IsAvailable(it.Info)).Sum(static it => it.Level);
        }
        IngamePlayer.CurrentRun.skill = record;
        return (float)levels / Runs;
    }

    /// <summary>How often a skill of this kind is drawn for the skill selection, relative to an ordinary attack skill.</summary>
    private static float MeasureDrawRate(Func<SkillInfo, bool> kind)
    {
        List<SkillLearnData> skills = [new(Table.Skill.Values.First(kind), 1), new(Table.Skill.Values.First(static row => row.skill_type == ESkillCategory.attack), 1)];
        var drawCount = Enumerable.Range(0, TrialCount).Count(_ => IngameSkill.SelectRandom(skills) == skills[0]);
        return (float)drawCount / (TrialCount - drawCount);
    }

    /// <summary>Always spawns a new monster, because stage buffs don't change the health and speed of existing ones.</summary>
    private MonsterController SpawnMonster() => SpawnMonster(EMonsterType.Normal);

    private MonsterController SpawnMonster(EMonsterType type)
    {
        if (_monsters.Remove(type, out var old) && !old.IsDead)
            old.RemoveDirectly();
        return _monsters[type] = _arena.Spawn(new MonsterInfo { type = type, hp = 1_000_000_000, dmg = 100, move_speed = 100, attack_type = EAttackType.none }, 5, 2 * (int)type);
    }

    private sealed class SilentTarget : Damageable;

    /// <summary>Records the bonuses that the hero passes on to his skills.</summary>
    private sealed class BonusRecorder : CoolTimeSkill, IHasDuration, IHasSpeed, IBulletScale, IHasRange
    {
        public float Duration { get; private set; }

        public float Speed { get; private set; }

        public float Scale { get; private set; }

        public float Range { get; private set; }

        public void ApplyDurationIncrement(float value) => Duration = value;

        public void ApplySpeedIncrement(float value) => Speed = value;

        public void ApplyScaleIncrement(float value) => Scale = value;

        public void ApplyRangeIncrement(float value) => Range = value;

        protected override IEnumerator Action()
        {
            yield break;
        }
    }
}
