using System.Reflection;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>Finds references to missing rows or assets that <see cref="Table.VerifyInfo"/> doesn't check.</summary>
public static class RowReferences
{
    public static IEnumerable<(TableInfo Row, string Fault)> Missing() =>
        [.. Words(), .. Rewards(), .. Fights(), .. Lobby(), .. Constants(), .. Texts(), .. Sprites(), .. Templates(), .. Timelines(), .. Creatures(), .. Code()];

    /// <summary>Checks columns with a fixed set of values. The game ignores any other value without an error.</summary>
    private static IEnumerable<(TableInfo, string)> Words() =>
    [
        .. OtherThan(["", "dead", "touch"], Table.MonsterSkill.Values, static row => row.trigger),
        .. OtherThan(["weight", "seperate_percent"], Table.ItemDrop.Values.SelectMany(static rows => rows), static row => row.drop_type),
        .. OtherThan(["level", "rank"], Table.CharacterUpgrade.Values, static row => row.category),
        .. OtherThan(["", "unlock_skill"], Table.CharacterUpgrade.Values, static row => row.type),
        .. OtherThan(["self", "all"], Table.CharacterUpgrade.Values, static row => row.target),
        .. OtherThan(["number", "rate"], Table.Trait.Values, static row => row.trait_value_type),
        .. OtherThan(["mid1", "final"], Table.StageReward.Values, static row => row.boss_type),
        .. OtherThan(["", "wave"], Table.Sequence.Values.SelectMany(static rows => rows), static row => row.pre_effect),
        .. OtherThan(["", "coming_soon"], Table.Challenge.Values, static row => row.banner),
        .. OtherThan(["", .. Enum.GetNames<eUiMoveType>()], Table.Challenge.Values, static row => row.function),
        .. OtherThan(["", .. Enum.GetNames<ESpecialRule>()], Table.Stage.Values, static row => row.special_rule),
        .. OtherThan(["", "all", "0", "1", "2", "3", "4", "5", "6"], Table.Stage.Values, static row => row.open_day),
    ];

    private static IEnumerable<(TableInfo, string)> OtherThan<TRow>(string[] words, IEnumerable<TRow> rows, Func<TRow, string> column) where TRow : TableInfo =>
        from row in rows
        from word in column(row).Split(',', StringSplitOptions.TrimEntries)
        where !words.Contains(word)
        select ((TableInfo)row, $"\"{word}\" is none of: {string.Join(", ", words.Where(static it => it.Length > 0))}");

    private static IEnumerable<(TableInfo, string)> Rewards() =>
    [
        .. Unknown("item", Table.Item.ContainsKey,
        [
            .. Keys(Table.Attend.Values, static row => row.rewards),
            .. Keys(Table.Mission.Values, static row => row.rewards),
            .. Keys(Table.EventGrowth.Values, static row => [row.normal_reward_key, row.premium_reward_key1, row.premium_reward_key2]),
            .. Keys(Table.BossPlayReward.Values.SelectMany(static rows => rows), static row => row.reward_key),
            .. Keys(Table.ItemGroup.Values, static row => [.. row.initial_item, .. row.period_item]),
        ]),
        .. Unknown("package", Table.ItemGroup.ContainsKey, Keys(Table.Product.Values.Where(static row => row.reward_type == ERewardType.Package), static row => row.rewards)),
        .. Unknown("reward", static it => StringItemConverter.TryConvert(it, out _), Paths(Table.BossRankReward.Values.SelectMany(static rows => rows), static row => [row.item])),
        .. Unknown("drop group", Table.ItemDrop.ContainsKey, Keys(Table.Stage.Values, static row => Given(row.clear_reward, row.ingame_box))),
    ];

