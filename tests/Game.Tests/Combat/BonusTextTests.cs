/*
 * Goes through the game's tables of skills, traits, talents, hero upgrades and stage buffs and
 * compares each text with a measured change. Each test passes `Check` a text and two actions, one
 * that adds the bonus and one that removes it. `Check` collects mismatches instead of throwing, so
 * that a single run reports them all through `AssertNoFailures`. Bonuses from the account go
 * through `ChangeAccount`, which rebuilds the hero. The tests for talents and upgrades edit shared
 * table rows and put the old values back before they assert.
 */
using System.Globalization;
using System.Text.RegularExpressions;

namespace Emberwatch.Game.Tests.Combat;

/// <summary>
/// Checks that every bonus does what its text says. The affected value is measured in a battle with and without the bonus, and
/// the difference must match the number in the text. A text that <see cref="BonusMeasurements"/> doesn't know fails.
/// </summary>
public sealed partial class BonusTextTests : IDisposable
{
    private const int Unreachable = int.MaxValue; // an unreachable level or order

    private readonly Arena _arena = new();
    private readonly BonusMeasurements _measurements;
    private readonly List<string> _failures = [];
    /// <summary>
    /// Counts matching measurements, not bonuses, as one text can have several measurements.
    /// </summary>
    private int _successCount;

    public BonusTextTests() => _measurements = new BonusMeasurements(_arena);

    private static HVT.Game Game => HVT.Game.Current;

    public void Dispose()
    {
        // xUnit creates an instance of this class for each test, so without this call the handlers
        // of finished tests would pile up on the static event.
        _measurements.Unsubscribe();
        _arena.Dispose();
    }

    [Fact]
    public void Passive_skills_do_what_their_text_says()
    {
        foreach (var row in Table.Skill.Values.Where(static row => row.skill_type == ESkillCategory.buff))
            for (var level = 1; level <= IngameSkillCache.GetMaxLevel(row); level++)
                Check($"skill {row.key_number}, level {level}", row.GetLevelData(level).Desc_Localized, () =>
                {
                    // The text of a level describes its total effect, so the skill is learned from
                    // scratch each time: three times for level 3.
                    for (var times = 0; times < level; times++)
                        Game.Skill.LearnSkill(row);
                }, () =>
                {
                    // `Check` also removes the bonus before it was ever added, so a missing skill
                    // must be accepted here.
                    if (Game.Skill.GetSkillOrNull(row) is { } learned)
                        Game.Skill.RemoveSkill(learned);
                });
        AssertNoFailures();
    }

    [Fact]
    public void Traits_do_what_their_text_says()
    {
        var equipmentTraits = Table.EquipTrait.Values.SelectMany(static row => row.GetTraitDatas());
        var talentTraits = Table.Talent.Values.Where(static row => row.trait > 0).Select(static row => new TraitData(row.trait, row.trait_level, 0));
        var allTraits = Table.Trait.Keys.Select(static key => new TraitData(key, 1, 0));
        // The same trait at the same level can come from several sources but needs only one check.
        // The list of all traits at level 1 covers those that neither equipment nor talents use.
        foreach (var trait in equipmentTraits.Concat(talentTraits).Concat(allTraits).DistinctBy(static it => (it.traitKey, it.traitLevel)))
            Check($"trait {trait.traitKey}, level {trait.traitLevel}", Table.Trait[trait.traitKey].GetDescString(trait.traitLevel),
                () => ChangeAccount(() => Player.Camp_Growth.traits.Add(trait)), () => ChangeAccount(() => Player.Camp_Growth.traits.Remove(trait)));
        AssertNoFailures();
    }

    [Fact]
    public void Talents_do_what_their_text_says()
    {
        // With the progress at 1, a talent counts as learned if its order is 1 and as not learned
        // if its order is unreachable. `Learn` switches a talent on and off this way.
        Player.DbContext.Camp_growth.Entity.lastOrder_Basic = 1;
        var talents = Table.Talent.Values.Where(static row => row.talent_type == ETalentType.Basic).ToList();
        var orders = talents.ConvertAll(static row => row.order);
        // Puts all basic talents out of reach, so that only the one being checked affects the
        // hero.
        talents.ForEach(static row => row.order = Unreachable);
        foreach (var talent in talents)
            Check($"talent {talent.key_number}", talent.GetDescString(), () => Learn(talent, 1), () => Learn(talent, Unreachable));
        // The rows belong to a shared table. They must be restored before the assertion, which
        // throws if there are failures.
        for (var i = 0; i < orders.Count; i++)
            talents[i].order = orders[i];
        AssertNoFailures();

        void Learn(TalentInfo talent, int order) => ChangeAccount(() =>
        {
            talent.order = order;
            Player.Camp_Growth.CalcAbility();
        });
    }

