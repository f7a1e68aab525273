using System.Reflection;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>Finds references to missing rows or assets that <see cref="Table.VerifyInfo"/> doesn't check.</summary>
public static class TableReferenceCheck
{
    public static IEnumerable<(TableInfo Row, string Fault)> FindMissing() =>
        [.. CheckFixedValues(), .. CheckRewards(), .. CheckBattleTables(), .. CheckLobbyTables(), .. CheckConstants(), .. CheckTexts(), .. CheckSprites(), .. CheckTemplates(), .. CheckTimelines(), .. CheckMonsterTimelines(), .. CheckKeysInCode()];

    /// <summary>Checks columns with a fixed set of values. The game ignores any other value without an error.</summary>
    private static IEnumerable<(TableInfo, string)> CheckFixedValues() =>
    [
        .. FindInvalidValues(["", "dead", "touch"], Table.MonsterSkill.Values, static row => row.trigger),
        .. FindInvalidValues(["weight", "seperate_percent"], Table.ItemDrop.Values.SelectMany(static rows => rows), static row => row.drop_type),
        .. FindInvalidValues(["level", "rank"], Table.CharacterUpgrade.Values, static row => row.category),
        .. FindInvalidValues(["", "unlock_skill"], Table.CharacterUpgrade.Values, static row => row.type),
        .. FindInvalidValues(["self", "all"], Table.CharacterUpgrade.Values, static row => row.target),
        .. FindInvalidValues(["number", "rate"], Table.Trait.Values, static row => row.trait_value_type),
        .. FindInvalidValues(["mid1", "final"], Table.StageReward.Values, static row => row.boss_type),
        .. FindInvalidValues(["", "wave"], Table.Sequence.Values.SelectMany(static rows => rows), static row => row.pre_effect),
        .. FindInvalidValues(["", "coming_soon"], Table.Challenge.Values, static row => row.banner),
        .. FindInvalidValues(["", .. Enum.GetNames<eUiMoveType>()], Table.Challenge.Values, static row => row.function),
        .. FindInvalidValues(["", .. Enum.GetNames<ESpecialRule>()], Table.Stage.Values, static row => row.special_rule),
        .. FindInvalidValues(["", "all", "0", "1", "2", "3", "4", "5", "6"], Table.Stage.Values, static row => row.open_day),
    ];

    private static IEnumerable<(TableInfo, string)> FindInvalidValues<TRow>(string[] allowedValues, IEnumerable<TRow> rows, Func<TRow, string> column) where TRow : TableInfo =>
        from row in rows
        from value in column(row).Split(',', StringSplitOptions.TrimEntries)
        where !allowedValues.Contains(value)
        select ((TableInfo)row, $"\"{value}\" is not one of: {string.Join(", ", allowedValues.Where(static it => it.Length > 0))}");

    private static IEnumerable<(TableInfo, string)> CheckRewards() =>
    [
        .. FindUnknown("item", Table.Item.ContainsKey,
        [
            .. SelectKeys(Table.Attend.Values, static row => row.rewards),
            .. SelectKeys(Table.Mission.Values, static row => row.rewards),
            .. SelectKeys(Table.EventGrowth.Values, static row => [row.normal_reward_key, row.premium_reward_key1, row.premium_reward_key2]),
            .. SelectKeys(Table.BossPlayReward.Values.SelectMany(static rows => rows), static row => row.reward_key),
            .. SelectKeys(Table.ItemGroup.Values, static row => [.. row.initial_item, .. row.period_item]),
        ]),
        .. FindUnknown("package", Table.ItemGroup.ContainsKey, SelectKeys(Table.Product.Values.Where(static row => row.reward_type == ERewardType.Package), static row => row.rewards)),
        .. FindUnknown("reward", static it => StringItemConverter.TryConvert(it, out _), SelectPaths(Table.BossRankReward.Values.SelectMany(static rows => rows), static row => [row.item])),
        .. FindUnknown("drop group", Table.ItemDrop.ContainsKey, SelectKeys(Table.Stage.Values, static row => RemoveZeros(row.clear_reward, row.ingame_box))),
    ];

