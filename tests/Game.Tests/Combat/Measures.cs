using System.Globalization;
using System.Text.RegularExpressions;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

/// <param name="Take">Takes the measurement. The result changes only if a bonus changes.</param>
/// <param name="Share">Whether the change is given in percent of the previous value, instead of as a difference.</param>
public sealed record Measure(Func<float> Take, bool Share);

/// <summary>Maps the English texts of bonuses to measurements in a battle.</summary>
public sealed partial class Measures
{
    private const int Many = 5000; // random trials per measurement
    private const int Potion = 110005, Stew = 63001, Whip = 61001, Pistol = 61002;

    private readonly Arena _arena;
    private readonly Sensor _sensor = new SceneObject("sensor").Add<Sensor>();
    private readonly DamageTargetAffector _weapon;
    private readonly Dictionary<EMonsterType, MonsterController> _creatures = [];
    private readonly (string Words, float Slack, Measure[] Measures)[] _dictionary;
    private float _hurt; // the last damage to the hero, before rounding

    public Measures(Arena arena)
    {
        _arena = arena;
        foreach (var piece in Player.Equipment.EquippedItems)
            piece.Equipment.AllTraits.Clear(); // so that each bonus is measured alone
        HVT.Game.HeroStruck += Note;
        _sensor.Setup(new SkillInfo { cool_time = 1000 });
        _arena.Hero.EquipSkill(_sensor);
        _weapon = new SceneObject("blade").Add<DamageTargetAffector>();
        _weapon.DamageRate = 1000;

        // The second value is the tolerance. It is larger where chance is involved.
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
            ("A new skill on offer", 0, [Points(() => Game.Skill.GetCurrentGameAvailableSkills().Count(static row => row.acquire_type == ESkillAcquireType.character))]),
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

    public int HeroKey { get; set; } = 30001;

    private PC Hero => _arena.Hero;

    private HVT.Game Game => _arena.Game;

    public void End() => HVT.Game.HeroStruck -= Note;

    /// <summary>Finds the measurements for a bonus text, with the expected change and its tolerance.</summary>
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

    /// <summary>Recreates the hero with all bonuses from the player's account.</summary>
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
}