    private static IEnumerable<(TableInfo, string)> Fights() =>
    [
        .. Unknown("creature", Table.Monster.ContainsKey,
        [
            .. Keys(Table.BossSeason.Values, static row => Given(row.boss_key_lv6)),
            .. Keys(Table.MonsterSkill.Values.Where(static row => row.monster_skill_type is EMonsterSkillType.summon_monsters or EMonsterSkillType.summon_monster_once or EMonsterSkillType.summon_traps), static row => [row.param1]),
        ]),
        .. Unknown("sequence", Table.Sequence.ContainsKey, Keys(Table.Stage.Values, static row => Given(row.sequence))),
        .. Unknown("sound", Table.Sound.ContainsKey, Keys(Table.MonsterSkill.Values, static row => Given(row.attack_sound))),
        .. Unknown("family of weapons", Table.Equip.Values.Select(static row => row.equip_group).ToHashSet().Contains, Keys(Table.Skill.Values, static row => Given(row.acquire_key))),
    ];

    private static IEnumerable<(TableInfo, string)> Lobby() =>
    [
        .. Unknown("stage", Table.Stage.ContainsKey,
        [
            .. Keys(Table.StageReward.Values, static row => [row.stage_key]),
            .. Keys(Table.Survival.Values, static row => [row.stage]),
            .. Keys(Table.Mission.Values.Where(static row => row.mission_type == EQuestConditionGenerateType.achieve_main_stage), static row => [row.param1]),
        ]),
        .. Unknown("chapter", Table.Chapter.ContainsKey, Keys(Table.Stage.Values, static row => Given(row.chapter_num))),
        .. Unknown("hero", Table.Character.ContainsKey, Keys(Table.CharacterUpgrade.Values, static row => [row.character_key])),
        .. Unknown("currency", Table.Currency.ContainsKey,
        [
            .. Keys(Table.Character.Values, static row => [row.piece_currency]),
            .. Keys(Table.Talent.Values, static row => [row.currency_key]),
            .. Keys(Table.Challenge.Values, static row => [row.entry_key]),
            .. Keys(Table.Camp_Expedition.Values, static row => row.reward),
            .. Keys(Table.Product.Values, static row => Given(row.pay_key)),
        ]),
        .. Unknown("set of traits", Table.EquipTrait.ContainsKey, Keys(Table.Equip.Values, static row => [row.equip_trait])),
        .. Unknown("grade", Table.BossRankGroup.Values.SelectMany(static rows => rows).Select(static row => row.grade_id).ToHashSet().Contains,
        [
            .. Paths(Table.BossSeason.Values, static row => [row.group_default]),
            .. Paths(Table.BossRankReward.Values.SelectMany(static rows => rows), static row => [row.grade_id]),
        ]),
    ];

    private static IEnumerable<(TableInfo, string)> Constants()
    {
        return
        [
            .. Unknown("piece of gear", Table.Equip.ContainsKey, Named("initial_weapon", "initial_equip_inventory")),
            .. Unknown("skill", Table.Skill.ContainsKey, Named("default_skill_key", "guide_skill_hot")),
        ];

        static IEnumerable<(TableInfo, int)> Named(params string[] names) => Keys(Table.Rows<ConstInfoRaw>().Where(row => names.Contains(row.const_name)),
            static row => Array.ConvertAll(row.const_value.Split(','), static it => int.TryParse(it, out var key) ? key : 0));
    }

    private static IEnumerable<(TableInfo, string)> Texts() => Unknown("text", LocalizationManager.controller.IsLocalizedStringExist,
    [
        .. Paths(Table.Stage.Values, static row => [row.name]),
        .. Paths(Table.StageReward.Values, static row => [row.boss_type_string]),
        .. Paths(Table.Character.Values, static row => [row.desc]),
        .. Paths(Table.Unlock.Values, static row => [row.desc]),
    ]);

    private static IEnumerable<(TableInfo, string)> Sprites() => Unknown("sprite", Assets.HasSprite,
    [
        .. Paths(Table.Stage.Values, static row => [row.res_icon, .. row.reward_icon]),
        .. Paths(Table.Survival.Values, static row => row.reward),
        .. Paths(Table.Product.Values, static row => [row.resource, row.background.Length > 0 ? "shop." + row.background : ""]),
        .. Paths(Table.Camp_Expedition.Values, static row => [row.resource]),
        .. Paths(Table.Talent.Values, static row => [row.resource]),
    ]);

