using System.Globalization;
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Combat;

/// <summary>Runs each attack skill against the same monsters, with and without the bonuses that should affect it.</summary>
public sealed class SkillBonusTests
{
    private const float Bonus = 0.6f;

    /// <param name="Hits">Includes heals.</param>
    /// <param name="Reach">Distance of the furthest hit.</param>
    /// <param name="Speed">Speed of the fastest projectile, in units per second.</param>
    /// <param name="Size">Scale of the largest projectile.</param>
    private readonly record struct FightResult(int Hits, long Damage, float Reach, float Speed, float Size);

    [Fact]
    public void Every_attack_skill_benefits_from_the_bonuses_for_its_kind()
    {
        GameContent.LoadTables();
        var failures = new List<string>();
        foreach (var row in Table.Skill.Values.Where(static row => row.skill_type == ESkillCategory.attack).DistinctBy(static row => (row.res, row.projectile_key)).ToList())
        {
            EProjectileType? shot = row.projectile_key > 0 ? Table.Projectile[row.projectile_key].type : null;
            var flies = shot is not (null or EProjectileType.proj_spin or EProjectileType.trigger_mine);
            var plain = shot is EProjectileType.proj_linear or EProjectileType.proj_linear_reflect or EProjectileType.proj_linear_reflect_diagonal;
            var drone = row.res.Contains("Drone") || row.res.Contains("Nailgun");
            var weapon = row.res_weapon.Length > 0;

            var usual = SimulateFight(row, null);
            if (flies)
            {
                Expect(EStat.IncBulletSpeed, it => HasGrownByBonus(it.Speed, usual.Speed, 0.08f));
                Expect(EStat.IncBulletScale, it => HasGrownByBonus(it.Size, usual.Size, 0.01f));
            }
            if (row.duration_time > 0)
                Expect(EStat.IncBuffDuration, it => it.Hits > usual.Hits);
            if (drone ? flies : !plain)
                Expect(EStat.IncAttackRange, it => it.Hits > usual.Hits || it.Reach > usual.Reach * 1.1f);
            if (weapon)
                Expect(EStat.IncWeaponDamage, it => it.Hits == usual.Hits && HasGrownByBonus(it.Damage, usual.Damage, 0.01f));

            void Expect(EStat stat, Func<FightResult, bool> helps)
            {
                var more = SimulateFight(row, stat);
                if (!helps(more))
                    failures.Add(string.Create(CultureInfo.InvariantCulture, $"{row.key_number} {row.res}, {stat}: {usual} became {more}"));
            }
        }
        Assert.True(failures.Count == 0, string.Join('\n', failures));
    }

    private static bool HasGrownByBonus(float now, float before, float slack) => Math.Abs(now / before - 1 - Bonus) < slack;

    /// <summary>Surrounds the hero with a ring of monsters that widens repeatedly until it is out of reach.</summary>
    private static FightResult SimulateFight(SkillInfo row, EStat? stat)
    {
        const int Ring = 24;
        using var arena = new Arena();
        var (hits, damage, distance, reach, speed, size) = (0, 0L, 0f, 0f, 0f, 0f);
        var ring = new MonsterController[Ring];
        for (var i = 0; i < Ring; i++)
        {
            ring[i] = arena.SpawnDummy(2, hp: int.MaxValue);
            ring[i].onDamaged += (_, hurt) => (hits, damage, reach) = (hits + 1, damage + hurt, Math.Max(reach, distance));
        }
        arena.SetHeroStats((EStat.Damage, 1000));
        arena.Hero.onHeal += _ => hits++;
        if (stat is { } bonus)
            arena.Hero.Status.AddModifier(bonus, new StatModifier(Bonus, EModifierType.Flat, null));
        arena.Learn(row.key_number);

        var places = new Dictionary<Handle<Projectile>, Vector2>();
        for (var frame = 0; frame < 12 * 60; frame++)
        {
            distance = 1 + 14 * MathF.Pow(frame % 175 / 175f, 2);
            for (var i = 0; i < Ring; i++)
                ring[i].SetPosition(arena.Center + Util.AngleToVector(i * 360f / Ring) * distance);
            HeadlessHost.RunFrames(1);
            foreach (var shot in PoolManager.Instance.Object.GetAllInChildren<Projectile>().Concat(IngameManager.Instance.PlayerParent.GetAllInChildren<Projectile>()))
            {
                var place = shot.Object.Position;
                if (places.TryGetValue(shot, out var before))
                    speed = Math.Max(speed, Vector2.Distance(place, before) * 60);
                places[shot] = place;
                size = Math.Max(size, shot.Object.WorldScale.X);
            }
        }
        return new FightResult(hits, damage, reach, speed, size);
    }
}
