/*
 * Runs hero skills in a simulated arena and checks whom they hit, where their shots fly, and how
 * cooldowns, buffs and healing behave. A typical test places dummies around the hero, turns him,
 * learns a skill and lets the headless host run for some game time before it looks at health,
 * damage records or projectiles. Because skills act on their own while time passes, the order of
 * spawning, turning and learning matters. The tests of cooldowns, statue directions, buffs and
 * instant healing need no game time and call the code directly.
 */
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

public sealed class HeroSkillTests : IDisposable
{
    private readonly Arena _arena = new();

    private PC Hero => _arena.Hero;

    public void Dispose() => _arena.Dispose();

    [Theory]
    [InlineData(0)]
    [InlineData(0.4f)]
    [InlineData(2)]
    public void The_shotgun_hits_near_and_distant_targets(float distance)
    {
        // The high health keeps the dummy alive for the whole run, so that its loss of health can
        // be read at the end.
        var target = _arena.SpawnDummy(distance, hp: 1_000_000);
        Hero.Movement.Front = System.Numerics.Vector2.UnitX;
        _arena.Learn(Table.Skill.Values.First(static row => row.res == "Skills/Skill_Shotgun").key_number, 5);
        HeadlessHost.RunFor(10);
        Assert.True(target.Hp < target.MaxHp);
    }

    [Fact]
    public void A_sniper_shot_also_hits_a_target_closer_than_the_muzzle_and_passes_through()
    {
        var near = _arena.SpawnDummy(0.4f, hp: 1_000_000);
        var behind = _arena.SpawnDummy(3, hp: 1_000_000);
        Hero.Movement.Front = Vector2.UnitX;
        _arena.Learn(Table.Skill.Values.First(static row => row.res == "Skills/Skill_Sniper").key_number);
        // Waits for the first hit only, so that the same shot can then be followed to the second
        // target.
        HeadlessHost.RunUntil(() => near.Hp < near.MaxHp, 5);
        HeadlessHost.RunFor(0.3f); // too short for a second shot
        Assert.True(behind.Hp < behind.MaxHp);
    }

    /// <summary>
    /// Also if the target touches the hero: a shot from the muzzle to such a target would fly back through the hero.
    /// </summary>
    [Theory]
    [InlineData("Skills/Skill_Sniper", 0.8f)]
    [InlineData("Skills/Skill_Pistol", 0.8f)]
    [InlineData("Skills/Skill_Pistol", 4)]
    public void Shots_fly_away_from_the_hero(string gun, float distance)
    {
        // There is a target on both sides, so a shot may go either way.
        _arena.SpawnDummy(distance, hp: 1_000_000);
        _arena.SpawnDummy(-distance, hp: 1_000_000);
        Hero.Movement.Front = Vector2.UnitX;
        _arena.Learn(Table.Skill.Values.First(row => row.res == gun).key_number);
        HeadlessHost.RunUntil(static () => GetProjectiles().Count > 0, 3);
        // The dot product is negative if a shot moves towards the hero, which would mean that it
        // started beyond its target and flew back. A shot that is exactly at the hero's position
        // gives 0 and passes.
        Assert.All(GetProjectiles(), shot => Assert.True(Vector2.Dot(((LinearMove)shot.mover).Velocity, shot.Object.Position - Hero.Position) >= 0));

        static List<Projectile> GetProjectiles() => PoolManager.Instance.Object.GetAllInChildren<Projectile>();
    }

    [Fact]
    public void A_gun_without_a_living_target_shoots_straight_ahead()
    {
        var above = _arena.SpawnDummy(0.2f, 4, hp: 1);
        _arena.SetHeroStats((EStat.Damage, 100), (EStat.WeaponAdditionalBullet, 2));
        Hero.Movement.Front = Vector2.UnitX;
        _arena.Learn(Table.Skill.Values.First(static row => row.res == "Skills/Skill_Shotgun").key_number);
        Assert.True(HeadlessHost.RunUntil(() => above.IsDead, 3));
        // These shots were aimed at the monster above and must not be judged. Only projectiles
        // that appear after its death count.
        var earlierShots = GetProjectiles();
        Assert.True(HeadlessHost.RunUntil(() => GetProjectiles().Except(earlierShots).Any(), 1));
        // The hero faces right, which is angle 0, and the extra bullets fan out to both sides of
        // it. Shots still aimed at the dead monster would fly at about 87 degrees and fail.
        Assert.All(GetProjectiles().Except(earlierShots), static shot => Assert.InRange(Util.SignedAngle(((LinearMove)shot.mover).Velocity), -45.1f, 45.1f));

        static List<Projectile> GetProjectiles() => PoolManager.Instance.Object.GetAllInChildren<Projectile>();
    }

