namespace HVT;

public enum EStageType
{
    normal = 0,
    daily_main = 1,
    daily = 2,
    boss_raid = 3,
    survival = 4,
}

/// <summary>The battle mode.</summary>
public enum EGameType
{
    normal = 0,
    normal_noguardian = 1,
    kill_all = 2,
    boss_raid = 3,
    survival = 4,
}

public enum ESpecialRule
{
    full_skill = 0,
    Lv11 = 1,
    no_xp = 2,
    no_revive = 3,
    no_tag = 4,
    no_gold = 5,
    no_bossreward = 6,
}

/// <summary>A stage: its map, waves, bosses, energy cost and special rules.</summary>
public sealed class StageInfo : TableInfo<int>
{
    [KeyOf<StageInfo>] public const int FirstStageKey = 41001;

    [KeyOf<StageInfo>] private const int ResearchStageKey = 42301;

    public int key_number;
    public int chapter_num;
    public int stage_num;
    public string res_icon = "";
    public EStageType stage_type;
    public string name = ""; // localization key; if empty, a normal stage is named by chapter and stage number
    public string desc = "";
    public int map_key;
    public int magnet_start; // delay before the magnetic field advances, in hundredths of a second; negative = no magnetic field
    public int magnet_speed; // hundredths of a world unit per second
    public int magnet_damage;
    [CommaSeparated]
    public int[] buff_default = []; // stage buffs that every run has; "1,2" in the table
    public int buff_count; // number of additional random stage buffs
    public int guard_mid_key1; // guardian that spawns before the first mid-boss; 0 = no first mid-boss
    public int guard_mid_level1;
    public int guard_mid_key2; // 0 = no second mid-boss
    public int guard_mid_level2;
    public int guard_final_key;
    public int guard_final_level;
    public int boss_mid_key1;
    public int boss_mid_level1;
    public int boss_mid_key2;
    public int boss_mid_level2;
    public int boss_final_key; // the final boss, which also represents the stage on the world map
    public int boss_final_level;
    public int sequence;
    public int cost_energy;
    public int xp; // account XP for a win
    public int ingame_box; // drop group of destructible ruins; 0 = no drops
    public int clear_reward; // drop group for clearing the stage; in normal stages, the final boss drops it
    public EGameType game_type;
    public int game_value; // for survival stages: duration of the battle in seconds
    public string open_day = ""; // days of the week in UTC, "1,3" (0 = Sunday); empty or "all" = every day
    public int daily_ticket; // plays per day
    public string[] reward_icon = [];
    public string special_rule = ""; // ESpecialRule names, comma-separated

    public static int LastStageKey => Table.Stage.Values.Last(static row => row.stage_type == EStageType.normal).key_number;

    public override int Key => key_number;

    public string StageName_Localized => GetStageName_Localized();
    public string StageDesc_Localized => LocalizationManager.GetLocalizedString(desc);

    public bool IsFirstStage => this is { stage_type: EStageType.normal, chapter_num: 1, stage_num: 1 };

    /// <summary>Whether monsters of this stage drop research points instead of gold.</summary>
    public bool DropsResearchPoints => key_number == ResearchStageKey;

    public bool HasSpecialRule => !string.IsNullOrEmpty(special_rule);

    public string GetStageName_Localized()
    {
        if (!string.IsNullOrEmpty(name))
            return LocalizationManager.GetLocalizedString(name);
        return stage_type == EStageType.normal
            ? string.Format(LocalizationManager.GetLocalizedString("stage_name_normal"), chapter_num, stage_num)
            : "";
    }

    /// <summary>Parses <see cref="special_rule"/>. Unknown names are skipped.</summary>
    public List<ESpecialRule> GetSpecialRules()
    {
        var rules = new List<ESpecialRule>();
        if (HasSpecialRule)
        {
            foreach (var piece in special_rule.Split(','))
            {
                if (Enum.TryParse<ESpecialRule>(piece, out var rule))
                    rules.Add(rule);
            }
        }
        return rules;
    }

    public int GetMidBossCount() => (boss_mid_key1 > 0 ? 1 : 0) + (boss_mid_key2 > 0 ? 1 : 0);

    public override void CheckDataValidate()
    {
        if (stage_type == EStageType.normal)
        {
            CheckNumberPositive("guard_mid_key1", guard_mid_key1);
            CheckNumberPositive("boss_mid_key1", boss_mid_key1);
            CheckNumberPositive("guard_final_key", guard_final_key);
            CheckNumberPositive("boss_final_key", boss_final_key);
        }
        CheckBossPair("guard_mid_key1", guard_mid_key1, "boss_mid_key1", boss_mid_key1);
        CheckBossPair("guard_mid_key2", guard_mid_key2, "boss_mid_key2", boss_mid_key2);
        CheckBossPair("guard_final_key", guard_final_key, "boss_final_key", boss_final_key);
        foreach (var buff in buff_default)
            CheckKeyExist(Table.StageBuff.ContainsKey(buff), "buff_default", buff);
        CheckKeyExist(Table.Map.ContainsKey(map_key), "map_key", map_key);
        CheckLocalizedStringExist("desc", desc);
    }

    private void CheckBossPair(string guardName, int guardKey, string bossName, int bossKey)
    {
        if (guardKey > 0)
        {
            CheckNumberPositive(bossName, bossKey);
            CheckKeyExist(Table.Monster.ContainsKey(guardKey), guardName, guardKey);
            CheckKeyExist(Table.Monster.ContainsKey(bossKey), bossName, bossKey);
        }
    }
}
