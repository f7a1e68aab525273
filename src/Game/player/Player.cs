using Bramwick.Quest;

namespace HVT;

/// <summary>The player's state, with one object for each lobby feature. The objects are recreated at every login.</summary>
public static partial class Player
{
    /// <summary>The public player id, which also identifies the account in a transfer to another device.</summary>
    public static string UID { get; set; } = "";

    /// <summary>The member id of the platform account.</summary>
    public static string TarnID { get; set; } = "";

    public static GameContentDbContext DbContext { get; private set; } = null!;
    public static PlayerTime Time { get; private set; } = null!;
    public static PlayerCurrency Currency { get; private set; } = null!;
    public static PlayerUnlock Unlock { get; private set; } = null!;
    public static PlayerPendingPopups PendingPopups { get; private set; } = new();
    public static PlayerShop Shop { get; private set; } = null!;
    public static PlayerEquipment Equipment { get; private set; } = null!;
    public static PlayerDailyAttendance DailyAttendance { get; private set; } = null!;
    public static PlayerDailyMission DailyMission { get; private set; } = null!;
    public static PlayerGuideMission GuideMission { get; private set; } = null!;
    public static PlayerPatrol Patrol { get; private set; } = null!;
    public static PlayerMail Mail { get; private set; } = null!;
    public static PlayerOutgamePlayer OutgamePlayer { get; private set; } = null!;
    public static PlayerCharacter Character { get; private set; } = null!;
    public static PlayerStage Stage { get; private set; } = null!;
    public static PlayerEventGrowth EventGrowth { get; private set; } = null!;
    public static PlayerEventDungeon EventDungeon { get; private set; } = null!;
    public static PlayerChallenge_BossRaid Challenge_BossRaid { get; private set; } = null!;
    public static PlayerChallenge_Survival Challenge_Survival { get; private set; } = null!;
    public static PlayerCamp_Growth Camp_Growth { get; private set; } = null!;
    public static PlayerCamp_Research Camp_Research { get; private set; } = null!;
    public static PlayerCamp_Expedition Camp_Expedition { get; private set; } = null!;

    /// <summary>Loads the save and initializes all features. Called once per login.</summary>
    /// <returns>False if the save can't be read (an error dialog then leads back to the title) or if the login was canceled
    /// meanwhile.</returns>
    public static async Task<bool> LoadServerData()
    {
        EndSession();
        Clear();
        var login = Login; // canceled if another login starts: this method must return then
        if (!await ServerManager.Init() || login.IsCancellationRequested)
            return false;
        DbContext = ServerManager.DbContext;
        await QelShop.LoadQelShopItemList();
        if (login.IsCancellationRequested)
            return false;
        Init();
        Mail.GrantMissedRewards();
        await IngamePlayer.Data.Load();
        if (login.IsCancellationRequested)
            return false;
        if (IngameData.FileTimestamp == DbContext.Database.LastRewardedBattle)
            IngamePlayer.Data.RemoveData();
        var isFirstLogin = DbContext.Common.Entity.IsFirst;
        DbContext.Common.Entity.IsFirst = false;
        Time.StartTimer();
        try
        {
            await DbContext.SaveChanges(isFirstLogin);
        }
        catch (OperationCanceledException)
        {
            return false;
        }
        if (login.IsCancellationRequested)
            return false;
        if (Challenge_BossRaid.HasUnsentScore)
            Challenge_BossRaid.SendRequest_LoadRankData(force: true, isQuiet: true).Forget();
        return true;
    }

    /// <summary>Initializes all features. Keep this order: features read the state of features initialized earlier.</summary>
    private static void Init()
    {
        Time.Init();
        Currency.Init();
        Unlock.Init();
        Shop.Init();
        Equipment.Init();
        DailyAttendance.Init();
        DailyMission.Init();
        GuideMission.Init();
        Patrol.Init();
        Mail.Init();
        OutgamePlayer.Init();
        PendingPopups.LastShownLevel = OutgamePlayer.Level;
        Character.Init();
        Stage.Init();
        EventGrowth.Init();
        EventDungeon.Init();
        Challenge_BossRaid.Init();
        Challenge_Survival.Init();
        Camp_Growth.Init();
        Camp_Research.Init();
        Camp_Expedition.Init();
    }

    private static void Clear()
    {
        QuestManager.CreateInstance(new QuestFactory_HVT());
        Time = new PlayerTime();
        Currency = new PlayerCurrency();
        Unlock = new PlayerUnlock();
        PendingPopups = new PlayerPendingPopups();
        Shop = new PlayerShop();
        Equipment = new PlayerEquipment();
        DailyAttendance = new PlayerDailyAttendance();
        DailyMission = new PlayerDailyMission();
        GuideMission = new PlayerGuideMission();
        Patrol = new PlayerPatrol();
        Mail = new PlayerMail();
        OutgamePlayer = new PlayerOutgamePlayer();
        Character = new PlayerCharacter();
        Stage = new PlayerStage();
        EventGrowth = new PlayerEventGrowth();
        EventDungeon = new PlayerEventDungeon();
        Challenge_BossRaid = new PlayerChallenge_BossRaid();
        Challenge_Survival = new PlayerChallenge_Survival();
        Camp_Growth = new PlayerCamp_Growth();
        Camp_Research = new PlayerCamp_Research();
        Camp_Expedition = new PlayerCamp_Expedition();
    }
}
