/*
 * Checks the damage formula and the side effects of a hit, such as instant kills, knockback and
 * burning. Each test sets the stats of the hero or a monster in a fresh arena, attacks through the
 * game and compares the outcome with numbers worked out by hand. Most tests of plain damage use
 * the `Hit` helpers, which return the damage that the target reports. Chances are set above 1 so
 * that no result depends on luck.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

public sealed class DamageTests : IDisposable
{
    private readonly Arena _arena = new();

    private PC Hero => _arena.Hero;

    public void Dispose() => _arena.Dispose();

    [Theory]
    [InlineData(100, 0, 1.25f, 0, 0, 125)]
    [InlineData(10, 0, 0.25f, 0, 0, 2)] // halves are rounded to even
    [InlineData(14, 0, 0.25f, 0, 0, 4)]
    [InlineData(100, 0.5f, 1, 0, 0, 150)]
    [InlineData(100, 0, 2, 0.25f, 0, 50)] // damage per second, for 0.25 s
    [InlineData(100, 0, 1, 0, 0.3f, 70)]
    [InlineData(100, 0, 1, 0, 1.1f, 1)] // armor above 100 % still lets 1 damage through
    [InlineData(0, 0, 1, 0, 0, 1)]
    [InlineData(3e9f, 0, 1, 0, 0, int.MaxValue)]
    [InlineData(float.PositiveInfinity, 0, 1, 0, 0, 1)]
    [InlineData(float.NaN, 0, 1, 0, 0, 1)]
    public void Damage_is_flat_times_percent_times_rate_reduced_by_armor(float flat, float percent, float rate, float tick, float armor, int expected)
    {
        // The health equals the largest damage in the rows above.
        var monster = _arena.SpawnDummy(1, hp: int.MaxValue);
        _arena.SetHeroStats((EStat.Damage, flat));
        Hero.Status.AddModifier(EStat.Damage, new StatModifier(percent, EModifierType.PercendAdd, null));
        // Armor is split over two stats to show that they add up: 0.15 and 0.15 let 70 of 100
        // through, whereas multiplying 0.85 by 0.85 would give 72.
        Arena.SetStats(monster, (EStat.Defence, armor / 2), (EStat.DamageReduction, armor / 2));
        Assert.Equal(expected, Hit(Hero, monster, new SkillDamageData(rate), tick));
    }

    [Fact]
    public void A_critical_hit_raises_the_rate()
    {
        // A chance above 1 makes the hit critical for certain. The critical damage is added to the
        // rate: 100 * (1 + 0.5) = 150.
        _arena.SetHeroStats((EStat.Damage, 100), (EStat.CritChance, 1.1f), (EStat.CritDamage, 0.5f));
        Assert.Equal(150, Hit(Hero, _arena.SpawnDummy(1), new SkillDamageData(1)));
    }

    [Fact]
    public void Conditional_damage_bonuses_apply_only_to_matching_hits()
    {
        _arena.SetHeroStats((EStat.Damage, 100), (EStat.IncWeaponDamage, 0.2f), (EStat.IncDmgToBoss, 0.3f),
            (EStat.DecDmgFromBoss, 0.1f), (EStat.DecDmgFromTrap, 0.2f), (EStat.DecDmgFromBullet, 0.25f), (EStat.DecDmgFromMagnet, 0.05f));
        var small = _arena.SpawnDummy(1);
        var boss = _arena.Spawn(new MonsterInfo { type = EMonsterType.Boss, hp = 1000, dmg = 100, attack_type = EAttackType.none }, 3);
        var trap = _arena.Spawn(new MonsterInfo { type = EMonsterType.Obstacle, hp = 1000, dmg = 100, attack_type = EAttackType.none }, -3);
        // Enough health to survive all the hits below, which add up to 515.
        Hero.MaxHp = Hero.Hp = 10_000;
        // Bonuses add up before they are applied: a weapon hit on the boss deals 100 * (1 + 0.2 +
        // 0.3) = 150, not 100 * 1.2 * 1.3 = 156.
        Assert.Equal((100, 120, 130, 150), (Hit(Hero, small), Hit(Hero, small, EDamageTagFlag.Weapon), Hit(Hero, boss), Hit(Hero, boss, EDamageTagFlag.Weapon)));
        // Reductions add up too: the trap's projectile deals 100 * (1 - 0.2 - 0.25) = 55, and the
        // last hit 100 * (1 - 0.25 - 0.05) = 70.
        Assert.Equal((90, 80, 55, 70), (Hit(boss, Hero), Hit(trap, Hero), Hit(trap, Hero, EDamageTagFlag.Projectile), Hit(SpawnMonster(), Hero, EDamageTagFlag.Projectile | EDamageTagFlag.Magnet)));

        // The stage's damage bonus applies to monsters, but not to traps.
        _arena.Game.GlobalStageStatus.AddModifier(EGlobalStat.MonsterDamageIncrement, new StatModifier(0.5f, EModifierType.Flat, null));
        // The stage bonus joins the same sum as the hero's reductions: 100 * (1 + 0.5 - 0.1) = 140
        // for the boss. The trap stays at 80.
        Assert.Equal((140, 80), (Hit(boss, Hero), Hit(trap, Hero)));

        MonsterController SpawnMonster() => _arena.Spawn(new MonsterInfo { hp = 10, dmg = 100, attack_type = EAttackType.none }, 5);
    }

    [Fact]
    public void A_weapon_can_kill_normal_monsters_instantly()
    {
        _arena.SetHeroStats((EStat.Damage, 1), (EStat.WeaponCullingStrikeNormalMonster, 1.1f));
        var (small, large) = (_arena.SpawnDummy(1), _arena.Spawn(new MonsterInfo { type = EMonsterType.Elite, hp = 1000, attack_type = EAttackType.none }, 3));
        // Without the weapon tag, even a certain chance to kill does nothing.
        _arena.Game.Attack(Hero, small, new SkillDamageData(1));
        Assert.False(small.IsDead);
        _arena.Game.Attack(Hero, small, new SkillDamageData(1, damageTag: EDamageTagFlag.Weapon));
        _arena.Game.Attack(Hero, large, new SkillDamageData(1, damageTag: EDamageTagFlag.Weapon));
        // The elite monster survives the weapon hit, as only normal ones can be felled. The combo
        // is 3 because each of the three attacks counts, whether it kills or not.
        Assert.Equal((true, false, 3), (small.IsDead, large.IsDead, _arena.Game.Combo.Combo));
    }

    /// <summary>The whip's knockback of 0.6 comes from its table row.</summary>
    [Fact]
    public void Hits_knock_back_and_burn_monsters_only_while_they_live()
    {
        _arena.SetHeroStats((EStat.Damage, 100));
        var whip = _arena.Learn(61001);
        // With 50 health, the second monster dies from the hit of 100, while the first one
        // survives it.
        var (alive, dead) = (_arena.SpawnDummy(4), _arena.SpawnDummy(4, 2, hp: 50));
        var hit = new SkillDamageData(1, EAilmentType.Fire, whip);
        _arena.Game.Attack(Hero, alive, hit);
        _arena.Game.Attack(Hero, dead, hit);
        HeadlessHost.RunFor(0.49f);
        // The living monster moves from 4 to about 4 + 0.6 = 4.6. The dead one must stay exactly
        // where it was.
        Assert.InRange(alive.Position.X - _arena.Center.X, 4.5f, 4.61f);
        Assert.Equal(4, dead.Position.X - _arena.Center.X, 3);
        Assert.Equal((true, false), (alive.Object.Get<Ignite>()!.IsRunning, dead.Object.Get<Ignite>() is not null));
        Assert.True(DamageRecorder.GetValue(61001) >= 150); // 100 + 50: overkill damage doesn't count
    }

    private int Hit(Damageable attacker, Damageable target, EDamageTagFlag tag = EDamageTagFlag.None) => Hit(attacker, target, new SkillDamageData(1, damageTag: tag));

    /// <summary>
    /// Returns the damage of the last hit reported during the attack, or 0 if none was. A tick of 0
    /// stands for a single hit; otherwise the rate is per second and is multiplied by the tick.
    /// </summary>
    private int Hit(Damageable attacker, Damageable target, SkillDamageData attack, float tick = 0)
    {
        var damageTaken = 0;
        void RecordDamage(Damageable _, int damage) => damageTaken = damage;
        target.onDamaged += RecordDamage;
        _arena.Game.AttackTick(attacker, target, attack, tick);
        // Detaches the recorder, as tests hit the same target several times and each call has its
        // own recorder.
        target.onDamaged -= RecordDamage;
        return damageTaken;
    }
}
