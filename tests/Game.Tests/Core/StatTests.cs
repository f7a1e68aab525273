/*
 * Tests Stat, which computes one value from its modifiers, and Status, which keeps a stat per key
 * and can merge in another status. A value is the flat sum times one plus the sum of the
 * percentages, limited by MaxValue. Each modifier carries a source, by which gear or auras are
 * taken off again.
 */
namespace Emberwatch.Game.Tests.Core;

public class StatTests
{
    private static StatModifier Flat(float value, object? source = null) => new(value, EModifierType.Flat, source);

    /// <summary>
    /// Percentages are fractions: 0.5 adds 50%.
    /// </summary>
    private static StatModifier Percent(float value, object? source = null) => new(value, EModifierType.PercendAdd, source);

    /// <summary>
    /// The columns are flat values, percentages, cap and expected value. Percentages add up before
    /// they are applied: 10 * (1 + 0.75) = 17.5. They enlarge a negative total as well, -5 * 1.2 =
    /// -6, and NaN ends up at the cap.
    /// </summary>
    public static TheoryData<float[], float[], float, float> Totals => new()
    {
        { [], [], float.PositiveInfinity, 0 },
        { [10], [0.5f, 0.25f], float.PositiveInfinity, 17.5f },
        { [], [0.5f], float.PositiveInfinity, 0 },
        { [-5], [0.2f], float.PositiveInfinity, -6 },
        { [150, 50], [], 100, 100 },
        { [float.NaN], [], 100, 100 },
    };

    [Theory]
    [MemberData(nameof(Totals))]
    public void A_stat_is_its_flat_total_raised_by_its_percentages_up_to_the_cap(float[] flats, float[] percents, float cap, float expected)
    {
        var stat = new Stat { MaxValue = cap };
        foreach (var flat in flats)
            stat.AddModifier(Flat(flat));
        foreach (var percent in percents)
            stat.AddModifier(Percent(percent));
        // A modifier of an undefined type must change neither the value nor the flat total.
        stat.AddModifier(new StatModifier(1000, (EModifierType)7, null));
        Assert.Equal(expected, stat.Value, 5);
        Assert.Equal(flats.Sum(), stat.Flat);
    }

    [Fact]
    public void Modifiers_are_removed_by_the_identity_of_their_source()
    {
        // Two strings with equal text but separate objects: removing by equality would take off
        // both.
        var sword = new string("gear");
        var shield = new string("gear".ToCharArray());
        var status = new Status<EStat>();
        status.AddModifier(EStat.Damage, Flat(10, sword));
        status.AddModifier(EStat.Damage, Percent(1, sword));
        status.AddModifier(EStat.Damage, Flat(5, shield));
        status.AddModifier(EStat.MaxHp, Flat(7, sword));
        // (10 + 5) * (1 + 1) = 30.
        Assert.Equal(30, status.GetValue(EStat.Damage));

        Assert.True(status.RemoveAllModifiersBySource(EStat.Damage, sword));
        // False, as nothing from this source is left on the stat. Its MaxHp modifier is untouched
        // until the overload without a stat removes it.
        Assert.False(status.RemoveAllModifiersBySource(EStat.Damage, sword));
        Assert.Equal((5, 7), (status.GetValue(EStat.Damage), status.GetValue(EStat.MaxHp)));

        status.RemoveAllModifiersBySource(sword);
        Assert.Equal((5, 0), (status.GetValue(EStat.Damage), status.GetValue(EStat.MaxHp)));
    }

    [Fact]
    public void Merging_one_stat_takes_positive_totals_and_can_be_undone()
    {
        var (hero, aura) = (new Status<EStat>(), new Status<EStat>());
        aura.AddModifier(EStat.Damage, Flat(-3));
        aura.AddModifier(EStat.Damage, Percent(0.5f));
        hero.AddModifier(EStat.Damage, Flat(100, hero));
        hero.MergeFrom(EStat.Damage, aura);
        // Merging twice adds twice: 100 * (1 + 0.5 + 0.5) = 200. The aura's flat -3 is left out
        // because it isn't positive.
        hero.MergeFrom(EStat.Damage, aura);
        hero.MergeFrom(EStat.MaxHp, aura);
        Assert.Equal(200, hero.GetValue(EStat.Damage));
        // The aura has no MaxHp, so merging it must not create an empty entry.
        Assert.Equal([EStat.Damage], hero.Keys);

        // Merged totals carry the aura as their source, while the hero's own 100 has another.
        hero.RemoveAllModifiersBySource(aura);
        Assert.Equal(100, hero.GetValue(EStat.Damage));
    }

    [Fact]
    public void Merging_a_whole_status_keeps_the_sources_but_not_the_caps()
    {
        var (hero, gear) = (new Status<EStat>(), new Status<EStat>());
        gear.SetMaxValue(EStat.Defence, 1);
        gear.AddModifier(EStat.Defence, Flat(5, "belt"));
        hero.MergeFrom(gear);
        // The hero gets the uncapped 5; the cap of 1 stays with the gear.
        Assert.Equal((5, 1), (hero.GetValue(EStat.Defence), gear.GetValue(EStat.Defence)));

        // Equal string literals are the same object, so this finds the belt. The gear keeps its
        // own modifier.
        hero.RemoveAllModifiersBySource("belt");
        Assert.Equal((0, 1), (hero.GetValue(EStat.Defence), gear.GetValue(EStat.Defence)));

        gear.Clear();
        gear.AddModifier(EStat.Defence, Flat(5));
        // Clear removes the cap too, or this would be 1.
        Assert.Equal(5, gear.GetValue(EStat.Defence));
    }
}