    private static IEnumerable<(TableInfo, string)> CheckBattleTables() =>
    [
        .. FindUnknown("monster", Table.Monster.ContainsKey,
        [
            .. SelectKeys(Table.BossSeason.Values, static row => RemoveZeros(row.boss_key_lv6)),
            .. SelectKeys(Table.MonsterSkill.Values.Where(static row => row.monster_skill_type is EMonsterSkillType.summon_monsters or EMonsterSkillType.summon_monster_once or EMonsterSkillType.summon_traps), static row => [row.param1]),
        ]),
        .. FindUnknown("sequence", Table.Sequence.ContainsKey, SelectKeys(Table.Stage.Values, static row => RemoveZeros(row.sequence))),
        .. FindUnknown("sound", Table.Sound.ContainsKey, SelectKeys(Table.MonsterSkill.Values, static row => RemoveZeros(row.attack_sound))),
        .. FindUnknown("equip_group", Table.Equip.Values.Select(static row => row.equip_group).ToHashSet().Contains, SelectKeys(Table.Skill.Values, static row => RemoveZeros(row.acquire_key))),
    ];

    private static IEnumerable<(TableInfo, string)> CheckLobbyTables() =>
    [
        .. FindUnknown("stage", Table.Stage.ContainsKey,
        [
            .. SelectKeys(Table.StageReward.Values, static row => [row.stage_key]),
            .. SelectKeys(Table.Survival.Values, static row => [row.stage]),
            .. SelectKeys(Table.Mission.Values.Where(static row => row.mission_type == EQuestConditionGenerateType.achieve_main_stage), static row => [row.param1]),
        ]),
        .. FindUnknown("chapter", Table.Chapter.ContainsKey, SelectKeys(Table.Stage.Values, static row => RemoveZeros(row.chapter_num))),
        .. FindUnknown("hero", Table.Character.ContainsKey, SelectKeys(Table.CharacterUpgrade.Values, static row => [row.character_key])),
        .. FindUnknown("currency", Table.Currency.ContainsKey,
        [
            .. SelectKeys(Table.Character.Values, static row => [row.piece_currency]),
            .. SelectKeys(Table.Talent.Values, static row => [row.currency_key]),
            .. SelectKeys(Table.Challenge.Values, static row => [row.entry_key]),
            .. SelectKeys(Table.Camp_Expedition.Values, static row => row.reward),
            .. SelectKeys(Table.Product.Values, static row => RemoveZeros(row.pay_key)),
        ]),
        .. FindUnknown("equip_trait", Table.EquipTrait.ContainsKey, SelectKeys(Table.Equip.Values, static row => [row.equip_trait])),
        .. FindUnknown("grade", Table.BossRankGroup.Values.SelectMany(static rows => rows).Select(static row => row.grade_id).ToHashSet().Contains,
        [
            .. SelectPaths(Table.BossSeason.Values, static row => [row.group_default]),
            .. SelectPaths(Table.BossRankReward.Values.SelectMany(static rows => rows), static row => [row.grade_id]),
        ]),
    ];

    private static IEnumerable<(TableInfo, string)> CheckConstants()
    {
        return
        [
            .. FindUnknown("equipment", Table.Equip.ContainsKey, SelectConstants("initial_weapon", "initial_equip_inventory")),
            .. FindUnknown("skill", Table.Skill.ContainsKey, SelectConstants("default_skill_key", "guide_skill_hot")),
        ];

        static IEnumerable<(TableInfo, int)> SelectConstants(params string[] names) => SelectKeys(Table.GetRows<ConstInfoRaw>().Where(row => names.Contains(row.const_name)),
            static row => Array.ConvertAll(row.const_value.Split(','), static it => int.TryParse(it, out var key) ? key : 0));
    }

    private static IEnumerable<(TableInfo, string)> CheckTexts() => FindUnknown("text", LocalizationManager.controller.IsLocalizedStringExist,
    [
        .. SelectPaths(Table.Stage.Values, static row => [row.name]),
        .. SelectPaths(Table.StageReward.Values, static row => [row.boss_type_string]),
        .. SelectPaths(Table.Character.Values, static row => [row.desc]),
        .. SelectPaths(Table.Unlock.Values, static row => [row.desc]),
    ]);

    private static IEnumerable<(TableInfo, string)> CheckSprites() => FindUnknown("sprite", Assets.HasSprite,
    [
        .. SelectPaths(Table.Stage.Values, static row => [row.res_icon, .. row.reward_icon]),
        .. SelectPaths(Table.Survival.Values, static row => row.reward),
        .. SelectPaths(Table.Product.Values, static row => [row.resource, row.background.Length > 0 ? "shop." + row.background : ""]),
        .. SelectPaths(Table.Camp_Expedition.Values, static row => [row.resource]),
        .. SelectPaths(Table.Talent.Values, static row => [row.resource]),
    ]);

