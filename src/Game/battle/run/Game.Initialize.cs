using System.Numerics;
using HVT.AutoMove;

namespace HVT;

public abstract partial class Game
{
    /// <summary>The hero's maximum health at the start of the run, for analytics events.</summary>
    protected int playerMaxHpForTrackingEvent { get; private set; }

    protected int playerDamageForTrackingEvent { get; private set; }

    /// <summary>Creates the run. The order matters: each step uses the results of earlier ones.</summary>
    public virtual void Initialize(GameInitData data)
    {
        CurStage = Table.Stage[data.StageKey];
        var save = IngamePlayer.CurrentRun.character;
        // Copy the saved health first: Character.Init limits it to the maximum health without skill bonuses.
        var health = save.pcData.ConvertAll(static hero => hero.hp);
        Character.Init();
        Skill.Init();
        Stage.Init();
        Level.Init();
        StageBuff.Init();
        StageBuff.GrantBuffs(CurStage.buff_count); // before any skills are offered, because some buffs change their odds

        var map = Table.Map[CurStage.map_key];
        CurrentMap = Map.LoadMap(map);
        SoundController.Instance.PlaySoundByKey(map.bgm_key);
        BattleSounds.PreloadMusic();

        var main = Character.GetMainCharacter() ?? throw new InvalidOperationException($"Stage {data.StageKey} was started without a hero.");
        SpawnHero(main, data.FromSavedData ? new(save.posX, save.posY) : CurrentMap.GetPosition(EMapPosition.PlayerStartPosition));
        CreateSkillObjects(Skill.AllSkills);
        RestoreHealth(health);
        Skill.OnNewSkillLearn += OnLearnNewSkill;
        Skill.OnSkillLevelUp += OnLevelupSkill;
        Skill.OnRemoveSkill += OnRemoveSkill;

        CurrentMap.GenerateMapObjects(IngameManager.Instance.Cam.Object, CurPlayer.Object);

        foreach (var key in CurStage.buff_default)
            if (Table.StageBuff.TryGetValue(key, out var buff))
                ApplyStageBuff(buff);
        if (CurStage.HasSpecialRule)
            ApplySpecialRules(CurStage.GetSpecialRules(), data.FromSavedData);

        playerMaxHpForTrackingEvent = main.MaxHp;
        playerDamageForTrackingEvent = (int)main.Status.GetValue(EStat.Damage);
        if (CurStage.IsFirstStage && IngameSkill.GetCurrentWeaponSkillOrDefault() is { } weapon)
            Skill.skill_tan.Add(new SkillLearnData(weapon, 2));
    }

    private void SpawnHero(IngameCharacterCache hero, Vector2 position)
    {
        Characters = CreatePcObjects([hero]);
        CurPlayer = Characters[0];
        CurPlayer.SetPosition(position);
        var camera = IngameManager.Instance.Cam;
        camera.Target = CurPlayer;
        camera.Object.Position = CurPlayer.Position;
    }

    /// <param name="health">Saved health of all party members, in party order.</param>
    private void RestoreHealth(List<int> health)
    {
        for (var i = 0; i < health.Count; i++)
            if (Character.PcCaches[i].IsMain)
                CurPlayer.RestoreHp(health[i]);
            else
                Character.PcCaches[i].RestoreHp(health[i]);
    }

    /// <summary>Called after the UI has been initialized and the run has been saved for the first time.</summary>
    public virtual void OnStarted()
    {
        if (IsWon)
        {
            EndGameAfterTime(true, 1).Forget();
            return;
        }
        if (AiSettings.Current.AutoControl)
            PlayerCharacterAiController.Attach(CurPlayer, AiSettings.Current);
        // The game was closed while the hero was dead: offer the revive again.
        if (CurPlayer.Hp <= 0)
            CurPlayer.Dead();
    }

    public void ApplyStageBuff(StageBuffInfo info)
    {
        (EGlobalStat Stat, int Amount)[] changes = info.type switch
        {
            EStageBuffType.magnetic_field => [(EGlobalStat.Magnetic, info.amount)],
            EStageBuffType.mon_hp_up => [(EGlobalStat.MonsterHpIncrement, info.amount)],
            EStageBuffType.mon_atk_up => [(EGlobalStat.MonsterDamageIncrement, info.amount)],
            EStageBuffType.mon_speed_up => [(EGlobalStat.MonsterSpeedIncrement, info.amount)],
            EStageBuffType.trap_atk_up => [(EGlobalStat.TrapDamageIncrement, info.amount)],
            EStageBuffType.char_xp_down => [(EGlobalStat.PlayerXpDown, info.amount)],
            EStageBuffType.char_sight_down => [(EGlobalStat.PlayerSightDown, info.amount)],
            EStageBuffType.char_skill_buff_up => [(EGlobalStat.PlayerSkillBuffUp, info.amount)],
            EStageBuffType.mon_all_up => [(EGlobalStat.MonsterHpIncrement, info.amount), (EGlobalStat.MonsterDamageIncrement, info.param1)],
            EStageBuffType.skill_weapon_up => [(EGlobalStat.WeaponSkillRateIncrement, info.amount)],
            _ => [],
        };
        foreach (var (stat, amount) in changes)
            GlobalStageStatus.AddModifier(stat, new StatModifier(amount.ToRate(), EModifierType.Flat, info));
    }

    /// <param name="resumed">Whether the run comes from a save, which already includes the starting bonuses.</param>
    public void ApplySpecialRules(List<ESpecialRule> rules, bool resumed = false)
    {
        foreach (var rule in rules)
            switch (rule)
            {
                case ESpecialRule.full_skill when !resumed:
                    Skill.GameMode_RollSelection();
                    break;
                case ESpecialRule.Lv11 when !resumed:
                    // Stage buffs that reduce experience are already active. Cancel them out: they must not reduce this starting bonus.
                    var buffReduction = StageBuff.GetStageBuffs().Where(static it => it.type == EStageBuffType.char_xp_down).Sum(static it => it.amount.ToRate());
                    AddExp(Level.CalcExpToLevelUp(1, 11), GlobalStageStatus.GetValue(EGlobalStat.PlayerXpDown) - buffReduction);
                    break;
                case ESpecialRule.no_xp:
                    DropExpObject = false;
                    break;
                case ESpecialRule.no_revive:
                    EnableReviveSystem = false;
                    break;
                case ESpecialRule.no_tag:
                    EnableTagSystem = false;
                    break;
                case ESpecialRule.no_gold:
                    EnableGoldSystem = false;
                    break;
                case ESpecialRule.no_bossreward:
                    EnableBossRewardSystem = false;
                    break;
            }
    }
}
