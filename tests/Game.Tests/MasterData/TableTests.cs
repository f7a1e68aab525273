/*
 * Feeds small JSON fragments to Table.LoadFromJson and checks the resulting rows, defaults,
 * constants and error reports. Load wraps each fragment in a list object and returns null for a
 * table that isn't named, and the assertions then read the static tables. A faulty row throws a
 * TableException, unless TableReader.Errors holds a list that collects the errors instead. Both
 * the tables and that list are static, so a test that sets the list has to put null back.
 */
namespace Emberwatch.Game.Tests.MasterData;

public class TableTests
{
    /// <summary>Loads the given rows. All other tables stay empty.</summary>
    private static void Load(params (string Table, string Rows)[] tables) => Table.LoadFromJson(
        name => Array.Find(tables, it => it.Table == name) is { Rows: { } rows } ? $"{{\"list\":[{rows}]}}" : null);

    [Fact]
    public void Missing_fields_are_zero_or_empty_and_null_ones_keep_their_default()
    {
        Load(("sound", """{"key_number":1}, {"key_number":2,"volume":null}, {"KEY_NUMBER":3,"volume":0,"unknown":{}}"""),
            ("skill", """{"key_number":1,"buff_type":"max_hp"}, {"key_number":2,"buff_type":"MAX_HP","dot_damage":"Poison"}, {"key_number":3,"buff_type":6,"dot_damage":null}"""),
            ("currency", """{"key_number":1,"charge_type":"Daily"}, {"key_number":2,"charge_type":1}"""),
            ("mission", """{"key_number":1}"""));
        // Row 1 has no volume and gets 0, row 2 has null and keeps the default of 100, row 3 has
        // an explicit 0. Row 3 also shows that an unknown column doesn't throw while errors aren't
        // collected.
        Assert.Equal([0, 100, 0], Table.Sound.Values.Select(static it => it.volume));
        Assert.Equal("", Table.Sound[1].res);
        // An enum can be written as a name in either case or as its number: max_hp, MAX_HP and 6
        // give the same value.
        Assert.All(Table.Skill.Values, static it => Assert.Equal(EBuffType.max_hp, it.buff_type));
        // For a nullable enum, a missing field and an explicit null both give null.
        Assert.Equal([null, EAilmentType.Poison, null], Table.Skill.Values.Select(static it => it.dot_damage));
        Assert.All(Table.Currency.Values, static it => Assert.Equal(ECurrencyChargeType.Daily, it.charge_type));
        Assert.Empty(Table.Mission[1].GetRewards());
    }

    /// <summary>
    /// The value is inserted as raw JSON, so the string cases carry their own quotes. A number
    /// stands for a list with one entry, except 0, which means an empty list like null and the
    /// empty string do.
    /// </summary>
    [Theory]
    [InlineData("\"1, 2,3\"", new[] { 1, 2, 3 })]
    [InlineData("\"\"", new int[0])]
    [InlineData("0", new int[0])]
    [InlineData("7", new[] { 7 })]
    [InlineData("null", new int[0])]
    public void Default_buffs_are_parsed_from_a_comma_separated_string(string value, int[] expected)
    {
        Load(("stage", $$"""{"key_number":1,"buff_default":{{value}}}"""));
        Assert.Equal(expected, Table.Stage[1].buff_default);
    }

    /// <summary>
    /// The underscore separates the two ends, so "10_20" becomes (10, 20). A third part is ignored:
    /// "1_2_3" becomes (1, 2).
    /// </summary>
    [Fact]
    public void Expedition_rewards_are_parsed_as_ranges()
    {
        Load(("camp_expedition", """{"key_number":1,"reward_amount":["10_20","1_2_3"]}"""));
        Assert.Equal([new Vector2Int(10, 20), new Vector2Int(1, 2)], Table.Camp_Expedition[1].reward_amount);
    }

