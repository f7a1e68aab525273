/*
 * Holds the game's constants and data rows in static properties, which Load replaces and row types
 * such as SkillInfo and StageInfo use to follow each other's keys. Everything starts out empty
 * rather than null, so a lookup before loading finds no rows. A load assigns new dictionaries
 * instead of clearing the old ones, so a reference kept across a reload still shows the old rows.
 * Where the value is a list, several rows share a key; elsewhere a key has one row.
 */
namespace HVT;

/// <summary>
/// The game's data tables, read-only after loading. The dictionaries keep the row order of the files, because some
/// lookups take the first match.
/// </summary>
public static partial class Table
{
    /// <summary>
    /// One object instead of a dictionary: LoadConst copies the name and value rows of the const
    /// file into its fields.
    /// </summary>
    public static ConstInfo Const { get; private set; } = new();
    public static Dictionary<int, LevelInfo> Level { get; private set; } = [];
    public static Dictionary<int, CharacterInfo> Character { get; private set; } = [];
    public static Dictionary<int, CharacterProfileInfo> CharacterProfile { get; private set; } = [];
    public static Dictionary<int, CharacterUpgradeInfo> CharacterUpgrade { get; private set; } = [];
    public static Dictionary<int, MapInfo> Map { get; private set; } = [];
    public static Dictionary<int, ChapterInfo> Chapter { get; private set; } = [];
    /// <summary>
    /// Row order matters here: StageInfo.LastStageKey takes the last normal stage in the order of
    /// the file.
    /// </summary>
    public static Dictionary<int, StageInfo> Stage { get; private set; } = [];
    public static Dictionary<int, StageRewardInfo> StageReward { get; private set; } = [];
    public static Dictionary<int, StageBuffInfo> StageBuff { get; private set; } = [];
    public static Dictionary<int, List<SequenceInfo>> Sequence { get; private set; } = [];
    public static Dictionary<int, WaveInfo> Wave { get; private set; } = [];
    public static Dictionary<int, MonsterInfo> Monster { get; private set; } = [];
    public static Dictionary<int, MonsterSkillGroupInfo> MonsterSkillGroup { get; private set; } = [];
    public static Dictionary<int, MonsterSkillInfo> MonsterSkill { get; private set; } = [];
    public static Dictionary<int, ProjectileInfo> Projectile { get; private set; } = [];
    public static Dictionary<int, List<MonsterGroupInfo>> MonsterGroup { get; private set; } = [];
    public static Dictionary<int, List<ItemDropInfo>> ItemDrop { get; private set; } = [];
    public static Dictionary<int, CurrencyInfo> Currency { get; private set; } = [];
    public static Dictionary<int, ItemIngameInfo> Item_Ingame { get; private set; } = [];
    public static Dictionary<int, ItemInfo> Item { get; private set; } = [];
    public static Dictionary<int, ItemGroupInfo> ItemGroup { get; private set; } = [];
    public static Dictionary<int, SkillInfo> Skill { get; private set; } = [];
    /// <summary>
    /// SkillInfo.GetLevelData asks for key 0 when the level is outside 1 to 5, and the indexer
    /// throws if there is no such row.
    /// </summary>
    public static Dictionary<int, SkillLevelInfo> SkillLevel { get; private set; } = [];
    /// <summary>
    /// Reached through appear_formula of an evolved skill; skill1 of the formula then leads back
    /// into Skill, which is how IsWeaponSkill finds the original skill.
    /// </summary>
    public static Dictionary<int, SkillFormulaInfo> SkillFormula { get; private set; } = [];
    public static Dictionary<int, EquipInfo> Equip { get; private set; } = [];
    public static Dictionary<int, EquipTraitInfo> EquipTrait { get; private set; } = [];
    public static Dictionary<int, TraitInfo> Trait { get; private set; } = [];
    public static Dictionary<int, TalentInfo> Talent { get; private set; } = [];
    /// <summary>
    /// Read from "event_attend", just as CharacterProfile is read from "profile"; LoadFromJson
    /// expects these file names, not the property names.
    /// </summary>
    public static Dictionary<int, AttendInfo> Attend { get; private set; } = [];
    public static Dictionary<int, MissionInfo> Mission { get; private set; } = [];
    public static Dictionary<int, ProductInfo> Product { get; private set; } = [];
    public static Dictionary<int, EventGrowthInfo> EventGrowth { get; private set; } = [];
    public static Dictionary<int, UnlockInfo> Unlock { get; private set; } = [];
    public static Dictionary<int, ChallengeInfo> Challenge { get; private set; } = [];
    public static Dictionary<int, BossSeasonInfo> BossSeason { get; private set; } = [];
    /// <summary>
    /// Keyed by text with the default comparer, so lookups are case-sensitive.
    /// </summary>
    public static Dictionary<string, List<BossRankGroupInfo>> BossRankGroup { get; private set; } = [];
    public static Dictionary<int, List<BossRankRewardInfo>> BossRankReward { get; private set; } = [];
    public static Dictionary<int, List<BossPlayRewardInfo>> BossPlayReward { get; private set; } = [];
    public static Dictionary<int, SurvivalInfo> Survival { get; private set; } = [];
    public static Dictionary<int, ExpeditionInfo> Camp_Expedition { get; private set; } = [];
    public static Dictionary<int, SoundInfo> Sound { get; private set; } = [];
    /// <summary>
    /// Keyed by the category itself, so each category has at most one row, and one without a row is
    /// absent.
    /// </summary>
    public static Dictionary<ESoundCategory, SoundCategoryInfo> SoundCategory { get; private set; } = [];
    public static Dictionary<int, TagBubbleInfo> TagBubble { get; private set; } = [];
}
