using HVT.AutoMove;

namespace HVT;

public abstract partial class Game
{
    /// <summary>For the event that tells of a lost run: how strong the hero set out.</summary>
    protected int playerMaxHpForTrackingEvent { get; private set; }

    protected int playerDamageForTrackingEvent { get; private set; }

    /// <summary>Builds the run. The order is binding: each step uses what the earlier ones have set up.</summary>
    public virtual void Initialize(GameInitData data)
    {
        CurStage = Table.Stage[data.StageKey];
        var save = IngamePlayer.Run.character;
        var health = save.pcData.ConvertAll(static hero => hero.hp); // the party's maximum lacks its skills at first
        Character.Init();
        Skill.Init();
        Stage.Init();
        Level.Init();
        StageBuff.Init();
        StageBuff.Grant(CurStage.buff_count); // before any card is drawn: some change what comes

        var map = Table.Map[CurStage.map_key];
        CurrentMap = Map.LoadMap(map);
        SoundController.Instance.PlaySoundByKey(map.bgm_key);

        var main = Character.GetMainCharacter() ?? throw new InvalidOperationException($"Stage {data.StageKey} was started without a hero.");
        Characters = CreatePcObjects([main]);
        CurPlayer = Characters[0];
        CurPlayer.SetPosition(data.FromSavedData ? new(save.posX, save.posY) : CurrentMap.GetPosition(EMapPosition.PlayerStartPosition));
        var camera = IngameManager.Instance.Cam;
        camera.Target = CurPlayer;
        camera.Object.Position = CurPlayer.Position;

        CreateSkillObjects(Skill.AllSkills);
        for (var i = 0; i < health.Count; i++)
            if (Character.PcCaches[i].IsMain)
                CurPlayer.Restore(health[i]);
            else
                Character.PcCaches[i].Restore(health[i]);
        Skill.OnNewSkillLearn += OnLearnNewSkill;
        Skill.OnSkillLevelUp += OnLevelupSkill;
        Skill.OnRemoveSkill += OnRemoveSkill;

        CurrentMap.GenerateMapObjects(camera.Object, CurPlayer.Object);

        foreach (var key in CurStage.buff_default)
            if (Table.StageBuff.TryGetValue(key, out var buff))
                ApplyStageBuff(buff);
        if (CurStage.HasSpecialRule)
            ApplySpecialRules(CurStage.GetSpecialRules(), data.FromSavedData);

        playerMaxHpForTrackingEvent = main.MaxHp;
        playerDamageForTrackingEvent = (int)main.Status.GetValue(EStat.Damage);
        // A run that goes on may have taken the weapon as far as it goes, or to its evolved form.
        if (CurStage.IsFirstOfAll && IngameSkill.GetCurrentWeaponSkillOrDefault() is { } weapon && Skill.GetSkillOrNull(weapon) is { IsMaxLevel: false })
            Skill.skill_tan.Add(new SkillLearnData(weapon, 2));
    }

    /// <summary>After the screens exist and the first save is written.</summary>
    public virtual void OnStarted()
    {
        if (AiSettings.Current.AutoControl)
            PlayerCharacterAiController.Attach(CurPlayer, AiSettings.Current);
        // The program ended while the hero lay on the ground: the offer to get up again comes back.
        if (CurPlayer.Hp <= 0)
            CurPlayer.Dead();
    }

    public void ApplyStageBuff(StageBuffInfo info)
    {
        switch (info.type)
        {
            case EStageBuffType.magnetic_field:
                Add(EGlobalStat.Magnetic, info.amount);
                break;
            case EStageBuffType.mon_hp_up:
                Add(EGlobalStat.MonsterHpIncrement, info.amount);
                break;
            case EStageBuffType.mon_atk_up:
                Add(EGlobalStat.MonsterDamageIncrement, info.amount);
                break;
            case EStageBuffType.mon_speed_up:
                Add(EGlobalStat.MonsterSpeedIncrement, info.amount);
                break;
            case EStageBuffType.trap_atk_up:
                Add(EGlobalStat.TrapDamageIncrement, info.amount);
                break;
            case EStageBuffType.char_xp_down:
                Add(EGlobalStat.PlayerXpDown, info.amount);
                break;
            case EStageBuffType.char_sight_down:
                Add(EGlobalStat.PlayerSightDown, info.amount);
                break;
            case EStageBuffType.char_skill_buff_up:
                Add(EGlobalStat.PlayerSkillBuffUp, info.amount);
                break;
            case EStageBuffType.mon_all_up:
                Add(EGlobalStat.MonsterHpIncrement, info.amount);
                Add(EGlobalStat.MonsterDamageIncrement, info.param1);
                break;
            case EStageBuffType.skill_weapon_up:
                Add(EGlobalStat.WeaponSkillRateIncrement, info.amount);
                break;
        }

        void Add(EGlobalStat stat, int amount) =>
            GlobalStageStatus.AddModifier(stat, new StatModifier(amount.ToRate(), EModifierType.Flat, info));
    }

    /// <param name="resumed">The gifts of a start are not given again to a run that goes on.</param>
    public void ApplySpecialRules(List<ESpecialRule> rules, bool resumed = false)
    {
        foreach (var rule in rules)
            switch (rule)
            {
                case ESpecialRule.full_skill when !resumed:
                    Skill.GameMode_RollSelection();
                    break;
                case ESpecialRule.Lv11 when !resumed:
                    AddExp(Level.CalcExpToLevelUp(1, 11));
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
