namespace HVT;

// The records of the save, with their fields in the order of the JSON. Times are in UTC unless a comment says otherwise.

public sealed class EquipmentData() : DataRecord, IHasPrimaryKey
{
    public long uid;
    public int key;
    public int level = 1;
    public int reinforce;
    public bool equipped;

    public EquipmentData(int key) : this() => this.key = key;

    public long PK { get => uid; set => uid = value; }
}

public sealed class CommonData : DataRecord
{
    public bool IsFirst = true; // true until the first login
    public DateTime lastPlayTime = DateTime.UnixEpoch; // when the game last detected a new day
    public DateTime energy_lasttime = DateTime.UnixEpoch; // start of the current energy recharge
    public DateTime patrolDate = DateTime.UnixEpoch; // start of the running patrol
    public int challenge_survival_step;
    // Despite its name, when the boss raid shop last changed its offers.
    public DateTime challenge_survival_shop_fresh_date = DateTime.UnixEpoch;
    public List<int> challenge_boss_shop_items = [];
    public DateTime shop_daily_fresh_date = DateTime.UnixEpoch;
    public List<int> shop_daily_items = [];
    public int expedition_slot1_id; // unused, like the next two fields; kept for the save format
    public int expedition_slot2_id;
    public int expedition_slot3_id;
    public int guide_mission_order;
    public int highest_equip_level;
    public bool showTutorial_equip;
    public List<int> profiles = []; // keys of the unlocked profile pictures
}

public sealed class CurrencyData() : DataRecord, IHasPrimaryKey
{
    [PlainNumber] public int key;
    public long amount;
    public DateTime last_charge_time; // unused; kept for the save format

    public CurrencyData(int key, long amount) : this() => (this.key, this.amount) = (key, amount);

    public long PK { get => key; set => key = (int)value; }
}

public sealed class QuestData() : DataRecord, IHasPrimaryKey
{
    public int key;
    public long value;
    public bool completed; // whether the reward was claimed

    public QuestData(int key, long value) : this() => (this.key, this.value) = (key, value);

    public long PK { get => key; set => key = (int)value; }
}

public sealed class DailyAttendanceData : DataRecord
{
    public int lastOrder;
    public DateTime lastRewardDate;
}

public sealed class DailyMissionData : DataRecord
{
    // Despite its name, a bit mask of the claimed missions. The bits follow the order of the mission table, so inserting a row
    // there assigns the saved claims to other missions.
    public long daily_lastMissionNumber;
    public DateTime daily_lastMissionDate;
    public long weekly_lastMissionNumber;
    public DateTime weekly_lastMissionDate;
}

public sealed class MailData : DataRecord, IHasPrimaryKey
{
    public string? id; // id of the server's gift
    public ItemData? serverMoney; // premium currency, credited by the server
    public List<ItemData> rewards = [];
    public List<ItemData> rolledRewards = []; // the granted rewards: random scrolls are replaced by scrolls of random equipment types
    public DateTime? limitTime; // when the mail expires, in local time
    public string? message;
    public bool received;
    public bool hidden;

    private long _primaryKeyOverride;

    /// <summary>Key of the mail: a hash of its id, or an assigned key if another mail has the same hash. Not saved.</summary>
    public long PK { get => _primaryKeyOverride != 0 ? _primaryKeyOverride : HashId(id ?? ""); set => _primaryKeyOverride = value; }

    /// <summary>A hash that is the same after a restart, unlike <see cref="string.GetHashCode()"/>.</summary>
    private static int HashId(string id)
    {
        var hash = 5381;
        foreach (var character in id)
            hash = unchecked(hash * 33 ^ character);
        return hash;
    }
}

public sealed class PlayerData : DataRecord
{
    public int level = 1;
    public long exp; // XP since the last level-up
    public string? nickname;
    public int profile;
}

public sealed class CharacterData() : DataRecord, IHasPrimaryKey
{
    public int key;
    public int level = 1;
    public int rank = 1;
    public bool unlocked;

    public CharacterData(int key) : this() => this.key = key;

    public long PK { get => key; set => key = (int)value; }
}

public sealed class CharacterPlayStateData : DataRecord, IHasPrimaryKey
{
    public int chrkey;
    public int group; // value of EPlayStateGroup
    public int playState; // value of ECharacterPlayState

    public long PK { get => unchecked(group * 1000000 + chrkey); set => chrkey = (int)value; }
}

public sealed class StageData : DataRecord
{
    public int triedStage; // highest stage played
    public int completedBoss; // furthest boss reached in this stage (EBossType); FinalBoss = stage cleared
    public int receivedStageRewardOrder;
}

public sealed class ProductData : DataRecord, IHasPrimaryKey
{
    public int key;
    public int boughtCount;

    public long PK { get => key; set => key = (int)value; }
}

public sealed class EventGrowthData : DataRecord
{
    public int normal; // account level up to which the free rewards of the growth pass are claimed
    public int premium;
}

public sealed class EventDungeonData : DataRecord, IHasPrimaryKey
{
    public int key;
    public int playCount; // plays today

    public long PK { get => key; set => key = (int)value; }
}

public sealed class Camp_GrowthData : DataRecord
{
    public int lastOrder_Basic;
    public int lastOrder_Epic;
}

public sealed class Challenge_BossRaidData : DataRecord, IHasPrimaryKey
{
    [PlainNumber] public int season_key;
    public string? season_id;
    public string? grade;
    public int receivedPlayRewardCount = -1; // despite its name, the index of the last claimed reward; -1 = none
    public int playCount;
    public bool gradeRegistered;
    [PlainNumber] public int chrKey;

    public long PK { get => season_key; set => season_key = (int)value; }
}

public sealed class Camp_Research_RelicData : DataRecord, IHasPrimaryKey
{
    public int id;
    public int relicKey; // currency key of the relic
    public int progress; // seconds of research before research_startTime
    public DateTime research_startTime;
    public bool isProgressing;
    public int slotIdx = -1;

    public long PK { get => id; set => id = (int)value; }
}

public sealed class Camp_ExpeditionData : DataRecord, IHasPrimaryKey
{
    public int id;
    public int slot_idx;
    public int expeditionKey;
    public List<int> characterKeys = [];
    public int progress;
    public DateTime startTime = DateTime.UnixEpoch;
    public bool isProgressing;
    public DateTime completedTime = DateTime.UnixEpoch;

    public long PK { get => id; set => id = (int)value; }
}