    private static IEnumerable<(TableInfo, string)> Templates() => Unknown("template", Assets.HasTemplate,
    [
        .. Paths(Table.Projectile.Values, static row => [row.eff_path]),
        .. Paths(Table.MonsterSkill.Values, static row => [row.res_dmg_eff, row.res_1]),
        .. Paths(Table.Item.Values, static row => [row.ingame_resource]),
    ]);

    private static IEnumerable<(TableInfo, string)> Timelines() => Unknown("timeline", Assets.Has,
    [
        .. Paths(Table.Skill.Values, static row => [row.res_weapon, row.res_weapon2]),
        .. Paths(Table.BossSeason.Values, static row => [row.resource]),
    ]);

    /// <summary>Checks the timelines of monsters. They refer to templates by name, without a folder.</summary>
    private static IEnumerable<(TableInfo, string)> Creatures()
    {
        var looks = ActionToolResourceManager.Folders.SelectMany(Assets.TemplatesIn).Select(static path => path.Split('/')[^1]).ToHashSet();
        foreach (var monster in Table.Monster.Values.DistinctBy(static row => row.resource_path))
        {
            if (!Assets.Has(monster.resource_path))
                continue; // already reported by VerifyInfo
            var timeline = ActionToolResourceManager.Instance.LoadActorData(monster.resource_path);
            foreach (var name in monster.type == EMonsterType.Wall ? (string[])["idle", "move", "die"] : ["move", "die"])
                if (!timeline.ActionDataList.Exists(action => action.Name == name && action.Duration > 0))
                    yield return (monster, $"{monster.resource_path} has no action \"{name}\"");
            foreach (var look in timeline.ActionDataList.SelectMany(static action => action.ArtData).OfType<EffectEventData>().Select(static effect => effect.PrefabName).Append(timeline.RendererName).Distinct())
                if (!looks.Contains(look))
                    yield return (monster, $"{monster.resource_path}: there is no template \"{look}\"");
        }
    }

    /// <summary>Checks table keys that are constants in the code. Errors are reported at the row with the nearest key.</summary>
    private static IEnumerable<(TableInfo, string)> Code()
    {
        var tables = Table.Rows<TableInfo<int>>().ToLookup(static row => row.GetType());
        return
            from type in typeof(Table).Assembly.GetTypes()
            from field in type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly)
            let row = (field.GetCustomAttribute<KeyOfAttribute>() ?? type.GetCustomAttribute<KeyOfAttribute>())?.Row
            where row is not null
            from key in field.GetValue(null) as int[] ?? [Convert.ToInt32(field.GetValue(null))]
            let nearest = tables[row].MinBy(it => Math.Abs(it.Key - key))
            where nearest is not null && nearest.Key != key
            select ((TableInfo)nearest, $"there is no row {key}, which the game itself asks for ({type.Name}.{field.Name})");
    }

    private static IEnumerable<(TableInfo Row, int Key)> Keys<TRow>(IEnumerable<TRow> rows, Func<TRow, int[]> keys) where TRow : TableInfo =>
        rows.SelectMany(row => keys(row).Select(key => ((TableInfo)row, key)));

    private static IEnumerable<(TableInfo Row, string Path)> Paths<TRow>(IEnumerable<TRow> rows, Func<TRow, string[]> paths) where TRow : TableInfo =>
        rows.SelectMany(row => paths(row).Where(static path => !string.IsNullOrEmpty(path)).Select(path => ((TableInfo)row, path)));

    /// <summary>Returns the keys that are set. 0 = none.</summary>
    private static int[] Given(params int[] keys) => Array.FindAll(keys, static key => key != 0);

    private static IEnumerable<(TableInfo, string)> Unknown<T>(string what, Func<T, bool> exists, IEnumerable<(TableInfo Row, T Name)> named) =>
        named.Where(it => !exists(it.Name)).Select(it => (it.Row, $"there is no {what} \"{it.Name}\""));
}
