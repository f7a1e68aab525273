using System.Globalization;

namespace HVT;

/// <summary>Opens the player's save, and fills it for someone who has none.</summary>
public static class ServerManager
{
    /// <summary>Who keeps the save.</summary>
    public static IPlayerServer Server { get; set; } = new PlayerServer();

    public static GameContentDbContext DbContext { get; private set; } = null!;

    /// <summary>Always false: each view holds back only what it waits for itself.</summary>
    public static bool IsWaitingServer { get; set; }

    /// <summary>False when the save can't be read; the player has been told, and is on the way back to the title.</summary>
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
            else if (db.Currency.TryGetValue(row.key_number, out var held))
                held.amount = row.init_amount;
            else
                db.Currency.Add(new CurrencyData(row.key_number, row.init_amount));
        db.Equipments.Add(new EquipmentData(Table.Const.initial_weapon) { equipped = true });
        foreach (var key in Table.Const.initial_equip_inventory.Split(','))
            db.Equipments.Add(new EquipmentData(int.Parse(key, CultureInfo.InvariantCulture)));
    }

    /// <summary>In the player's language; some write no blank between words.</summary>
    public static string CreateRandomNickname()
    {
        var language = LocalizationManager.GetCurrentLanguageCode();
        return Pick("nickname_prefix", language) + (language is "ja-JP" or "zh-CN" or "zh-TW" or "th" ? "" : " ") + Pick("nickname_suffix", language);
    }

    private static string Pick(string asset, string language) =>
        (ResourceManager.LoadAsset<string>($"{asset}.{language}") ?? ResourceManager.LoadAsset<string>(asset)
            ?? throw new FileNotFoundException($"The text \"{asset}\" is missing.")).Split(',').SelectRandom()!.Trim();
}