    /// <summary>
    /// The row number is the position in the list, counted from 1, and not the key: the second row
    /// with key 7 is reported as row 3. The field is empty if the error concerns the whole row, as
    /// with a duplicate key or a null row. 99999999999 fails because it exceeds the range of an
    /// int, and "1,,2" because its middle part is empty.
    /// </summary>
    [Theory]
    [InlineData("stage", """{"key_number":41001},{"key_number":41002,"buff_default":"1,,2"}""", 2, "buff_default", "json converting fail (key_number 41002)")]
    [InlineData("stage", """{"key_number":41001,"buff_default":[1, 2]}""", 1, "buff_default", "Unexpected token:StartArray")]
    [InlineData("stage", """{"key_number":41001,"buff_default":1.5}""", 1, "buff_default", "Unexpected token:Float")]
    [InlineData("stage", """{"key_number":41001,"buff_default":99999999999}""", 1, "buff_default", "json converting fail")]
    [InlineData("camp_expedition", """{"key_number":1,"reward_amount":["1_2", "10"]}""", 1, "reward_amount", "json converting fail")]
    [InlineData("monster", """{"key_number":1},{"key_number":2,"hp":"many"}""", 2, "hp", "(key_number 2)")]
    [InlineData("monster", """{"key_number":1,"type":"Dragon"}""", 1, "type", "Dragon")]
    [InlineData("monster", """{"key_number":7},{"key_number":8},{"key_number":7}""", 3, "", "duplicate key 7")]
    [InlineData("monster", """{"key_number":7},null""", 2, "", "the row is null")]
    [InlineData("const", """{"key_number":1,"const_name":"player_revive_max","const_value":"7.5"}""", 1, "const_value", "player_revive_max")]
    public void An_error_names_table_row_and_field(string table, string rows, int row, string field, string expectedMessage)
    {
        var error = Assert.Throws<TableException>(() => Load((table, rows)));
        Assert.Equal(("Json/" + table, row, field), (error.Table, error.RowNumber, error.Field));
        Assert.StartsWith($"Table Json/{table}, row {row}", error.Message);
        Assert.Contains(expectedMessage, error.Message);
    }

    /// <summary>
    /// A bad field doesn't end the load. The reader skips the rest of its value, even nested arrays
    /// and objects, and goes on with the next field, so row 1 of monster yields four errors.
    /// </summary>
    [Fact]
    public void All_errors_can_be_collected_including_unknown_columns()
    {
        TableReader.Errors = [];
        try
        {
            Load(("const", """{"key_number":1,"const_name":"revive_max","const_value":"7"}"""),
                ("monster", """{"key_number":1,"move_sped":{"a":[1]},"hp":"many","type":["Dragon",[]],"armour":1},{"key_number":2,"move_speed":3},{"key_number":2}"""),
                ("stage", """{"key_number":1,"buff_default":[1, [2]],"beacon":1}"""));
            // The errors follow the order in which Table loads its tables, not that of the
            // arguments: stage comes before monster here although it was passed last.
            Assert.Equal(
                [("const", 1, "const_name"), ("stage", 1, "buff_default"), ("stage", 1, "beacon"), ("monster", 1, "move_sped"), ("monster", 1, "hp"), ("monster", 1, "type"), ("monster", 1, "armour"), ("monster", 3, "")],
                TableReader.Errors.Select(static it => (it.Table["Json/".Length..], it.RowNumber, it.Field)));
            // Row 3 repeats key 2 without a move_speed. The value 3 shows that the first row with
            // a key is kept.
            Assert.Equal(3, Table.Monster[2].move_speed);
        }
        finally
        {
            // The list is static. If it stayed set, later tests that expect an exception would get
            // none.
            TableReader.Errors = null;
        }
    }

    /// <summary>
    /// The rejected duplicate in row 2 still counts as a row. If only accepted rows were counted,
    /// the unknown constant would be reported in row 2 instead of row 3.
    /// </summary>
    [Fact]
    public void An_unknown_constant_is_reported_with_its_row_even_after_a_duplicate_key()
    {
        TableReader.Errors = [];
        try
        {
            Load(("const", """
                {"key_number":1,"const_name":"player_revive_max","const_value":"2"},
                {"key_number":1,"const_name":"player_revive_max","const_value":"3"},
                {"key_number":2,"const_name":"revive_max","const_value":"4"}
                """));
            Assert.Equal([(2, ""), (3, "const_name")], TableReader.Errors.Select(static it => (it.RowNumber, it.Field)));
        }
        finally
        {
            TableReader.Errors = null;
        }
    }

