using System.Collections;
using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

/// <param name="Take">The same each time, as long as nothing has changed.</param>
/// <param name="Share">The change is told as a share of what was there before, else in points.</param>
public sealed record Measure(Func<float> Take, bool Share);

/// <summary>What the game's English words mean on a battlefield.</summary>
public sealed class Measures
{
    private const int Many = 5000; // throws of dice
    private const int Potion = 110005, Stew = 63001, Whip = 61001, Pistol = 61002;

    private readonly Arena _arena;
    private readonly Sensor _sensor = new SceneObject("sensor").Add<Sensor>();
    private readonly DamageTargetAffector _weapon;
    private readonly Dictionary<EMonsterType, MonsterController> _creatures = [];
    private readonly (string Words, float Slack, Measure[] Measures)[] _dictionary;
    private float _hurt; // what the hero took last, before rounding

    public Measures(Arena arena)
    {
        _arena = arena;
        foreach (var piece in Player.Equipment.EquippedItems)
            piece.Equipment.AllTraits.Clear(); // each bonus is measured alone
        HVT.Game.HeroStruck += Note;
        _sensor.Setup(new SkillInfo { cool_time = 1000 });
        _arena.Hero.EquipSkill(_sensor);
        _weapon = new SceneObject("blade").Add<DamageTargetAffector>();
        _weapon.DamageRate = 1000;

        // Where dice decide, the slack is wider.
        _dictionary =
        [
            ("Damage +#%", 0, [Share(() => Strike(EMonsterType.Normal))]),
            ("Damage +#", 0, [Points(() => Strike(EMonsterType.Normal) / 1000)]),
            ("Damage to bosses +#%", 0, [Share(() => Strike(EMonsterType.Boss))]),
            ("Weapon damage +#%", 0, [Share(() => Strike(EMonsterType.Normal, weapon: true))]),
            ("Weapon knockback +#%", 0, [Share(Push)]),
            ("Weapon shots per volley +#", 0, [Points(Volley)]),
            ("#% chance to fell common creatures", 0.7f, [Points(Felled)]),
            ("Critical chance +#%", 0.5f, [Points(Criticals)]),
            ("Critical damage +#%", 0, [Points(CriticalDamage)]),
            ("Max health +#%", 0, [Share(() => Hero.MaxHp)]),
            ("Max health +#", 0, [Points(() => Hero.MaxHp)]),
            ("Defence +#%", 0, [Points(() => -Suffer(EMonsterType.Normal))]),
            ("Damage taken -#%", 0, [Points(() => Suffer(EMonsterType.Normal))]),
            ("Damage from bosses -#%", 0, [Share(() => Suffer(EMonsterType.Boss))]),
            ("Damage from traps -#%", 0, [Share(() => Suffer(EMonsterType.Obstacle))]),
            ("Damage from projectiles -#%", 0, [Share(() => Suffer(EMonsterType.Normal, EDamageTagFlag.Projectile))]),
            ("Damage from the Gloom -#%", 0, [Share(Gloom)]),
            ("Healing +#%", 0, [Share(() => Heal(Drink, 0.3f)), Share(() => Heal(Eat, 0.3f)), Share(() => Heal(Mend, 0.3f))]),
            ("Healing +#% below 25% health", 0, [Share(() => Heal(Drink, 0.2f)), Share(() => Heal(Eat, 0.2f)), Share(() => Heal(Mend, 0.2f))]),
            ("Health restored every 5 s +#%", 0.05f, [Points(Rest)]),
            ("Level-ups in battle heal #%", 0, [Points(Grow)]),
            ("Movement speed +#%", 0, [Share(() => Speed(1))]),
            ("Speed +#% below 25% health", 0, [Share(() => Speed(0.2f))]),
            ("Pick-up range +#%", 0, [Share(() => Hero.collect!.col!.Radius)]),
            ("Experience +#%", 0, [Share(Learn)]),
            ("Experience in battle +#%", 0, [Share(Learn)]),
            ("Gold +#%", 0, [Share(Earn)]),
            ("Gold in battle +#%", 0, [Share(Earn)]),
            ("Skill cooldown -#%", 0, [Share(() => _sensor.CoolTime)]),
            ("Skill duration +#%", 0, [Points(() => 100 * _sensor.Duration)]),
            ("Projectile speed +#%", 0, [Points(() => 100 * _sensor.Speed)]),
            ("Projectile size +#%", 0, [Points(() => 100 * _sensor.Scale)]),
            ("Blows, blasts and beams reach #% further", 0, [Points(() => 100 * _sensor.Range)]),
            ("Random attack skills at start +#", 0, [Points(() => Begin(false))]),
            ("Weapon skill level at start +#", 0, [Points(() => Begin(true))]),
            ("A skill nobody else has", 0, [Points(() => Game.Skill.GetCurrentGameAvailableSkills().Count(static row => row.acquire_type == ESkillAcquireType.character))]),
            ("Creatures have #% more health.", 0, [Share(() => Creature().MaxHp)]),
            ("Creatures have #% less health.", 0, [Share(() => Creature().MaxHp)]),
            ("Creatures deal #% more damage.", 0, [Share(() => Suffer(EMonsterType.Normal))]),
            ("Creatures deal #% less damage.", 0, [Share(() => Suffer(EMonsterType.Normal))]),
            ("Creatures have #% more health and damage.", 0, [Share(() => Creature().MaxHp), Share(() => Suffer(EMonsterType.Normal))]),
            ("Creatures have #% less health and damage.", 0, [Share(() => Creature().MaxHp), Share(() => Suffer(EMonsterType.Normal))]),
            ("Creatures are #% faster.", 0, [Share(() => Creature().Movement.MoveSpeed)]),
            ("Creatures are #% slower.", 0, [Share(() => Creature().Movement.MoveSpeed)]),
            ("Traps deal #% more damage.", 0, [Share(() => Suffer(EMonsterType.Obstacle))]),
            ("You gain #% less experience.", 0, [Share(Learn)]),
            ("You gain #% more experience.", 0, [Share(Learn)]),
            ("Passive skills turn up #% more often.", 8, [Share(() => Odds(static row => row.skill_type == ESkillCategory.buff))]),
            ("Your weapon skill turns up twice as often.", 12, [Share(() => Odds(static row => row.acquire_type == ESkillAcquireType.weapon))]),
        ];
    }

