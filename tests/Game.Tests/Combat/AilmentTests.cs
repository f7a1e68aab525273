using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

public sealed class AilmentTests : IDisposable
{
    private readonly Arena _arena = new();

    public void Dispose() => _arena.Dispose();

    [Fact]
    public void The_strongest_burn_sets_the_damage_until_the_next_one_is_applied()
    {
        var monster = _arena.SpawnDummy(5);
        Burn(monster, damage: 10, seconds: 0.7f);
        Burn(monster, damage: 4, seconds: 2.2f);
        HeadlessHost.RunFor(2.1f);
        Assert.Equal(1000 - 4 * 5, monster.Hp); // ticks every 0.5 s, still with the damage of the first burn

        Burn(monster, damage: 7, seconds: 0.55f);
        HeadlessHost.RunFor(0.6f);
        Assert.Equal(1000 - 4 * 5 - 4, monster.Hp); // 3.5, rounded
        HeadlessHost.RunFor(1);
        Assert.Equal((976, false), (monster.Hp, monster.Object.Get<Ignite>()!.Enabled));
    }

    /// <summary>The order of the ailments doesn't matter. The statistics count their damage for the skill that caused them.</summary>
    [Fact]
    public void Fire_and_spark_damage_add_up_and_count_for_their_skill()
    {
        var whip = SkillFactory.CreateNewSkill(Table.Skill[61001])!;
        MonsterController[] victims = [_arena.SpawnDummy(5), _arena.SpawnDummy(-5)];
        _arena.SetHeroStats((EStat.Damage, 100));
        DamageRecorder.Clear();
        foreach (var kind in new[] { EAilmentType.Spark, EAilmentType.Fire })
            _arena.Game.Attack(_arena.Hero, victims[0], new SkillDamageData(1, kind, whip));
        foreach (var kind in new[] { EAilmentType.Fire, EAilmentType.Spark })
            _arena.Game.Attack(_arena.Hero, victims[1], new SkillDamageData(1, kind, whip));
        HeadlessHost.RunFor(1.1f);
        Assert.All(victims, static it => Assert.Equal((true, true), (it.Object.Get<Ignite>()!.IsRunning, it.Object.Get<Thunder>()!.IsRunning)));
        Assert.Equal(victims[0].Hp, victims[1].Hp);
        Assert.True(victims[0].Hp < 800);
        Assert.Equal(victims.Sum(static it => it.MaxHp - it.Hp), DamageRecorder.GetValue(61001));
    }

    [Fact]
    public void A_reused_monster_doesnt_keep_burning()
    {
        var monster = _arena.SpawnDummy(5);
        Burn(monster, 10, 60);
        monster.RemoveDirectly();
        HeadlessHost.RunFor(5);
        MonsterController next;
        do
            next = _arena.SpawnDummy(5);
        while (next != monster);
        HeadlessHost.RunFor(1);
        Assert.Equal((1000, false), (next.Hp, next.Object.Get<Ignite>()!.Enabled));
        Burn(next, 10, 2); // a new burn still works
        HeadlessHost.RunFor(0.6f);
        Assert.Equal(995, next.Hp);
    }

    [Fact]
    public void The_magnetic_field_damages_the_hero_until_he_leaves_it_even_after_a_revive()
    {
        var hero = _arena.Hero;
        AilmentInvoker.AddAilment<Magnetic>(hero, new(0, 3000, float.MaxValue, null));
        HeadlessHost.RunFor(0.6f);
        Assert.True(hero.IsDead);
        hero.Revive(1_000_000);
        HeadlessHost.RunFor(7.9f); // invulnerable to the magnetic field for 8 s after a revive
        Assert.Equal(1_000_000, hero.Hp);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal(998_500, hero.Hp);
        hero.Object.Get<Magnetic>()!.RemoveApplication();
        HeadlessHost.RunFor(2);
        Assert.Equal(998_500, hero.Hp);
    }

    private void Burn(Damageable target, int damage, float seconds) => AilmentInvoker.AddAilment<Ignite>(target, new(0, damage, seconds, _arena.Hero));
}