    public static TheoryData<int> AttackSkills()
    {
        // xUnit asks for the test data before it creates an instance of this class, so there is no
        // arena yet and the tables must be loaded here.
        GameContent.LoadTables();
        // Skills that share a resource are represented by the first row that uses it.
        return [.. Table.Skill.Values.Where(static row => row.skill_type == ESkillCategory.attack).DistinctBy(static row => row.res).Select(static row => row.key_number)];
    }

    /// <summary>
    /// Learns the skill in a crowd of monsters, upgrades it and removes it, which must leave no objects behind.
    /// </summary>
    [Theory]
    [MemberData(nameof(AttackSkills))]
    public void Every_attack_skill_has_an_effect_and_can_be_removed(int key)
    {
        // Fills a grid of five columns, 1.2 apart, around the center. Number 0 stands at (-2.4,
        // -2.4), number 12 at the center and number 23 at (1.2, 2.4); only the last corner stays
        // empty.
        for (var i = 0; i < 24; i++)
            _arena.SpawnDummy(i % 5 * 1.2f - 2.4f, i / 5 * 1.2f - 2.4f, hp: 1_000_000);
        Hero.MaxHp = 10_000;
        // Half of the health is missing, so that a healing skill has something to restore.
        Hero.Hp = 5000;
        // The records are static, so damage from earlier tests must be cleared.
        DamageRecorder.Clear();
        var skill = _arena.Learn(key);
        HeadlessHost.RunFor(10);
        if (skill is Skill_Drone_Heal)
            Assert.True(Hero.Hp > 5000);
        else
            Assert.True(DamageRecorder.GetValue(key) > 0);

        var learnedSkill = _arena.Game.Skill.AllSkills.Single();
        // A skill that is already at its highest level can't be upgraded, so this step is skipped
        // for it.
        if (!learnedSkill.IsMaxLevel)
            _arena.Game.Skill.LearnSkill(learnedSkill.Info);
        Hero.Dead(); // stops the skill while its projectiles are still flying
        HeadlessHost.RunFor(1);
        // Brings the skill back to work, so that it is removed while active and not while stopped
        // by the hero's death.
        Hero.Revive(10_000);
        HeadlessHost.RunFor(1);
        _arena.Game.Skill.RemoveSkill(learnedSkill);
        // Gives projectiles that are still in flight time to end before the arena is searched for
        // leftovers.
        HeadlessHost.RunFor(11);
        Assert.Empty(_arena.Game.Skills);
        Assert.Empty(PoolManager.Instance.Object.GetAllInChildren<Projectile>());
        Assert.Empty(IngameManager.Instance.PlayerParent.GetAllInChildren<Drone>());
    }

    [Fact]
    public void Skills_that_activate_only_once_also_do_so_in_a_full_build()
    {
        const int ringOfElders = 64011;
        // Puts the skill into the saved selections of the run, from which the next call takes the
        // build.
        IngamePlayer.CurrentRun.skill.bossmode_selections.Add(new SkillSelection { skillKey = ringOfElders, level = 1 });
        _arena.Game.Skill.GameMode_AcceptSelection();
        HeadlessHost.RunFor(1);
        Assert.NotEmpty(PoolManager.Instance.Object.GetAllInChildren<Projectile>());
    }

    [Fact]
    public void A_cooldown_carries_over_excess_time_and_can_be_reduced()
    {
        var skill = new SceneObject("skill").Add<EmptySkill>();
        skill.Setup(new SkillInfo { cool_time = 2000 });
        var readyTicks = 0;
        for (var tick = 1; tick <= 8; tick++)
        {
            skill.Tick(0.75f);
            if (!skill.CanActivate())
                continue;
            skill.Activate();
            // Collects the ticks as decimal digits: 3, then 36, then 368. The cooldown is 2 s, so
            // 0.25 s are left over at tick 3 and 0.5 s at tick 6, which is why the third wait
            // takes only two ticks. If the excess were lost, the third activation would come at
            // tick 9.
            readyTicks = readyTicks * 10 + tick;
        }
        Assert.Equal(368, readyTicks); // ready at the ticks 3, 6 and 8: after 2.25 s, 4.5 s and 6 s
        skill.SetCooltimeReduction(0.2f);
        skill.SetLevel(2);
        // Both values are 2 * (1 - 0.2) = 1.6 s. The last activation came after exactly 6 s, with
        // no excess, so the whole cooldown was still left.
        Assert.Equal((1.6f, 1.6f), (skill.CoolTime, skill.CoolTimeLeft));

        skill.Setup(new SkillInfo { cool_time = 0 }); // without a cooldown, a skill can be used only once
        Assert.True(skill.CanActivate());
        skill.Activate();
        skill.Tick(1000);
        Assert.False(skill.CanActivate());
    }