    /// <summary>Who fights.</summary>
    public int HeroKey { get; set; } = 30001;

    private PC Hero => _arena.Hero;

    private HVT.Game Game => _arena.Game;

    public void End() => HVT.Game.HeroStruck -= Note;

    /// <summary>What a text promises: what to measure, the change that it names, and how far off the dice may be.</summary>
    public IEnumerable<(Measure Measure, float Change, float Slack)> Of(string text)
    {
        foreach (var (words, slack, measures) in _dictionary)
        {
            var match = Regex.Match(text, $"^{Regex.Escape(words).Replace("\\#", "([0-9.]+)")}$");
            if (!match.Success)
                continue;
            var change = match.Groups.Count > 1 ? float.Parse(match.Groups[1].Value, CultureInfo.InvariantCulture) : words.Contains("twice") ? 100 : 1;
            if (words.Contains("-#") || words.Contains(" less ") || words.Contains("slower"))
                change = -change;
            foreach (var measure in measures)
                yield return (measure, change, slack + 0.1f);
        }
    }

    /// <summary>The hero comes anew, with all that the account has made of him.</summary>
    public void Enter()
    {
        var cache = new IngameCharacterCache(new IngamePcData { chrKey = HeroKey, hp = int.MaxValue, isMain = true });
        Game.Character.PcCaches.Clear();
        Game.Character.PcCaches.Add(cache);
        Hero.Init(cache);
    }

    private static Measure Share(Func<float> take) => new(Same(take), true);

    private static Measure Points(Func<float> take) => new(Same(take), false);

    private static Func<float> Same(Func<float> take) => () =>
    {
        GlobalRandom.Seed(1);
        return take();
    };

    // ---- the hero strikes

    private float Strike(EMonsterType type, bool weapon = false) => Blows(30, type, weapon).Min();

    private float CriticalDamage()
    {
        var blows = StrikePost(1000);
        return 100 * blows.Max() / blows.Min();
    }

    private float Criticals()
    {
        var blows = StrikePost(4 * Many);
        var least = blows.Min();
        return 100f * blows.Count(it => it > least) / blows.Count;
    }

    /// <summary>Nothing sparks or sounds there, so it may be struck very often.</summary>
    private List<float> StrikePost(int count)
    {
        var (post, blows) = (new SceneObject("post").Add<Post>(), new List<float>(count));
        post.MaxHp = int.MaxValue;
        post.onDamaged += (_, damage) => blows.Add(damage);
        for (; count > 0; count--)
        {
            post.Hp = post.MaxHp;
            Game.Attack(Hero, post, new SkillDamageData(1000));
        }
        post.Object.DestroyNow();
        return blows;
    }

    private List<float> Blows(int count, EMonsterType type, bool weapon)
    {
        var (target, blows) = (Creature(type), new List<float>(count));
        _weapon.Initialize(Hero, weapon ? WeaponSkill() : null);
        target.onDamaged += Add;
        for (; count > 0; count--)
        {
            target.Hp = target.MaxHp;
            _weapon.Affect(target);
        }
        target.onDamaged -= Add;
        return blows;

        void Add(Damageable _, int damage) => blows.Add(damage);
    }

    private float Felled()
    {
        _weapon.Initialize(Hero, WeaponSkill());
        var (felled, target) = (0, Creature());
        for (var i = 0; i < Many; i++)
        {
            target.Hp = target.MaxHp;
            _weapon.Affect(target);
            if (!target.IsDead)
                continue;
            felled++;
            _creatures.Clear();
            target = Creature();
        }
        return 100f * felled / Many;
    }

    private float Push()
    {
        var target = _arena.Dummy(2, hp: int.MaxValue);
        _weapon.Initialize(Hero, WeaponSkill());
        _weapon.Affect(target);
        HeadlessHost.Run(0.6f);
        var way = target.Position.X - _arena.Center.X - 2;
        target.RemoveDirectly();
        return way;
    }

    private float Volley()
    {
        var hits = 0;
        MonsterController[] targets = [_arena.Dummy(3, hp: int.MaxValue), _arena.Dummy(-3, hp: int.MaxValue)];
        foreach (var target in targets)
            target.onDamaged += (_, _) => hits++;
        var skill = SkillFactory.CreateNewSkill(Table.Skill[Pistol])!;
        Hero.EquipSkill(skill);
        HeadlessHost.Run(1.8f); // the next volley comes after two cool-downs
        Hero.UnEquipSkill(skill);
        skill.Destroy();
        foreach (var target in targets)
            target.RemoveDirectly();
        return hits;
    }

    private Skill WeaponSkill() => _whip ??= SkillFactory.CreateNewSkill(Table.Skill[Whip])!;

    private Skill? _whip;

    // ---- he is struck, and heals

    private void Note(AttackResultData hit) => _hurt = hit.damage;

    /// <summary>In hundredths of the blow.</summary>
    private float Suffer(EMonsterType type, EDamageTagFlag tag = EDamageTagFlag.None)
    {
        var creature = Creature(type);
        Hero.Hp = Hero.MaxHp;
        Game.Attack(creature, Hero, new SkillDamageData(1, damageTag: tag));
        Hero.Hp = Hero.MaxHp;
        return _hurt;
    }

    private float Gloom()
    {
        Hero.Hp = Hero.MaxHp;
        AilmentInvoker.AddAilment<Magnetic>(Hero, new(0, 200, float.MaxValue, null));
        HeadlessHost.Run(0.6f);
        Hero.Object.Get<Magnetic>()!.RemoveApplication();
        return _hurt;
    }

    private float Heal(Action gift, float health)
    {
        Hero.MaxHp = 10_000_000;
        var before = Hero.Hp = (int)(health * Hero.MaxHp);
        gift();
        var healed = Hero.Hp - before;
        Hero.MaxHp = Hero.Hp = Hero.Cache.MaxHp;
        return healed;
    }

    private void Drink() => ((IngamePickUpObject)Game.CreateIngameObject(Table.Item[Potion], Hero.Position)).ForcePickUp();

    private static void Eat() => SkillFactory.CreateNewSkill(Table.Skill[Stew])!.Destroy();

    private void Mend()
    {
        var drone = new SceneObject("drone").Add<HealAffector>();
        drone.Initialize(Hero, null);
        drone.Affect(Hero);
        drone.Object.DestroyNow();
    }

    private float Rest()
    {
        var before = Hero.Hp = Hero.MaxHp / 2;
        HeadlessHost.Run(5);
        var gained = Hero.Hp - before;
        Hero.Hp = Hero.MaxHp;
        return 100f * gained / Hero.MaxHp;
    }

    private float Grow()
    {
        (IngamePlayer.Run.level.level, IngamePlayer.Run.level.exp) = (1, 0);
        Hero.Hp = 1;
        Game.AddExp(Game.Level.ExpToLevelUp);
        var gained = Hero.Hp - 1;
        Hero.Hp = Hero.MaxHp;
        return 100f * gained / Hero.MaxHp;
    }

    private float Speed(float health)
    {
        Hero.Hp = (int)(health * Hero.MaxHp);
        HeadlessHost.Frames(1);
        var speed = Hero.Movement.MoveSpeed;
        Hero.Hp = Hero.MaxHp;
        HeadlessHost.Frames(1);
        return speed;
    }

    // ---- what he gathers, and how he begins

    private float Learn()
    {
        var record = IngamePlayer.Run.level;
        (record.level, record.exp) = (1, 0);
        Game.AddExp(10_000);
        return Game.Level.CalcExpToLevelUp(1, record.level) + record.exp;
    }

    private float Earn()
    {
        var before = Game.Stage.RewardGold;
        Game.AddReward_Gold(10_000);
        return Game.Stage.RewardGold - before;
    }

    /// <summary>Levels of the weapon's skill, or of the others that this run can go on offering, when a run begins.</summary>
    private float Begin(bool weapon)
    {
        const int Runs = 30;
        var (record, levels) = (IngamePlayer.Run.skill, 0);
        for (var i = 0; i < Runs; i++)
        {
            IngamePlayer.Run.skill = new();
            var skills = new IngameSkill();
            skills.Init();
            levels += skills.AttackSkills.Where(it => (it.Info.acquire_type == ESkillAcquireType.weapon) == weapon && skills.IsAvailable(it.Info)).Sum(static it => it.Level);
        }
        IngamePlayer.Run.skill = record;
        return (float)levels / Runs;
    }

    /// <summary>How often such a card comes for one common attack skill.</summary>
    private static float Odds(Func<SkillInfo, bool> kind)
    {
        List<SkillLearnData> cards = [new(Table.Skill.Values.First(kind), 1), new(Table.Skill.Values.First(static row => row.skill_type == ESkillCategory.attack), 1)];
        var drawn = Enumerable.Range(0, Many).Count(_ => IngameSkill.SelectRandom(cards) == cards[0]);
        return (float)drawn / (Many - drawn);
    }

    /// <summary>One that was there before an omen doesn't know of it, but for its blows.</summary>
    private MonsterController Creature() => Creature(EMonsterType.Normal);

    private MonsterController Creature(EMonsterType type)
    {
        if (_creatures.Remove(type, out var old) && !old.IsDead)
            old.RemoveDirectly();
        return _creatures[type] = _arena.Spawn(new MonsterInfo { type = type, hp = 1_000_000_000, dmg = 100, move_speed = 100, attack_type = EAttackType.none }, 5, 2 * (int)type);
    }

    private sealed class Post : Damageable;

    /// <summary>Hears what the hero tells his skills.</summary>
    private sealed class Sensor : CoolTimeSkill, IHasDuration, IHasSpeed, IBulletScale, IHasRange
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