    /// <summary>
    /// Covers a missing list, a null list, a truncated array and empty text. Only chapter gets a
    /// text; null for the other tables means that they stay empty, which isn't an error.
    /// </summary>
    [Theory]
    [InlineData("{}")]
    [InlineData("{\"list\":null}")]
    [InlineData("{\"list\":[{\"key_number\":1}")]
    [InlineData("")]
    public void A_file_without_complete_rows_is_rejected(string json) =>
        Assert.Equal("Json/chapter", Assert.Throws<TableException>(() => Table.LoadFromJson(name => name == "chapter" ? json : null)).Table);

    [Fact]
    public void Rows_keep_the_order_of_the_file_and_some_tables_allow_duplicate_keys()
    {
        Load(("sequence", """{"key_number":5,"wave_key":1},{"key_number":3,"wave_key":2},{"key_number":5,"wave_key":3}"""),
            ("chapter", """{"chapter_num":9},{"chapter_num":2}"""));
        // Sequence groups its rows by key. Key 5 comes first because it appears first, and it
        // holds the rows with wave_key 1 and 3.
        Assert.Equal([5, 3], Table.Sequence.Keys);
        Assert.Equal([1, 3], Table.Sequence[5].Select(static it => it.wave_key));
        Assert.Equal([9, 2], Table.Chapter.Keys);
    }

    [Fact]
    public void Constants_are_set_by_their_exact_name()
    {
        Load(("const", """
            {"key_number":1,"const_name":"player_revive_max","const_value":"2"},
            {"key_number":2,"const_name":"player_revive_max","const_value":" 3"},
            {"key_number":3,"const_name":"Combo_normal","const_value":"x"},
            {"key_number":4,"const_name":"guide_skill_hot","const_value":"60001, 60002"}
            """));
        // The later row wins, so player_revive_max is 3, and the space before the digit is
        // accepted. Combo_normal differs in case from the field, so combo_normal keeps its default
        // of 50 and the "x" is never converted. A constant of type string keeps its commas.
        Assert.Equal((3, 50, "60001, 60002"), (Table.Const.player_revive_max, Table.Const.combo_normal, Table.Const.guide_skill_hot));
        // Loading without rows also resets the constants, so values from an earlier load don't
        // remain.
        Load();
        Assert.Equal((1000, 0, "80011,83001"), (Table.Const.monster_gen_radius, Table.Const.player_revive_max, Table.Const.initial_equip_inventory));
    }

    [Fact]
    public void The_check_reports_every_invalid_value()
    {
        GameContent.MountContent();
        using var log = new LogRecorder();
        Load(("wave", """{"key_number":1}"""),
            ("currency", """{"key_number":5,"item_type":5,"resource_icon":"Currency.gold"}"""),
            ("skill", """{"key_number":2,"level1":21,"level2":22,"res_image":"Skill.thunder"}"""),
            ("skill_level", """{"key_number":21}"""),
            ("item", """{"key_number":4,"item_type":"Equip","item_key_number":80001}"""),
            ("sound_category", """{"name":"bgm"}"""));
        // True means that invalid values were found; the empty tables below give false.
        Assert.True(Table.VerifyInfo());
        // The Korean text says that no data exists for the key. The other message used below says
        // that the value must be greater than 0.
        const string unknown = "key가 해당하는 데이터가 존재하지 않습니다.";
        // A reference is checked against the loaded rows: level1 is 21, which exists in
        // skill_level, but level2 is 22, which doesn't. Fields missing from a row are checked with
        // their value 0. The lines come in the order of the check, with item before skill, not in
        // the order of the arguments above.
        Assert.Equal(
        [
            "[HVT.WaveInfo. key:1. pName:spawn_time. pValue:0] 값이 0보다 커야 합니다.",
            $"[HVT.WaveInfo. key:1. pName:monster_key. pValue:0] {unknown}",
            "[HVT.CurrencyInfo. key:5. pName:gacha_key. pValue:0] 값이 0보다 커야 합니다.",
            $"[HVT.ItemInfo. key:4. pName:item_key_number. pValue:80001] {unknown}",
            $"[HVT.SkillInfo. key:2. pName:level2. pValue:22] {unknown}",
        ], log.Lines);
        Load();
        Assert.False(Table.VerifyInfo());
    }
}
