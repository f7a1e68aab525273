namespace HVT;

// The stored fields, in the order of the stored text. All times are UTC, if nothing else is said.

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
    public bool IsFirst = true; // nobody has played with this save yet
    public DateTime lastPlayTime = DateTime.UnixEpoch; // the last new day that was seen
    public DateTime energy_lasttime = DateTime.UnixEpoch; // from here the next energy is counted
    public DateTime patrolDate = DateTime.UnixEpoch; // start of the running patrol
    public int challenge_survival_step;
    public DateTime challenge_survival_shop_fresh_date = DateTime.UnixEpoch; // the day on which the hunt's shop was stocked
    public List<int> challenge_boss_shop_items = [];
    public DateTime shop_daily_fresh_date = DateTime.UnixEpoch;
    public List<int> shop_daily_items = [];
    public int expedition_slot1_id; // part of the stored form; no rule reads these three
    public int expedition_slot2_id;
    public int expedition_slot3_id;
    public int guide_mission_order;
    public int highest_equip_level;
    public bool showTutorial_equip;
    public List<int> profiles = []; // obtained ones
}

public sealed class CurrencyData() : DataRecord, IHasPrimaryKey
{
    [Plain] public int key;
    public long amount;
    public DateTime last_charge_time; // part of the stored form; no rule reads it

    public CurrencyData(int key, long amount) : this() => (this.key, this.amount) = (key, amount);

    public long PK { get => key; set => key = (int)value; }
}

public sealed class QuestData() : DataRecord, IHasPrimaryKey
{
    public int key;
    public long value;
    public bool completed; // the reward is taken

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
    public long daily_lastMissionNumber; // a bit for each row of the board, tasks and boxes, by its place in the table: a row put in between shifts what was taken that day
    public DateTime daily_lastMissionDate;
    public long weekly_lastMissionNumber;
    public DateTime weekly_lastMissionDate;
}

public sealed class MailData : DataRecord, IHasPrimaryKey
{
    public string? id; // of the server's gift
    public ItemData? serverMoney; // the server pays this itself
    public List<ItemData> rewards = [];
    public List<ItemData> rolledRewards = []; // as granted
    public DateTime? limitTime; // local time
    public string? message;
    public bool received;
    public bool hidden;

    private long _freeKey;

    /// <summary>Lives in memory only. An id whose own key is taken gets another.</summary>
    public long PK { get => _freeKey != 0 ? _freeKey : KeyOf(id ?? ""); set => _freeKey = value; }

    /// <summary>The same on every start, unlike the runtime's own.</summary>
    private static int KeyOf(string id)
    {
        var hash = 5381;
        foreach (var letter in id)
            hash = unchecked(hash * 33 ^ letter);
        return hash;
    }
}

public sealed class PlayerData : DataRecord
{
    public int level = 1;
    public long exp; // within the level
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
    public int group; // EPlayStateGroup
    public int playState; // ECharacterPlayState

    public long PK { get => unchecked(group * 1000000 + chrkey); set => chrkey = (int)value; }
}

public sealed class StageData : DataRecord
{
    public int triedStage; // the highest one played to its end
    public int completedBoss; // EBossType; the final boss means that the stage is cleared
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
    public int normal; // rewards are taken up to this account level
    public int premium;
}

public sealed class EventDungeonData : DataRecord, IHasPrimaryKey
{
    public int key;
    public int playCount; // today

    public long PK { get => key; set => key = (int)value; }
}

public sealed class Camp_GrowthData : DataRecord
{
    public int lastOrder_Basic;
    public int lastOrder_Epic;
}

public sealed class Challenge_BossRaidData : DataRecord, IHasPrimaryKey
{
    [Plain] public int season_key;
    public string? season_id;
    public string? grade;
    public int receivedPlayRewardCount = -1; // index of the last one taken
    public int playCount;
    public bool gradeRegistered;
    [Plain] public int chrKey;

    public long PK { get => season_key; set => season_key = (int)value; }
}

public sealed class Camp_Research_RelicData : DataRecord, IHasPrimaryKey
{
    public int id;
    public int relicKey; // its currency
    public int progress; // seconds of earlier research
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
