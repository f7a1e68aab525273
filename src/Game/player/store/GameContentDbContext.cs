namespace HVT;

/// <summary>A save whose premium currency is managed by the server.</summary>
public abstract class QelDbContext : DbContextBase
{
    /// <summary>
    /// The player's amount of premium currency on this device. Despite the name, the server may still have an older amount.
    /// </summary>
    public abstract long ServerMoney { get; }
}

/// <summary>The documents of the player's save.</summary>
public sealed class GameContentDbContext : QelDbContext
{
    public GameContentDbContext()
    {
        Add(Equipments);
        Add(Common);
        Add(Currency);
        Add(Quests);
        Add(Attendance);
        Add(WelcomeAttendance);
        Add(Mission);
        Add(Mail);
        Add(Player);
        Add(Character);
        Add(CharacterPlayState);
        Add(Stage);
        Add(Product);
        Add(Event_growth);
        Add(Event_dungeon);
        Add(Camp_growth);
        Add(Challenge_BossRaid);
        Add(Camp_research_relic);
        Add(Camp_expedition);
    }

    public DbSet<EquipmentData> Equipments { get; } = new();
    public DbEntity<CommonData> Common { get; } = new();
    public DbSet<CurrencyData> Currency { get; } = new();
    public DbSet<QuestData> Quests { get; } = new();
    public DbEntity<DailyAttendanceData> Attendance { get; } = new();
    public DbEntity<DailyAttendanceData> WelcomeAttendance { get; } = new();
    public DbEntity<DailyMissionData> Mission { get; } = new();

    /// <summary>The player's inbox, recreated from the server's list of gifts each time it is loaded.</summary>
    public DbSet<MailData> Mail { get; } = new();
    public DbEntity<PlayerData> Player { get; } = new();
    public DbSet<CharacterData> Character { get; } = new();
    public DbSet<CharacterPlayStateData> CharacterPlayState { get; } = new();
    public DbEntity<StageData> Stage { get; } = new();
    public DbSet<ProductData> Product { get; } = new();
    public DbEntity<EventGrowthData> Event_growth { get; } = new();
    public DbSet<EventDungeonData> Event_dungeon { get; } = new();
    public DbEntity<Camp_GrowthData> Camp_growth { get; } = new();
    public DbSet<Challenge_BossRaidData> Challenge_BossRaid { get; } = new();
    public DbSet<Camp_Research_RelicData> Camp_research_relic { get; } = new();
    public DbSet<Camp_ExpeditionData> Camp_expedition { get; } = new();

    public override long ServerMoney => Currency.TryGetValue(CurrencyKey.Gem, out var gems) ? gems.amount : 0;

    public QelDatabase Database => (QelDatabase)Dependencies.Database;

    /// <summary>
    /// Warms up the JIT compiler: the first serialization of all record types takes longer than the rest of a load.
    /// </summary>
    internal static void WarmUp()
    {
        var save = new GameContentDbContext();
        save.Equipments.Add(new EquipmentData(1));
        save.Currency.Add(new CurrencyData(1, 1));
        foreach (var source in save.Sources)
            source.MergeFrom(source is DbSet<EquipmentData> or DbSet<CurrencyData> ? "[]" : source.ToJson());
    }

    /// <summary>
    /// Saves only if the server's amount of premium currency is known: each save also sends how much the player's amount
    /// differs from it.
    /// </summary>
    internal override async Task<int> SaveWithoutQueuing(bool force)
    {
        if (await Database.EnsureServerMoneyKnown())
            return await base.SaveWithoutQueuing(force);
        DetectChanges(); // marks changed documents as dirty, for the next save
        return 0;
    }

    protected override IDbContextDependencies CreateDependencies() => new QelDbContextDependencies(this);
}

public sealed class QelDbContextDependencies : IDbContextDependencies
{
    public QelDbContextDependencies(QelDbContext context)
    {
        DbContext = context;
        Database = new QelDatabase(context);
        ChangeDetector = new QelChangeDetector();
    }

    public DbContextBase DbContext { get; }
    public IDatabase Database { get; }
    public ChangeDetector ChangeDetector { get; }
}
