using System.Globalization;
using System.Reflection;

namespace HVT;

public static partial class Table
{
    /// <summary>Loads every table from plain JSON files, "stage.json" and so on. For tests and tools; a missing file is an empty table.</summary>
    public static void LoadPlain(string folder) => LoadPlain(table =>
    {
        var path = Path.Combine(folder, table + ".json");
        return File.Exists(path) ? File.ReadAllText(path) : null;
    });

    /// <summary>Loads every table from the JSON that the caller gives for its name ("stage"); null is an empty table.</summary>
    public static void LoadPlain(Func<string, string?> jsonOf) =>
        LoadAll(path => Task.FromResult(jsonOf(path["Json/".Length..]))).GetAwaiter().GetResult();

    /// <summary>
    /// One table after the other. A fault ends the load there: that table keeps the rows before it, later ones stay as
    /// they were, and loading can start again.
    /// </summary>
    private static async Task LoadAll(Func<string, Task<string?>> read)
    {
        Const = await LoadConst("Json/const", read);
        await LoadTable(Level = [], "Json/level", read);
        await LoadTable(Character = [], "Json/character", read);
        await LoadTable(CharacterProfile = [], "Json/profile", read);
        await LoadTable(CharacterUpgrade = [], "Json/character_upgrade", read);
        await LoadTable(Map = [], "Json/map", read);
        await LoadTable(Chapter = [], "Json/chapter", read);
        await LoadTable(Stage = [], "Json/stage", read);
        await LoadTable(StageReward = [], "Json/stage_reward", read);
        await LoadTable(StageBuff = [], "Json/stage_buff", read);
        await LoadTable(Sequence = [], "Json/sequence", read);
        await LoadTable(Wave = [], "Json/wave", read);
        await LoadTable(Monster = [], "Json/monster", read);
        await LoadTable(MonsterSkillGroup = [], "Json/monster_skill_group", read);
        await LoadTable(MonsterSkill = [], "Json/monster_skill", read);
        await LoadTable(Projectile = [], "Json/projectile", read);
        await LoadTable(MonsterGroup = [], "Json/monster_group", read);
        await LoadTable(ItemDrop = [], "Json/item_drop", read);
        await LoadTable(Currency = [], "Json/currency", read);
        await LoadTable(Item_Ingame = [], "Json/item_ingame", read);
        await LoadTable(Item = [], "Json/item", read);
        await LoadTable(ItemGroup = [], "Json/item_group", read);
        await LoadTable(Skill = [], "Json/skill", read);
        await LoadTable(SkillLevel = [], "Json/skill_level", read);
        await LoadTable(SkillFormula = [], "Json/skill_formula", read);
        await LoadTable(Equip = [], "Json/equip", read);
        await LoadTable(EquipTrait = [], "Json/equip_trait", read);
        await LoadTable(Trait = [], "Json/trait", read);
        await LoadTable(Talent = [], "Json/talent", read);
        await LoadTable(Attend = [], "Json/event_attend", read);
        await LoadTable(Mission = [], "Json/mission", read);
        await LoadTable(Product = [], "Json/product", read);
        await LoadTable(EventGrowth = [], "Json/event_growth", read);
        await LoadTable(Unlock = [], "Json/unlock", read);
        await LoadTable(Challenge = [], "Json/challenge", read);
        await LoadTable(BossSeason = [], "Json/boss_season", read);
        await LoadTable(BossRankGroup = [], "Json/boss_rank_group", read);
        await LoadTable(BossRankReward = [], "Json/boss_rank_reward", read);
        await LoadTable(BossPlayReward = [], "Json/boss_play_reward", read);
        await LoadTable(Survival = [], "Json/survival", read);
        await LoadTable(Camp_Expedition = [], "Json/camp_expedition", read);
        await LoadTable(Sound = [], "Json/sound", read);
        await LoadTable(SoundCategory = [], "Json/sound_category", read);
        await LoadTable(TagBubble = [], "Json/tag_bubble", read);
    }

    private static async Task<ConstInfo> LoadConst(string filePath, Func<string, Task<string?>> read)
    {
        var rows = new Dictionary<int, ConstInfoRaw>();
        await LoadTable(rows, filePath, read);
        var constants = new ConstInfo();
        var place = 0;
        foreach (var row in rows.Values)
        {
            place++;
            if (typeof(ConstInfo).GetField(row.const_name, BindingFlags.Instance | BindingFlags.Public) is not { } field)
                continue;
            if (field.FieldType == typeof(string))
                field.SetValue(constants, row.const_value);
            else if (int.TryParse(row.const_value, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number))
                field.SetValue(constants, number);
            else
                throw new TableException(filePath, place, "const_value", $"{row.const_name} must be a whole number, not \"{row.const_value}\"");
        }
        return constants;
    }

    private static async Task LoadTable<TKey, TData>(Dictionary<TKey, TData> dic, string filePath, Func<string, Task<string?>> read)
        where TKey : notnull where TData : ITableInfo<TKey>
    {
        if (await read(filePath) is not { } json)
            return;
        var rows = TableReader.Read<TData>(filePath, json);
        dic.EnsureCapacity(rows.Count);
        for (var i = 0; i < rows.Count; i++)
            if (!dic.TryAdd(rows[i].Key, rows[i]))
                throw new TableException(filePath, i + 1, "", $"the key {rows[i].Key} is taken by an earlier row");
    }

    private static async Task LoadTable<TKey, TData>(Dictionary<TKey, List<TData>> dic, string filePath, Func<string, Task<string?>> read)
        where TKey : notnull where TData : ITableInfo<TKey>
    {
        if (await read(filePath) is not { } json)
            return;
        foreach (var row in TableReader.Read<TData>(filePath, json))
        {
            if (!dic.TryGetValue(row.Key, out var list))
                dic.Add(row.Key, list = []);
            list.Add(row);
        }
    }
}
