namespace HVT;

/// <summary>Loads the player's save, and creates the initial data of new players.</summary>
public static class ServerManager
{
    /// <summary>The server that stores the save.</summary>
    public static IPlayerServer Server { get; set; } = new PlayerServer();

    public static GameContentDbContext DbContext { get; private set; } = null!;

    /// <summary>Currently unused: always false.</summary>
    public static bool IsWaitingServer { get; set; }

    /// <summary>Loads the save. Returns false if it can't be read; an error dialog then leads back to the title.</summary>
    public static async Task<bool> Init()
    {
        var db = DbContext = new GameContentDbContext();
        if (!await db.LoadAll())
            return false;
        db.Database.ResumeMoneyChange();
        if (db.Common.Entity.IsFirst)
            InitializeData(db);
        return true;
    }

    public static void InitializeData(GameContentDbContext db)
    {
        db.Player.Entity.nickname = CreateRandomNickname();
        db.Common.Entity.energy_lasttime = ServerTime.UtcNow;
        foreach (var row in Table.Currency.Values)
            if (row.init_amount < 1)
                continue;
            else if (db.Currency.TryGetValue(row.key_number, out var record))
                record.amount = row.init_amount;
            else
                db.Currency.Add(new CurrencyData(row.key_number, row.init_amount));
        db.Equipments.Add(new EquipmentData(Table.Const.initial_weapon) { equipped = true });
        foreach (var key in Table.Const.initial_equip_inventory.Split(','))
            db.Equipments.Add(new EquipmentData(int.Parse(key)));
    }

    /// <summary>A random nickname in the current language. Some languages have no space between the words.</summary>
    public static string CreateRandomNickname()
    {
        var language = LocalizationManager.GetCurrentLanguageCode();
        return PickRandomWord("nickname_prefix", language) + (language is "ja-JP" or "zh-CN" or "zh-TW" or "th" ? "" : " ") + PickRandomWord("nickname_suffix", language);
    }

    private static string PickRandomWord(string asset, string language) =>
        (ResourceManager.LoadAsset<string>($"{asset}.{language}") ?? ResourceManager.LoadAsset<string>(asset)
            ?? throw new FileNotFoundException($"The word list \"{asset}\" is missing.")).Split(',').SelectRandom()!.Trim();
}
