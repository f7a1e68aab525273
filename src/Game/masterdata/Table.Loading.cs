/*
 * Fills the static tables from encrypted content or from plain JSON. The entry points hand Load a
 * function that turns a path such as "Json/stage" into bytes or null, and Load passes it on to one
 * LoadTable call per table. TableReader turns the bytes into rows, which are then indexed by key
 * and recorded in s_loadedTables for VerifyInfo and GetRows. Tables are replaced one after another
 * during a load, so await the task of LoadAsync before reading them.
 */
using System.Reflection;
using System.Security.Cryptography;
using System.Text;

namespace HVT;

public static partial class Table
{
    /// <summary>Whether all tables were loaded without errors.</summary>
    public static bool IsLoaded { get; private set; }

    /// <summary>Loads all tables from the built content, where they are encrypted. Runs on a worker thread.</summary>
    public static Task LoadAsync() => Task.Run(static () => Load(Decrypt));

    /// <summary>
    /// A missing file gives null, which LoadTable treats as an empty table, while a file that can't
    /// be decrypted stops the load.
    /// </summary>
    private static byte[]? Decrypt(string path)
    {
        if (!Assets.HasFile(path) || Assets.ReadBytes(path) is not { } encrypted)
            return null;
        try
        {
            return AesEncryption.DecryptFile(encrypted);
        }
        catch (Exception error) when (error is CryptographicException or FormatException)
        {
            // Row 0 and the empty column mark an error of the file as a whole, since no row has
            // been read yet.
            throw new TableException(path, 0, "", "the file is damaged, or was built with another key", error);
        }
    }

    /// <summary>
    /// Loads all tables from unencrypted JSON files ("stage.json"). For tests and tools. A missing file leaves its table empty.
    /// </summary>
    public static void LoadFromJson(string folder) => LoadFromJson(table =>
    {
        // The "Json/" prefix is already cut off here, so "Json/stage" is looked up as stage.json
        // in the folder.
        var path = Path.Combine(folder, table + ".json");
        return File.Exists(path) ? File.ReadAllText(path) : null;
    });

    /// <summary>
    /// Loads all tables from JSON strings. <paramref name="getJson"/> receives the table name ("stage");
    /// null leaves the table empty.
    /// </summary>
    public static void LoadFromJson(Func<string, string?> getJson) =>
        Load(path => getJson(path["Json/".Length..]) is { } json ? Encoding.UTF8.GetBytes(json) : null);

    /// <summary>
    /// Loads the tables one by one and stops at the first error. Later tables keep their previous rows, and
    /// loading can be repeated.
    /// </summary>
    private static void Load(Func<string, byte[]?> read)
    {
        // Stays false if an exception leaves this method, because only the last line sets it to
        // true.
        IsLoaded = false;
        // Without this, a repeated load would list the rows of the previous load again, and
        // VerifyInfo would check them too.
        s_loadedTables.Clear();
        // Const is assigned only once LoadConst returns, so an exception there keeps the previous
        // constants.
        Const = LoadConst("Json/const", read);
        // The argument is evaluated first, so the property already holds the new, empty dictionary
        // when reading starts, and LoadTable fills that same instance. An exception while reading
        // therefore leaves this table without its old rows.
        LoadTable(Level = [], "Json/level", read);
        LoadTable(Character = [], "Json/character", read);
        LoadTable(CharacterProfile = [], "Json/profile", read);
        LoadTable(CharacterUpgrade = [], "Json/character_upgrade", read);
        LoadTable(Map = [], "Json/map", read);
        LoadTable(Chapter = [], "Json/chapter", read);
        LoadTable(Stage = [], "Json/stage", read);
        LoadTable(StageReward = [], "Json/stage_reward", read);
        LoadTable(StageBuff = [], "Json/stage_buff", read);
        // The values are lists here, which selects the LoadTable overload that groups rows with
        // the same key.
        LoadTable(Sequence = [], "Json/sequence", read);
        LoadTable(Wave = [], "Json/wave", read);
        LoadTable(Monster = [], "Json/monster", read);
        LoadTable(MonsterSkillGroup = [], "Json/monster_skill_group", read);
        LoadTable(MonsterSkill = [], "Json/monster_skill", read);
        LoadTable(Projectile = [], "Json/projectile", read);
        LoadTable(MonsterGroup = [], "Json/monster_group", read);
        LoadTable(ItemDrop = [], "Json/item_drop", read);
        LoadTable(Currency = [], "Json/currency", read);
        LoadTable(Item_Ingame = [], "Json/item_ingame", read);
        LoadTable(Item = [], "Json/item", read);
        LoadTable(ItemGroup = [], "Json/item_group", read);
        LoadTable(Skill = [], "Json/skill", read);
        LoadTable(SkillLevel = [], "Json/skill_level", read);
        LoadTable(SkillFormula = [], "Json/skill_formula", read);
        LoadTable(Equip = [], "Json/equip", read);
        LoadTable(EquipTrait = [], "Json/equip_trait", read);
        LoadTable(Trait = [], "Json/trait", read);
        LoadTable(Talent = [], "Json/talent", read);
        LoadTable(Attend = [], "Json/event_attend", read);
        LoadTable(Mission = [], "Json/mission", read);
        LoadTable(Product = [], "Json/product", read);
        LoadTable(EventGrowth = [], "Json/event_growth", read);
        LoadTable(Unlock = [], "Json/unlock", read);
        LoadTable(Challenge = [], "Json/challenge", read);
        LoadTable(BossSeason = [], "Json/boss_season", read);
        LoadTable(BossRankGroup = [], "Json/boss_rank_group", read);
        LoadTable(BossRankReward = [], "Json/boss_rank_reward", read);
        LoadTable(BossPlayReward = [], "Json/boss_play_reward", read);
        LoadTable(Survival = [], "Json/survival", read);
        LoadTable(Camp_Expedition = [], "Json/camp_expedition", read);
        LoadTable(Sound = [], "Json/sound", read);
        LoadTable(SoundCategory = [], "Json/sound_category", read);
        LoadTable(TagBubble = [], "Json/tag_bubble", read);
        IsLoaded = true;
    }

