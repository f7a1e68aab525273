/*
 * Turns table rows into skills that are set up and have a level. The two overloads of
 * CreateNewSkill share the same order: create the object with its skill component, call Setup with
 * the row, then SetLevel. Hero rows choose between a template, a plain status component and an
 * immediate effect, which ApplyInstantEffect carries out; monster rows choose a component type by
 * monster_skill_type. An unknown hero category yields null, whereas an unknown monster type
 * throws.
 */
namespace HVT;

/// <summary>Creates skills from their table rows.</summary>
public static class SkillFactory
{
    /// <summary>
    /// Creates a skill of the hero. Returns null for unknown categories. Instant skills take effect immediately; the
    /// caller then has to destroy the returned object.
    /// </summary>
    public static Skill? CreateNewSkill(SkillInfo info)
    {
        Skill skill;
        switch (info.skill_type)
        {
            case ESkillCategory.attack:
                // The template named by the row has to carry a Skill component. A wrong row fails
                // here, with its key and res in the message, rather than later in Setup.
                skill = Template.Create(info.res).Get<Skill>() ?? throw new InvalidOperationException($"skill {info.key_number}, res: \"{info.res}\" has no {nameof(Skill)}.");
                break;
            case ESkillCategory.buff:
                // A buff needs no template: a bare object named after the row's key holds the
                // component.
                skill = new SceneObject(info.key_number.ToString()).Add<PassiveSkill_Status>();
                break;
            case ESkillCategory.instant:
                // The effect has already happened when this case returns. The InstantSkill object
                // skips Setup and SetLevel below, so it has neither row nor level; being non-null,
                // it lets the caller tell this case from an unknown category.
                ApplyInstantEffect(info);
                return new SceneObject(nameof(InstantSkill)).Add<InstantSkill>();
            default:
                return null;
        }
        // Setup has to come before SetLevel, because the skills' OnLevelChanged methods look up
        // the level's data through Info.
        skill.Setup(info);
        skill.SetLevel(1);
        return skill;
    }

    /// <summary>Creates a skill of a monster. The caller has to call <see cref="Skill.SetActivator"/>.</summary>
    public static Skill CreateNewSkill(MonsterSkillInfo info, int level)
    {
        var skillObject = new SceneObject(info.name);
        // A new EMonsterSkillType needs an arm here, or creating a skill of that type throws.
        Skill skill = info.monster_skill_type switch
        {
            EMonsterSkillType.sky_attack => skillObject.Add<MonsterSkill_SkyAttack>(),
            EMonsterSkillType.jump_attack_splash_damage => skillObject.Add<MonsterSkill_JumpAttackSplashDamage>(),
            EMonsterSkillType.hide_and_attack => skillObject.Add<MonsterSkill_HideAndAttack>(),
            EMonsterSkillType.multi_shot_bounce => skillObject.Add<MonsterSkill_MultiShotBounce>(),
            EMonsterSkillType.throw_normal_guided_slow => skillObject.Add<MonsterSkill_ThrowNormalGuidedSlow>(),
            EMonsterSkillType.multi_shot => skillObject.Add<MonsterSkill_MultiShot>(),
            EMonsterSkillType.multi_missile => skillObject.Add<MonsterSkill_MultiMissile>(),
            EMonsterSkillType.multi_guided_missile => skillObject.Add<MonsterSkill_MultiGuidedMissile>(),
            EMonsterSkillType.rush_multi => skillObject.Add<MonsterSkill_RushMulti>(),
            EMonsterSkillType.rush_multi_direct => skillObject.Add<MonsterSkill_RushMultiDirect>(),
            EMonsterSkillType.summon_monsters => skillObject.Add<MonsterSkill_SummonMonsters>(),
            EMonsterSkillType.summon_monster_once => skillObject.Add<MonsterSkill_SummonMonsterOnce>(),
            EMonsterSkillType.summon_traps => skillObject.Add<MonsterSkill_SummonTraps>(),
            EMonsterSkillType.spin_object => skillObject.Add<MonsterSkill_SpinObject>(),
            EMonsterSkillType.attack_normal_throw_return => skillObject.Add<MonsterSkill_AttackNormalThrowReturn>(),
            EMonsterSkillType.attack_splash_drop => skillObject.Add<MonsterSkill_AttackSplashDrop>(),
            EMonsterSkillType.attack_mine_splash => skillObject.Add<MonsterSkill_AttackMineSplash>(),
            EMonsterSkillType.summon_thorn => skillObject.Add<MonsterSkill_SummonThorn>(),
            EMonsterSkillType.move_poison_area => skillObject.Add<MonsterSkill_MovePoisonArea>(),
            EMonsterSkillType.poison_area => skillObject.Add<MonsterSkill_PoisonArea>(),
            EMonsterSkillType.explosion_area => skillObject.Add<MonsterSkill_ExplosionArea>(),
            EMonsterSkillType.flame => skillObject.Add<MonsterSkill_Flame>(),
            _ => throw new InvalidOperationException($"monster skill {info.key_number} has the unknown monster_skill_type {info.monster_skill_type}."),
        };
        // Unlike a hero's skill, which starts at level 1, a monster's skill begins at the level
        // that the caller passes.
        skill.Setup(info);
        skill.SetLevel(level);
        return skill;
    }

    /// <summary>
    /// Changes the running game directly and keeps no state. Buff values without a case have no
    /// effect, yet CreateNewSkill still returns an InstantSkill for them.
    /// </summary>
    private static void ApplyInstantEffect(SkillInfo info)
    {
        switch (info.GetInstantBuff())
        {
            case EInstantBuff.GetGold:
                Game.Current.AddReward_Gold(info.buff_basic);
                break;
            case EInstantBuff.RecoverHp:
                // buff_basic is in ten-thousandths here, so 2500 is passed on as 0.25. For gold,
                // the same field is used as the plain amount.
                Game.Current.CurPlayer.HealWithEffect(info.buff_basic / 10000f);
                break;
        }
    }
}
