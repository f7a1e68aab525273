namespace HVT;

/// <summary>Handles all hits: damage, knockback and ailments, then damage numbers and statistics.</summary>
/// <remarks>Must be reentrant: the death of a target can cause more hits before the call returns.</remarks>
public abstract partial class Game
{
    /// <summary>Raised when the hero takes damage. The event is static, so unsubscribe before the battle ends.</summary>
    public static event Action<AttackResultData>? HeroHit;

    public void Attack(Damageable? attacker, Damageable defencer, SkillDamageData attack) => AttackTick(attacker, defencer, attack, 0);

    /// <param name="tick">For continuous damage: seconds since the last hit. 0 for a single hit.</param>
    public void AttackTick(Damageable? attacker, Damageable defencer, SkillDamageData attack, float tick)
    {
        if (attacker is not CharacterBase from)
            return;
        var damage = from.Status.GetStatOrNull(EStat.Damage) ?? throw new InvalidOperationException($"{from.Object.Name} has no damage stat.");
        var percent = damage.PercentAdd;
        var weapon = (attack.damageTag & EDamageTagFlag.Weapon) != 0;
        var knockbackForce = attack.source is Skill { Info.knockback: var knockback } ? knockback * (1 + (weapon ? from.Status.GetValue(EStat.IncWeaponKnockback) : 0)) : 0;

        if (from is PC && defencer is MonsterController targetMonster)
        {
            Combo.AddCombo();
            if (targetMonster is BossMonster)
                percent += from.Status.GetValue(EStat.IncDmgToBoss);
            if (weapon)
            {
                percent += from.Status.GetValue(EStat.IncWeaponDamage);
                if (targetMonster.MonsterType == EMonsterType.Normal && GlobalRandom.Value < from.Status.GetValue(EStat.WeaponCullingStrikeNormalMonster))
                {
                    targetMonster.Dead();
                    return;
                }
            }
        }
        else if (defencer is PC hero && from is MonsterController attackingMonster)
            percent = AdjustDamageBonus(hero, attackingMonster, attack.damageTag, percent);

        var rate = tick > 0 ? attack.damageRate * tick : attack.damageRate;
        var crit = GlobalRandom.Value < from.Status.GetValue(EStat.CritChance);
        if (crit)
            rate *= 1 + from.Status.GetValue(EStat.CritDamage);
        if (defencer is CharacterBase targetCharacter)
            rate *= 1 - targetCharacter.Status.GetValue(EStat.Defence) - targetCharacter.Status.GetValue(EStat.DamageReduction);

        var result = CalculateHit(attacker, defencer, damage.Flat * (1 + percent) * rate, tick);
        (result.damageRate, result.crit, result.source) = (attack.damageRate, crit, attack.source);
        defencer.TakeDamage(result.finalDamage);
        if (!defencer.IsDead)
        {
            if (knockbackForce > 0 && defencer is IKnockbackable knockbackTarget)
                knockbackTarget.Knockback(defencer.Position - attacker.Position, knockbackForce * 0.01f);
            if (attack.ailment is { } ailment)
                StartAilment(ailment, result);
        }
        HandleAttackResult(result);
    }

    /// <summary>Deals the damage of one ailment tick. It can't be critical, and ignores defense and other stats.</summary>
    public void AttackAilment(Damageable? attacker, Damageable defencer, AttackData attack)
    {
        var result = CalculateHit(attacker, defencer, attack.damage * attack.tick, attack.tick);
        (result.damageRate, result.source) = (1, attack.source);
        defencer.TakeDamage(result.finalDamage);
        HandleAttackResult(result);
    }

    public void HandleAttackResult(in AttackResultData data)
    {
        if (data.defencer is MonsterController monster)
            monster.ShowDamageText(data.finalDamage, data.crit);
        else if (data.defencer is PC)
            HeroHit?.Invoke(data);
        if (data.attacker is PC)
            PC.RecordHighestDamage(data);
    }

    /// <summary>Rounds to an integer of at least 1. Returns 1 for infinity and NaN.</summary>
    public static int RoundDamage(float damage) => float.IsFinite(damage) ? (int)Math.Clamp(Math.Round((double)damage), 1, int.MaxValue) : 1;

    private static AttackResultData CalculateHit(Damageable? attacker, Damageable defencer, float damage, float tick)
    {
        var final = RoundDamage(damage);
        var kill = final >= defencer.Hp;
        return new AttackResultData
        {
            attacker = attacker,
            defencer = defencer,
            tick = tick,
            damage = damage,
            finalDamage = final,
            realDamage = Math.Min(final, defencer.Hp),
            kill = kill,
            overKillDamage = kill ? Math.Max(damage - defencer.Hp, 0) : 0,
            prevHp = defencer.Hp,
        };
    }

    /// <summary>Subtracts the hero's damage reductions from a monster's damage bonus, and adds the stage buffs.</summary>
    private float AdjustDamageBonus(PC hero, MonsterController monster, EDamageTagFlag tag, float percent)
    {
        if (monster is BossMonster)
            percent -= hero.Status.GetValue(EStat.DecDmgFromBoss);
        if (monster.IsTrap)
            percent -= hero.Status.GetValue(EStat.DecDmgFromTrap);
        if ((tag & EDamageTagFlag.Projectile) != 0)
            percent -= hero.Status.GetValue(EStat.DecDmgFromBullet);
        if ((tag & EDamageTagFlag.Magnet) != 0)
            percent -= hero.Status.GetValue(EStat.DecDmgFromMagnet);
        return percent + GlobalStageStatus.GetValue(monster.IsTrap ? EGlobalStat.TrapDamageIncrement : EGlobalStat.MonsterDamageIncrement);
    }

    private static void StartAilment(EAilmentType ailment, AttackResultData hit)
    {
        var consts = Table.Const;
        switch (ailment)
        {
            case EAilmentType.Fire:
                Start<Ignite>(consts.ailment_fire_dmg_rate, consts.ailment_fire_default_duration);
                break;
            case EAilmentType.Spark:
                Start<Thunder>(consts.ailment_spark_dmg_rate, consts.ailment_spark_default_duration);
                break;
            case EAilmentType.Poison:
                Start<Poison>(consts.ailment_poison_dmg_rate, consts.ailment_poison_default_duration);
                break;
            case EAilmentType.Dark:
                Start<Dark>(consts.ailment_dark_dmg_rate, consts.ailment_dark_default_duration);
                break;
        }

        void Start<T>(int rate, int duration) where T : AilmentInvoker, new() =>
            AilmentInvoker.AddAilment<T>(hit.defencer, new(0, (int)(hit.damage * rate.ToRate()), duration.ToTime(), hit.attacker, hit.source));
    }
}

public interface IKnockbackable
{
    void Knockback(System.Numerics.Vector2 direction, float force);
}
