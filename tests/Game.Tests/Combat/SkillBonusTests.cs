using System.Globalization;
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

/// <summary>Runs each attack skill against the same monsters, with and without the bonuses that should affect it.</summary>
public sealed class SkillBonusTests
{
    private const float Bonus = 0.6f;

    /// <param name="HitCount">Includes heals.</param>
    /// <param name="MaxDistance">Distance of the furthest hit.</param>
    /// <param name="MaxSpeed">Speed of the fastest projectile, in units per second.</param>
    /// <param name="MaxScale">Scale of the largest projectile.</param>
    private readonly record struct FightResult(int HitCount, long Damage, float MaxDistance, float MaxSpeed, float MaxScale);

    [Fact]
    public void Every_attack_skill_benefits_from_the_bonuses_for_its_kind()
    {
        GameContent.LoadTables();
        var failures = new List<string>();
        foreach (var row in Table.Skill.Values.Where(static row => row.skill_type == ESkillCategory.attack).DistinctBy(static row => (row.res, row.projectile_key)).ToList())
        {
            EProjectileType? projectileType = row.projectile_key > 0 ? Table.Projectile[row.projectile_key].type : null;
            var isProjectile = projectileType is not (null or EProjectileType.proj_spin or EProjectileType.trigger_mine);
            var fliesStraight = projectileType is EProjectileType.proj_linear or EProjectileType.proj_linear_reflect or EProjectileType.proj_linear_reflect_diagonal;
            var isDrone = row.res.Contains("Drone") || row.res.Contains("Nailgun");
            var isWeapon = row.res_weapon.Length > 0;

            var withoutBonus = SimulateFight(row, null);
            if (isProjectile)
            {
                Expect(EStat.IncBulletSpeed, it => HasGrownByBonus(it.MaxSpeed, withoutBonus.MaxSpeed, 0.08f));
                Expect(EStat.IncBulletScale, it => HasGrownByBonus(it.MaxScale, withoutBonus.MaxScale, 0.01f));
            }
            if (row.duration_time > 0)
                Expect(EStat.IncBuffDuration, it => it.HitCount > withoutBonus.HitCount);
            if (isDrone ? isProjectile : !fliesStraight)
                Expect(EStat.IncAttackRange, it => it.HitCount > withoutBonus.HitCount || it.MaxDistance > withoutBonus.MaxDistance * 1.1f);
            if (isWeapon)
                Expect(EStat.IncWeaponDamage, it => it.HitCount == withoutBonus.HitCount && HasGrownByBonus(it.Damage, withoutBonus.Damage, 0.01f));

            void Expect(EStat stat, Func<FightResult, bool> isImproved)
            {
                var withBonus = SimulateFight(row, stat);
                if (!isImproved(withBonus))
                    failures.Add(string.Create(CultureInfo.InvariantCulture, $"{row.key_number} {row.res}, {stat}: {withoutBonus} became {withBonus}"));
            }
        }
        Assert.True(failures.Count == 0, string.Join('\n', failures));
    }

    private static bool HasGrownByBonus(float now, float before, float tolerance) => Math.Abs(now / before - 1 - Bonus) < tolerance;

    /// <summary>Surrounds the hero with a ring of monsters that widens repeatedly until it is out of reach.</summary>
    private static FightResult SimulateFight(SkillInfo row, EStat? stat)
    {
        const int MonsterCount = 24;
        using var arena = new Arena();
        var (hits, damage, distance, reach, speed, size) = (0, 0L, 0f, 0f, 0f, 0f);
        var monsters = new MonsterController[MonsterCount];
        for (var i = 0; i < MonsterCount; i++)
        {
            monsters[i] = arena.SpawnDummy(2, hp: int.MaxValue);
            monsters[i].onDamaged += (_, hitDamage) => (hits, damage, reach) = (hits + 1, damage + hitDamage, Math.Max(reach, distance));
        }
        arena.SetHeroStats((EStat.Damage, 1000));
        arena.Hero.onHeal += _ => hits++;
        if (stat is { } bonus)
            arena.Hero.Status.AddModifier(bonus, new StatModifier(Bonus, EModifierType.Flat, null));
        arena.Learn(row.key_number);

        var positions = new Dictionary<Handle<Projectile>, Vector2>();
        for (var frame = 0; frame < 12 * 60; frame++)
        {
            distance = 1 + 14 * MathF.Pow(frame % 175 / 175f, 2);
            for (var i = 0; i < MonsterCount; i++)
                monsters[i].SetPosition(arena.Center + Util.AngleToVector(i * 360f / MonsterCount) * distance);
            HeadlessHost.RunFrames(1);
            foreach (var shot in PoolManager.Instance.Object.GetAllInChildren<Projectile>().Concat(IngameManager.Instance.PlayerParent.GetAllInChildren<Projectile>()))
            {
                var place = shot.Object.Position;
                if (positions.TryGetValue(shot, out var before))
                    speed = Math.Max(speed, Vector2.Distance(place, before) * 60);
                positions[shot] = place;
                size = Math.Max(size, shot.Object.WorldScale.X);
            }
        }
        return new FightResult(hits, damage, reach, speed, size);
    }
}
