namespace HVT;

/// <summary>How strong the heroes of a steady player are when a beacon is first tried: levels, equipment and talents in two numbers.</summary>
internal readonly record struct HeroStrength(float Damage, float Health)
{
    // Beacons of all chapters counted through, with what the design plans for them.
    private static readonly (int Beacon, float Damage, float Health)[] s_plan =
    [
        (1, 116, 1000), (3, 161, 1613), (5, 189, 1869), (10, 283, 2791), (11, 319, 3154), (15, 476, 4642), (20, 703, 6746),
        (25, 970, 9189), (30, 1316, 12124), (35, 1640, 14919), (40, 2023, 18168), (45, 2488, 22061), (50, 3011, 25948),
    ];

    /// <summary>The beacon that a stage is as hard as; caves of the evening are for about watch level 12, those of midnight for 37.</summary>
    public static int BeaconOf(int stage) => stage switch
    {
        > 42500 => 5 + (stage - 42501) * 45 / 29, // the vigil's nights
        >= 42207 and <= 42212 => 38,
        >= 42201 and < 42207 => 12,
        _ => Math.Clamp(stage - 41000, 1, 50),
    };

    public static HeroStrength At(int stage)
    {
        var beacon = BeaconOf(stage);
        var next = Array.FindIndex(s_plan, row => row.Beacon >= beacon);
        if (s_plan[next].Beacon == beacon)
            return new(s_plan[next].Damage, s_plan[next].Health);
        var (from, to) = (s_plan[next - 1], s_plan[next]);
        var share = (float)(beacon - from.Beacon) / (to.Beacon - from.Beacon);
        return new(float.Lerp(from.Damage, to.Damage, share), float.Lerp(from.Health, to.Health, share));
    }

    /// <summary>Gives the main hero this strength, and the friend as much more as him.</summary>
    public void ApplyTo(Game game)
    {
        var main = game.CurPlayer.Cache;
        var (damage, health) = (Damage - main.Status.GetValue(EStat.Damage), Health - main.Status.GetValue(EStat.MaxHp));
        foreach (var hero in game.Character.PcCaches)
        {
            hero.Status.AddModifier(EStat.Damage, new StatModifier(damage, EModifierType.Flat, this));
            hero.Status.AddModifier(EStat.MaxHp, new StatModifier(health, EModifierType.Flat, this));
            hero.CalcMaxHp();
            hero.Data.hp = hero.MaxHp;
        }
        game.CurPlayer.Init(main);
    }
}