    private static void LoadTable<TKey, TData>(Dictionary<TKey, TData> dic, string filePath, Func<string, byte[]?> read)
        where TKey : notnull where TData : class, ITableInfo<TKey>, new()
    {
        // Returns before the table is recorded, so a table without a file has no entry in
        // s_loadedTables.
        if (read(filePath) is not { } json)
            return;
        var rows = TableReader.Read<TData>(filePath, json);
        dic.EnsureCapacity(rows.Count);
        // The first row with a key wins; a later one is reported and not stored. Rows are counted
        // from 1 in errors, so a duplicate at i = 1 is reported as row 2.
        for (var i = 0; i < rows.Count; i++)
            if (!dic.TryAdd(rows[i].Key, rows[i]))
                TableReader.ReportError(new TableException(filePath, i + 1, "", $"duplicate key {rows[i].Key}"));
        // OfType is lazy: the entry refers to the dictionary and enumerates its rows anew on each
        // use.
        s_loadedTables.Add((filePath, dic.Values.OfType<TableInfo>()));
    }

    /// <summary>
    /// For tables where several rows share a key. Repeated keys are no error here, and each list
    /// keeps the order of the file.
    /// </summary>
    private static void LoadTable<TKey, TData>(Dictionary<TKey, List<TData>> dic, string filePath, Func<string, byte[]?> read)
        where TKey : notnull where TData : class, ITableInfo<TKey>, new()
    {
        if (read(filePath) is not { } json)
            return;
        foreach (var row in TableReader.Read<TData>(filePath, json))
        {
            if (!dic.TryGetValue(row.Key, out var list))
                dic.Add(row.Key, list = []);
            list.Add(row);
        }
        // Rows come out grouped by key rather than in file order: keys 1, 2, 1 in the file are
        // enumerated as 1, 1, 2.
        s_loadedTables.Add((filePath, dic.Values.SelectMany(static list => list).OfType<TableInfo>()));
    }

    private static ConstInfo LoadConst(string filePath, Func<string, byte[]?> read)
    {
        // The rows are needed only to fill the constants, but LoadTable also records them, so
        // VerifyInfo checks them like other rows.
        var rows = new Dictionary<int, ConstInfoRaw>();
        LoadTable(rows, filePath, read);
        var constants = new ConstInfo();
        foreach (var row in rows.Values)
        {
            // Each row names a public instance field of ConstInfo, matched with case. Fields that
            // no row names keep their initial value.
            if (typeof(ConstInfo).GetField(row.const_name, BindingFlags.Instance | BindingFlags.Public) is not { } field)
            {
                // An unknown constant is reported only while TableReader.Errors is set; otherwise
                // the row is skipped silently.
                if (TableReader.Errors != null)
                    TableReader.ReportError(new TableException(filePath, row.RowNumber, "const_name", $"the game has no constant {row.const_name}"));
                continue;
            }
            // The type of the field decides how the text is read: strings are taken as they are,
            // anything else must parse as an int. "12.5" for a number is reported, and the field
            // isn't set.
            if (field.FieldType == typeof(string))
                field.SetValue(constants, row.const_value);
            else if (int.TryParse(row.const_value, out var number))
                field.SetValue(constants, number);
            else
                TableReader.ReportError(new TableException(filePath, row.RowNumber, "const_value", $"{row.const_name} must be a whole number, not \"{row.const_value}\""));
        }
        return constants;
    }
}