    [Fact]
    public void Hero_upgrades_do_what_their_text_says()
    {
        var upgrades = Table.CharacterUpgrade.Values.ToList();
        var requirements = upgrades.ConvertAll(static row => (row.level, row.rank));
        // Both the level and the rank are requirements, so both are raised here and lowered
        // together in `Learn`.
        upgrades.ForEach(static row => row.level = row.rank = Unreachable);
        foreach (var upgrade in upgrades)
        {
            // Must be set before `Check`, whose first step recreates the hero with this key.
            _measurements.HeroKey = upgrade.character_key;
            // An unlocked skill does what its text says only after it was learned, so check that it is on offer instead.
            var text = upgrade.ability == EUpgradeAbility.skill_unlock ? "A new skill on offer" : upgrade.GetLocalized_Desc();
            Check($"upgrade {upgrade.key_number} of hero {upgrade.character_key}", text, () => Learn(upgrade, 1), () => Learn(upgrade, Unreachable));
        }
        for (var i = 0; i < requirements.Count; i++)
            (upgrades[i].level, upgrades[i].rank) = requirements[i];
        AssertNoFailures();

        void Learn(CharacterUpgradeInfo upgrade, int requirement) => ChangeAccount(() =>
        {
            upgrade.level = upgrade.rank = requirement;
            Player.Character.RelearnAbilities();
        });
    }

    [Fact]
    public void Stage_buffs_do_what_their_text_says()
    {
        // Stage buffs act on the running game and not on the account, so the hero needn't be
        // recreated.
        foreach (var buff in Table.StageBuff.Values)
            Check($"stage buff {buff.key_number}", buff.Desc_Localized, () => Game.ApplyStageBuff(buff), Game.GlobalStageStatus.Clear);
        AssertNoFailures();
    }

    /// <summary>Changes the account and recreates the hero, whose bonuses come from there.</summary>
    private void ChangeAccount(Action change)
    {
        change();
        _measurements.RecreateHero();
    }

    private void Check(string bonusName, string text, Action addBonus, Action removeBonus)
    {
        // A text without a total doesn't match and stays as it is.
        text = TotalPattern().Replace(text, "$1$3$2"); // "+5% (+10% in total)" becomes "+10%"
        var expectations = _measurements.Find(text).ToList();
        if (expectations.Count == 0)
            _failures.Add($"{bonusName}: there is no measurement for \"{text}\"");
        foreach (var (measurement, expectedChange, tolerance) in expectations)
        {
            // Removing first gives a clean start and, for account bonuses, rebuilds the hero with
            // the current key.
            removeBonus();
            var before = measurement.Measure();
            addBonus();
            var after = measurement.Measure();
            removeBonus();
            // A relative change from 200 to 210 is 5 percent; an absolute change from 20 to 25 is
            // 5. If a relative measurement starts at 0, the result is infinite or not a number,
            // which fails the comparison below.
            var change = measurement.IsRelative ? 100 * (after / before - 1) : after - before;
            if (Math.Abs(change - expectedChange) <= tolerance)
                _successCount++;
            else
                _failures.Add(string.Create(CultureInfo.InvariantCulture, $"{bonusName}: \"{text}\" changes {change:0.###} ({before} to {after})"));
        }
    }

    private void AssertNoFailures()
    {
        Assert.True(_failures.Count == 0, string.Join('\n', _failures));
        // Without this, a test would pass if its table were empty and nothing had been checked.
        Assert.NotEqual(0, _successCount);
    }

    /// <summary>
    /// Group 1 ends right before the last number that precedes the bracket, group 2 is the text
    /// between that number and the bracket, and group 3 is the total. Text after the bracket isn't
    /// part of the match and is kept: "Healing +5% (+10% in total) below 25% health" becomes
    /// "Healing +10% below 25% health".
    /// </summary>
    [GeneratedRegex(@"^(.*[ +-])[\d.]+%?(.*?) \([+-]([\d.]+%?) in total\)")]
    private static partial Regex TotalPattern();
}