    private static IEnumerable<(TableInfo, string)> CheckTemplates() => FindUnknown("template", Assets.HasTemplate,
    [
        .. SelectPaths(Table.Projectile.Values, static row => [row.eff_path]),
        .. SelectPaths(Table.MonsterSkill.Values, static row => [row.res_dmg_eff, row.res_1]),
        .. SelectPaths(Table.Item.Values, static row => [row.ingame_resource]),
    ]);

    private static IEnumerable<(TableInfo, string)> CheckTimelines() => FindUnknown("timeline", Assets.HasFile,
    [
        .. SelectPaths(Table.Skill.Values, static row => [row.res_weapon, row.res_weapon2]),
        .. SelectPaths(Table.BossSeason.Values, static row => [row.resource]),
    ]);

    /// <summary>Finds missing templates in monster timelines. Timelines refer to templates by name, without a folder.</summary>
    private static IEnumerable<(TableInfo, string)> CheckMonsterTimelines()
    {
        var templates = ActionToolResourceManager.TemplateFolders.SelectMany(Assets.GetTemplatePaths).Select(static path => path.Split('/')[^1]).ToHashSet();
        foreach (var monster in Table.Monster.Values.DistinctBy(static row => row.resource_path))
        {
            if (!Assets.HasFile(monster.resource_path))
                continue; // another check (Table.VerifyInfo) reports the missing file
            var timeline = ActionToolResourceManager.Instance.LoadActorData(monster.resource_path);
            foreach (var name in monster.type == EMonsterType.Wall ? (string[])["idle", "move", "die"] : ["move", "die"])
                if (!timeline.ActionDataList.Exists(action => action.Name == name && action.Duration > 0))
                    yield return (monster, $"{monster.resource_path} has no action \"{name}\"");
            foreach (var template in timeline.ActionDataList.SelectMany(static action => action.ArtData).OfType<EffectEventData>().Select(static effect => effect.PrefabName).Append(timeline.RendererName).Distinct())
                if (!templates.Contains(template))
                    yield return (monster, $"{monster.resource_path}: there is no template \"{template}\"");
        }
    }

    /// <summary>
    /// Finds constants in the code that are keys of missing table rows. Each error is reported at the existing row with the
    /// closest key.
    /// </summary>
    private static IEnumerable<(TableInfo, string)> CheckKeysInCode()
    {
        var tables = Table.GetRows<TableInfo<int>>().ToLookup(static row => row.GetType());
        return
            from type in typeof(Table).Assembly.GetTypes()
            from field in type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
            let row = (field.GetCustomAttribute<KeyOfAttribute>() ?? type.GetCustomAttribute<KeyOfAttribute>())?.RowType
            where row is not null
            from key in field.GetValue(null) as int[] ?? [Convert.ToInt32(field.GetValue(null))]
            let nearest = tables[row].MinBy(it => Math.Abs(it.Key - key))
            where nearest is not null && nearest.Key != key
            select ((TableInfo)nearest, $"there is no row {key}, but the code refers to it ({type.Name}.{field.Name})");
    }

    private static IEnumerable<(TableInfo Row, int Key)> SelectKeys<TRow>(IEnumerable<TRow> rows, Func<TRow, int[]> keys) where TRow : TableInfo =>
        rows.SelectMany(row => keys(row).Select(key => ((TableInfo)row, key)));

    private static IEnumerable<(TableInfo Row, string Path)> SelectPaths<TRow>(IEnumerable<TRow> rows, Func<TRow, string[]> paths) where TRow : TableInfo =>
        rows.SelectMany(row => paths(row).Where(static path => !string.IsNullOrEmpty(path)).Select(path => ((TableInfo)row, path)));

    private static int[] RemoveZeros(params int[] keys) => Array.FindAll(keys, static key => key != 0);

    private static IEnumerable<(TableInfo, string)> FindUnknown<T>(string kind, Func<T, bool> exists, IEnumerable<(TableInfo Row, T Name)> references) =>
        references.Where(it => !exists(it.Name)).Select(it => (it.Row, $"there is no {kind} \"{it.Name}\""));
}
