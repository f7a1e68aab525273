using System.Numerics;
using Newtonsoft.Json;

namespace HVT;

/// <summary>
/// Everything that is saved of an unfinished run. The run's state objects read and write these records directly. Names
/// and order of the fields define the file format.
/// </summary>
public sealed class IngameDbContext
{
    public IngameSaveData_Stage stage = new();
    public IngameSaveData_Level level = new();
    public IngameSaveData_Skill skill = new();
    public IngameSaveData_StageBuff stageBuff = new();
    public IngameSaveData_Character character = new();
}

public sealed class IngameSaveData_Stage
{
    public int stageKey;
    public int kill;
    public int bossZoneIndex;
    public int bossZoneWaveTime; // seconds
    public int bossIndex; // index of the next boss or guardian; in modes without bosses, 1 means that the run is won
    [JsonProperty(NullValueHandling = NullValueHandling.Include)]
    public string? bossRaidSeason;
    public List<ItemSaveData> rewards = [];
}

public sealed class IngameSaveData_Level
{
    public int level = 1;
    public long exp; // experience toward the next level
}

public sealed class IngameSaveData_Skill
{
    public int skillAcceptCount; // number of skill cards chosen
    public int skillPoint;
    public List<SkillSelection> skillSelections = []; // skill cards on offer
    public List<SkillSelection> bossmode_selections = []; // skill set on offer, e.g. at the start of a boss raid
    public List<SkillData> skills = []; // in the order they were learned
    public List<int> prevLearnSkills = []; // skills removed during this run, which won't be offered again
    public List<int> skillBoxes = []; // number of rewards in each unopened box, oldest first
    public int skillRerollCnt;
    public int skillRerollAdCnt;
    public int skillRerollFreeCnt;
}

public sealed class SkillSelection
{
    public int skillKey;
    public int level; // level of the skill once the card is chosen
}

public sealed class SkillData
{
    public int skillKey;
    public int level;
}

public sealed class IngameSaveData_StageBuff
{
    public int buffRerollCount;
    public List<int> buffSelections = []; // buffs on offer
    public List<int> buffs = []; // active buffs
}

public sealed class IngameSaveData_Character
{
    public int reviveAdCount;
    public int reviveCurrencyCount;
    public float posX;
    public float posY;
    public List<IngamePcData> pcData = [];
}

public sealed class IngamePcData
{
    public int chrKey;
    public int hp;
    public bool isMain;
    public Vector2 position;
}

public sealed class ItemSaveData
{
    public int key;
    public long amount;
}