    [Fact]
    public void The_whip_hits_above_the_hero_and_in_the_direction_he_faces()
    {
        // The dummies stand above, below, to the left and to the right of the hero, in the same
        // order as the expected values.
        MonsterController[] victims = [_arena.SpawnDummy(0, 2), _arena.SpawnDummy(0, -2), _arena.SpawnDummy(-3.2f, -0.6f), _arena.SpawnDummy(3.2f, -0.6f)];
        Hero.Movement.Front = -Vector2.UnitX;
        _arena.SetHeroStats((EStat.Damage, 100));
        _arena.Learn(61001);
        HeadlessHost.RunFor(0.6f);
        var level = Table.Skill[61001].GetLevelData(1);
        // The hero faces left. The dummy above takes the first damage rate and the one on the left
        // takes the second, while those below and on the right keep their 1000 health.
        Assert.Equal([GetRemainingHp(level.DamageRate), 1000, GetRemainingHp(level.DamageRate2), 1000], victims.Select(it => it.Hp));

        static int GetRemainingHp(float rate) => 1000 - (int)MathF.Round(100 * rate);
    }

    /// <summary>While the hero is dead, the aura isn't notified of monsters that leave it.</summary>
    [Fact]
    public void After_a_revive_a_damage_aura_hits_only_the_monsters_inside_it()
    {
        _arena.SetHeroStats((EStat.Damage, 100));
        var (inside, outside) = (_arena.SpawnDummy(1), _arena.SpawnDummy(1.6f));
        _arena.Learn(60005);
        HeadlessHost.RunFor(0.1f);
        Hero.Dead();
        // Moves the monster away while the hero is dead, so the aura must find out by itself after
        // the revive that it is gone.
        outside.SetPosition(_arena.Center + new Vector2(7, 0));
        HeadlessHost.RunFor(0.1f);
        Hero.Revive(1000);
        HeadlessHost.RunFor(1); // the revive pushes all monsters away
        // Undoes the push for this monster only; the other one stays away.
        inside.SetPosition(_arena.Center + Vector2.UnitX);
        var hitCounts = (Inside: 0, Outside: 0);
        // Counting starts only now, so that hits from before the hero's death are left out.
        inside.onDamaged += (_, _) => hitCounts.Inside++;
        outside.onDamaged += (_, _) => hitCounts.Outside++;
        HeadlessHost.RunUntil(() => hitCounts.Inside > 0, 5);
        Assert.Equal((1, 0), hitCounts);
    }

    [Fact]
    public void Fire_statues_are_placed_on_opposite_sides_first()
    {
        // There are six directions, 0 to 5, so the opposite one is three steps away. From 5, three
        // statues take 5, then 2 on the opposite side, then 0 as the next after 5, and the result
        // is sorted. With more statues than directions, as in the last case, each statue still
        // gets a direction.
        Assert.Equal([0, 3], Skill_FireStatue.ChooseDirections(0, 2));
        Assert.Equal([0, 1, 3], Skill_FireStatue.ChooseDirections(0, 3));
        Assert.Equal([0, 2, 5], Skill_FireStatue.ChooseDirections(5, 3));
        Assert.Equal(8, Skill_FireStatue.ChooseDirections(1, 8).Count);
    }

    [Fact]
    public void Buffs_apply_once_to_the_whole_party_and_end_with_their_skill()
    {
        // The hero may already have a damage bonus, so the buff is measured against this value.
        var damage = Hero.Status.GetPercentAdd(EStat.Damage);
        _arena.Game.Skill.LearnSkill(Table.Skill[62003]);
        _arena.Game.Skill.LearnSkill(Table.Skill[62003]);
        // The skill was learned twice, and the total of 0.16 must reach each party member exactly
        // once.
        Assert.All(_arena.Game.Character.PcCaches, it => Assert.Equal(damage + 0.16f, it.Status.GetPercentAdd(EStat.Damage), 3));
        _arena.Game.Skill.RemoveSkill(_arena.Game.Skill.AllSkills[0]);
        Assert.Equal(damage, Hero.Status.GetPercentAdd(EStat.Damage), 4);
    }

    [Theory]
    [InlineData(0.5f, 60)]
    [InlineData(0.2f, 90)]
    public void Instant_healing_gets_the_bonus_for_low_health(float rate, int healed)
    {
        // The healing of 3000 restores 30 percent of the maximum, so 60 of 200. At 20 percent
        // health the bonus applies, which gives 60 * 1.5 = 90; at 50 percent it doesn't.
        _arena.SetHeroStats((EStat.IncHealUnder25, 0.5f));
        Hero.MaxHp = 200;
        Hero.Hp = (int)(200 * rate);
        // Creating an instant skill already applies its effect, so no time has to pass before the
        // check.
        SkillFactory.CreateNewSkill(new SkillInfo { skill_type = ESkillCategory.instant, buff_type = EBuffType.recover_hp, buff_basic = 3000 })!.Destroy();
        Assert.Equal((int)(200 * rate) + healed, Hero.Hp);
    }

    /// <summary>
    /// Has no effect of its own, so that the test sees only the cooldown logic of the base class.
    /// </summary>
    private sealed class EmptySkill : CoolTimeSkill
    {
        protected override System.Collections.IEnumerator Action()
        {
            yield break;
        }
    }
}
