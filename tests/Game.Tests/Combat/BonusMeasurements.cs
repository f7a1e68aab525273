/*
 * Turns the text of a bonus into measurements that show whether the bonus works. The constructor
 * strips the hero's equipment of traits, gives him a recording skill and builds a list that pairs
 * text patterns with functions; nothing is measured yet. `Find` compares a text with the patterns
 * and returns the matching measurements with the change that the text promises. The caller runs
 * each measurement without and with the bonus and compares the two results. Bonuses from the
 * account reach the hero only through `RecreateHero`, and `Unsubscribe` must be called at the end
 * because the constructor subscribes to a static event.
 */
using System.Globalization;
using System.Text.RegularExpressions;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

/// <param name="Measure">Takes the measurement. The result changes only if a bonus changes.</param>
/// <param name="IsRelative">Whether a change is given in percent of the value without the bonus, not as a difference.</param>
public sealed record Measurement(Func<float> Measure, bool IsRelative);

/// <summary>Maps the English texts of bonuses to measurements in a battle.</summary>
public sealed partial class BonusMeasurements
{
    private const int TrialCount = 5000; // random trials per measurement
    private const int Potion = 110005, Stew = 63001, Whip = 61001, Pistol = 61002;

    private readonly Arena _arena;
    /// <summary>
    /// Equipped as one of the hero's skills, so that his skill bonuses reach it. The definitions
    /// then read its cooldown, duration, speed, scale and range directly, without having to watch a
    /// real skill.
    /// </summary>
    private readonly BonusRecorder _recorder = new SceneObject("sensor").Add<BonusRecorder>();
    private readonly DamageTargetAffector _weaponAffector;
    private readonly Dictionary<EMonsterType, MonsterController> _monsters = [];
    /// <summary>
    /// A `#` in a pattern stands for a number; everything else must match literally. If an entry
    /// has several measurements, each must show the same change. A factor of 100 in an absolute
    /// measurement turns a fraction into percentage points: a scale that goes from 1 to 1.2 counts
    /// as a change of 20.
    /// </summary>
    private readonly (string TextPattern, float Tolerance, Measurement[] Measurements)[] _definitions;
    private float _lastDamageTaken; // the last damage to the hero, before rounding

