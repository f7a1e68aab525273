using System.Numerics;

namespace HVT;

/// <summary>The hero object, its skill objects, and switching between party members.</summary>
public abstract partial class Game
{
    private const string HeroTemplate = "PlayableCharacter/chrBase";
    private const string HeroSwitchEffect = "Effect/Common/fx_common_change";
    private const string SkillEvolutionEffect = "Effect/Common/fx_skill_evolved";
    private const float KnockbackRadius = 6;

    public List<PC> CreatePcObjects(List<IngameCharacterCache> party)
    {
        var heroes = new List<PC>(party.Count);
        foreach (var member in party)
        {
            var hero = ResourceManager.Instantiate<PC>(HeroTemplate)!;
            hero.Init(member);
            hero.Object.SetParent(IngameManager.Instance.PlayerParent);
            hero.onDead += OnPlayerDead;
            hero.SetViewActive(true);
            hero.SetState(EPlayerState.Idle);
            heroes.Add(hero);
        }
        return heroes;
    }

    public void CreateSkillObjects(List<IngameSkillCache> learnedSkills)
    {
        for (var i = 0; i < learnedSkills.Count; i++)
        {
            if (SkillFactory.CreateNewSkill(learnedSkills[i].Info) is not { } skill)
                continue;
            if (learnedSkills[i].Info.skill_type == ESkillCategory.instant)
            {
                skill.Object.Destroy(); // no longer needed: instant skills take effect on creation
                continue;
            }
            if (learnedSkills[i].Level > 1)
                skill.SetLevel(learnedSkills[i].Level);
            Skills.Add(skill);
            CurPlayer.EquipSkill(skill);
        }
    }

    public void OnLearnNewSkill(IngameSkillCache learnedSkill)
    {
        CreateSkillObjects([learnedSkill]);
        if (learnedSkill.Info.IsUpgradeSkill)
            Effects.PlayAttached(SkillEvolutionEffect, CurPlayer.Object);
    }

    public void OnLevelupSkill(IngameSkillCache learnedSkill)
    {
        var skill = GetSkillObject(learnedSkill);
        skill.LevelUp();
        skill.SetActivator(CurPlayer);
        if (skill.Object.Active) // skills are inactive while the hero is dead
            skill.Activate();
    }

    public void OnRemoveSkill(IngameSkillCache learnedSkill)
    {
        var skill = GetSkillObject(learnedSkill);
        CurPlayer.UnEquipSkill(skill);
        Skills.Remove(skill);
        skill.Destroy();
    }

    private Skill GetSkillObject(IngameSkillCache learnedSkill) =>
        Skills.Find(skill => skill.Key == learnedSkill.Info.key_number)
            ?? throw new InvalidOperationException($"Skill {learnedSkill.Info.key_number} is learned, but has no skill object.");

    /// <summary>Moves roaming skill objects, e.g. a bouncing ball, to the hero, so that closing gates don't lock them out.</summary>
    public void ReActivateSkill()
    {
        foreach (var skill in Skills)
            if (skill is IReturnableSkill returnable)
                returnable.ReturnTo(CurPlayer.Position);
    }

    // ---- switching heroes

    public void TrySwitchPlayer()
    {
        if (!EnableTagSystem || IsGameEnd || CurPlayer.IsDead || !Character.CheckSwitchCooltimePassed())
            return;
        var target = Character.GetNextCharacter();
        Ui?.ShowHeroSwitch(CurPlayer.Cache.Data.chrKey, target.Data.chrKey);
        DelayedSwitchCharacter(target).Forget();
    }

    /// <summary>Loads another party member into the hero object. The skills stay equipped and use the new hero's stats.</summary>
    public async Task DelayedSwitchCharacter(IngameCharacterCache target)
    {
        var facing = CurPlayer.Movement.Front;
        CurPlayer.Init(target);
        CurPlayer.SetViewActive(true);
        CurPlayer.SetState(EPlayerState.Idle);
        CurPlayer.SetMoveDirection(facing);
        Character.SwitchPlayer(target.Data.chrKey);

        if (Effects.Play(HeroSwitchEffect, CurPlayer.Position) is { } effect)
            ResourceManager.DestroyAfterTime(effect, 3);
        BattleSound.HeroSwitch.Play();
        KnockBackNearbyMonsters();
        UiEvents.Raise(UiEvent.Ingame_PlayerSwitch);
        await Async.Delay(0.8f, CTS.Token);
    }

    /// <summary>Pushes nearby monsters away from the hero. Those that are immune to knockback are teleported.</summary>
    public void ClearSpaceAroundHero()
    {
        KnockBackNearbyMonsters();
        for (var i = allMonsters.Count - 1; i >= 0; i--)
            if (allMonsters[i].m_immuneKnockback)
                allMonsters[i].MoveOutOfAttackRange();
    }

    public void KnockBackNearbyMonsters()
    {
        for (var i = allMonsters.Count - 1; i >= 0; i--)
        {
            var away = allMonsters[i].Position - CurPlayer.Position;
            if (away.Length() is < KnockbackRadius and var distance)
                allMonsters[i].Knockback(away, 2 * MathF.Sqrt(KnockbackRadius - distance), 0.8f);
        }
    }
}

/// <summary>A skill whose object moves freely on the battlefield. It has to return to the hero before gates close.</summary>
public interface IReturnableSkill
{
    void ReturnTo(Vector2 heroPosition);
}
