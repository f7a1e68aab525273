using System.Numerics;
using Newtonsoft.Json;

namespace HVT;

/// <summary>
/// All that an unfinished run needs to go on. The run's state objects read and write these records directly;
/// names and order of the fields are the file's.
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
    public int bossZoneWaveTime; // whole seconds
    public int bossIndex; // the next boss or guardian; where there are none, 1 tells that the fight is won
    [JsonProperty(NullValueHandling = NullValueHandling.Include)]
    public string? bossRaidSeason;
    public List<ItemSaveData> rewards = [];
}

public sealed class IngameSaveData_Level
{
    public int level = 1;
    public long exp; // towards the next level
}

public sealed class IngameSaveData_Skill
{
    public int skillAcceptCount; // cards taken
    public int skillPoint;
    public List<SkillSelection> skillSelections = []; // the pending offer
    public List<SkillSelection> bossmode_selections = []; // the pending full build
    public List<SkillData> skills = []; // in the order they were learned
    public List<int> prevLearnSkills = []; // removed ones, never offered again
    public List<int> skillBoxes = []; // rewards in each, oldest first
    public int skillRerollCnt;
    public int skillRerollAdCnt;
    public int skillRerollFreeCnt;
}

public sealed class SkillSelection
{
    public int skillKey;
    public int level; // after taking it
}

public sealed class SkillData
{
    public int skillKey;
    public int level;
}

public sealed class IngameSaveData_StageBuff
{
    public int buffRerollCount;
    public List<int> buffSelections = []; // offered
    public List<int> buffs = []; // in force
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