    public BonusMeasurements(Arena arena)
    {
        _arena = arena;
        foreach (var piece in Player.Equipment.EquippedItems)
            piece.Equipment.AllTraits.Clear(); // so that each bonus is measured alone
        // The event is static and keeps this object alive and listening until `Unsubscribe` is
        // called.
        HVT.Game.HeroHit += OnHeroHit;
        _recorder.Setup(new SkillInfo { cool_time = 1000 });
        _arena.Hero.EquipSkill(_recorder);
        _weaponAffector = new SceneObject("blade").Add<DamageTargetAffector>();
        _weaponAffector.DamageRate = 1000;

        // The second value is the tolerance. It is larger where chance is involved.
        _definitions =
        [
            ("Damage +#%", 0, [Relative(() => MeasureDamage(EMonsterType.Normal))]),
            ("Damage +#", 0, [Absolute(() => MeasureDamage(EMonsterType.Normal) / 1000)]),
            ("Damage to bosses +#%", 0, [Relative(() => MeasureDamage(EMonsterType.Boss))]),
            ("Weapon damage +#%", 0, [Relative(() => MeasureDamage(EMonsterType.Normal, weapon: true))]),
            ("Weapon knockback +#%", 0, [Relative(MeasureKnockback)]),
            ("Weapon shots per volley +#", 0, [Absolute(CountShotsPerVolley)]),
            ("#% chance to fell common creatures", 0.7f, [Absolute(MeasureInstantKillChance)]),
            ("Critical chance +#%", 0.5f, [Absolute(MeasureCriticalChance)]),
            ("Critical damage +#%", 0, [Absolute(MeasureCriticalDamage)]),
            ("Max health +#%", 0, [Relative(() => Hero.MaxHp)]),
            ("Max health +#", 0, [Absolute(() => Hero.MaxHp)]),
            ("Defence +#%", 0, [Absolute(() => -MeasureDamageTaken(EMonsterType.Normal))]),
            ("Damage taken -#%", 0, [Absolute(() => MeasureDamageTaken(EMonsterType.Normal))]),
            ("Damage from bosses -#%", 0, [Relative(() => MeasureDamageTaken(EMonsterType.Boss))]),
            ("Damage from traps -#%", 0, [Relative(() => MeasureDamageTaken(EMonsterType.Obstacle))]),
            ("Damage from projectiles -#%", 0, [Relative(() => MeasureDamageTaken(EMonsterType.Normal, EDamageTagFlag.Projectile))]),
            ("Damage from the Gloom -#%", 0, [Relative(MeasureMagneticFieldDamage)]),
            ("Healing +#%", 0, [Relative(() => MeasureHealing(UsePotion, 0.3f)), Relative(() => MeasureHealing(UseStew, 0.3f)), Relative(() => MeasureHealing(HealWithDrone, 0.3f))]),
            ("Healing +#% below 25% health", 0, [Relative(() => MeasureHealing(UsePotion, 0.2f)), Relative(() => MeasureHealing(UseStew, 0.2f)), Relative(() => MeasureHealing(HealWithDrone, 0.2f))]),
            ("Health restored every 5 s +#%", 0.05f, [Absolute(MeasureRegeneration)]),
            ("Level-ups in battle heal #%", 0, [Absolute(MeasureLevelUpHealing)]),
            ("Movement speed +#%", 0, [Relative(() => MeasureSpeed(1))]),
            ("Speed +#% below 25% health", 0, [Relative(() => MeasureSpeed(0.2f))]),
            ("Pick-up range +#%", 0, [Relative(() => Hero.collect!.col!.Radius)]),
            ("Experience +#%", 0, [Relative(MeasureExperience)]),
            ("Experience in battle +#%", 0, [Relative(MeasureExperience)]),
            ("Gold +#%", 0, [Relative(MeasureGold)]),
            ("Gold in battle +#%", 0, [Relative(MeasureGold)]),
            ("Skill cooldown -#%", 0, [Relative(() => _recorder.CoolTime)]),
            ("Skill duration +#%", 0, [Absolute(() => 100 * _recorder.Duration)]),
            ("Projectile speed +#%", 0, [Absolute(() => 100 * _recorder.Speed)]),
            ("Projectile size +#%", 0, [Absolute(() => 100 * _recorder.Scale)]),
            ("Blows, blasts and beams reach #% further", 0, [Absolute(() => 100 * _recorder.Range)]),
            ("Random attack skills at start +#", 0, [Absolute(() => MeasureStartingLevels(false))]),
            ("Weapon skill level at start +#", 0, [Absolute(() => MeasureStartingLevels(true))]),
            ("A new skill on offer", 0, [Absolute(() => Game.Skill.GetCurrentGameAvailableSkills().Count(static row => row.acquire_type == ESkillAcquireType.character))]),
            ("Creatures have #% more health.", 0, [Relative(() => SpawnMonster().MaxHp)]),
            ("Creatures have #% less health.", 0, [Relative(() => SpawnMonster().MaxHp)]),
            ("Creatures deal #% more damage.", 0, [Relative(() => MeasureDamageTaken(EMonsterType.Normal))]),
            ("Creatures deal #% less damage.", 0, [Relative(() => MeasureDamageTaken(EMonsterType.Normal))]),
            ("Creatures have #% more health and damage.", 0, [Relative(() => SpawnMonster().MaxHp), Relative(() => MeasureDamageTaken(EMonsterType.Normal))]),
            ("Creatures have #% less health and damage.", 0, [Relative(() => SpawnMonster().MaxHp), Relative(() => MeasureDamageTaken(EMonsterType.Normal))]),
            ("Creatures are #% faster.", 0, [Relative(() => SpawnMonster().Movement.MoveSpeed)]),
            ("Creatures are #% slower.", 0, [Relative(() => SpawnMonster().Movement.MoveSpeed)]),
            ("Traps deal #% more damage.", 0, [Relative(() => MeasureDamageTaken(EMonsterType.Obstacle))]),
            ("You gain #% less experience.", 0, [Relative(MeasureExperience)]),
            ("You gain #% more experience.", 0, [Relative(MeasureExperience)]),
            ("Passive skills turn up #% more often.", 8, [Relative(() => MeasureDrawRate(static row => row.skill_type == ESkillCategory.buff))]),
            ("Your weapon skill turns up twice as often.", 12, [Relative(() => MeasureDrawRate(static row => row.acquire_type == ESkillAcquireType.weapon))]),
        ];
    }

    /// <summary>
    /// Takes effect at the next `RecreateHero`; setting it doesn't change the hero who is already
    /// in the arena.
    /// </summary>
    public int HeroKey { get; set; } = 30001;

    private PC Hero => _arena.Hero;

    private HVT.Game Game => _arena.Game;

    /// <summary>
    /// Call this once per instance when the test ends. Otherwise the handler would also run for
    /// hits in later tests.
    /// </summary>
    public void Unsubscribe() => HVT.Game.HeroHit -= OnHeroHit;

    /// <summary>Finds the measurements for a bonus text, with the expected change and its tolerance.</summary>
    public IEnumerable<(Measurement Measurement, float Change, float Tolerance)> Find(string text)
    {
        // The search doesn't stop at the first match, so a text that fits several patterns gets
        // the measurements of all of them. As an iterator, the method does nothing until its
        // result is enumerated.
        foreach (var (textPattern, tolerance, measurements) in _definitions)
        {
            // `Regex.Escape` also escapes `#`, so the placeholder to replace is `\#`. "Damage +#%"
            // becomes `^Damage\ \+([0-9.]+)%$`. The anchors keep similar patterns apart: "Damage
            // +5%" doesn't match "Damage +#", because the percent sign would be left over.
            var match = Regex.Match(text, $"^{Regex.Escape(textPattern).Replace("\\#", "([0-9.]+)")}$");
            if (!match.Success)
                continue;
            // Group 0 is the whole match, so a second group exists only if the pattern has a `#`.
            // The 25 in "below 25% health" is literal and isn't captured. Without a number, "twice
            // as often" means 100 percent more, and a new skill on offer means one more.
            var change = match.Groups.Count > 1 ? float.Parse(match.Groups[1].Value, CultureInfo.InvariantCulture) : textPattern.Contains("twice") ? 100 : 1;
            // The number in the text has no sign of its own, so the wording decides: "Creatures
            // have 20% less health." gives -20. A new pattern for a decrease needs one of these
            // three markers, or an increase will be expected.
            if (textPattern.Contains("-#") || textPattern.Contains(" less ") || textPattern.Contains("slower"))
                change = -change;
            // The extra 0.1 leaves room for rounding even where the tolerance is 0; a tolerance of
            // 8 becomes 8.1.
            foreach (var measurement in measurements)
                yield return (measurement, change, tolerance + 0.1f);
        }
    }

    /// <summary>Recreates the hero with all bonuses from the player's account.</summary>
    public void RecreateHero()
    {
        var cache = new IngameCharacterCache(new IngamePcData { chrKey = HeroKey, hp = int.MaxValue, isMain = true });
        // The old cache must go first, or the party would hold two characters. The hero object in
        // the arena stays the same and is initialized again from the new cache.
        Game.Character.PcCaches.Clear();
        Game.Character.PcCaches.Add(cache);
        Hero.Init(cache);
    }

    private static Measurement Relative(Func<float> measure) => new(WithFixedSeed(measure), true);

    private static Measurement Absolute(Func<float> measure) => new(WithFixedSeed(measure), false);

    /// <summary>
    /// Returns a function that seeds the generator each time it runs, not just once here. The runs
    /// before and after a bonus therefore start with the same random numbers, and the difference
    /// between them comes from the bonus rather than from luck.
    /// </summary>
    private static Func<float> WithFixedSeed(Func<float> measure) => () =>
    {
        GlobalRandom.Seed(1);
        return measure();
    };
}
