/*
 * Holds one hero's state and answers what the player can do with it. The static side comes from
 * Info and the tables, the progress from the CharacterData given to the constructor. The Can
 * methods check lock, limit and cost, in that order, and the requests call them before they change
 * anything. The party slots are read from the database records once, at construction, and then
 * kept in step by SetPlayState_Internal.
 */
namespace HVT;

/// <summary>A hero's slot in a party.</summary>
public enum ECharacterPlayState
{
    /// <summary>
    /// The numbers are stored in the party records, so a changed number would alter the meaning of
    /// saved parties.
    /// </summary>
    None = 0,
    Main = 1,
    Sub = 2,
    Sub2 = 3,
}

/// <summary>The two parties: for normal battles, and for the survival challenge.</summary>
public enum EPlayStateGroup
{
    /// <summary>
    /// Stored as a number in the party records too.
    /// </summary>
    Normal = 0,
    Challenge_Survival = 1,
}

/// <summary>A hero with the player's progress: level, rank, learned abilities and party slots.</summary>
public sealed partial class CharacterCache
{
    /// <summary>
    /// Table.Level needs a row for each level from 1 to 99, because GetLevelUpCost throws if the
    /// row is missing.
    /// </summary>
    public const int MaxLevel = 100;
    /// <summary>
    /// Info.rank_cost needs the entries 0 to 4: the unlock price, then the rank-ups from 1 to 4.
    /// </summary>
    public const int MaxRank = 5;

    public readonly List<CharacterUpgradeInfo> upgradeRankData;
    public readonly List<CharacterUpgradeInfo> upgradeLevelData;

    /// <summary>
    /// A reference to the caller's object, so changes to level, rank and unlocked are seen there as
    /// well.
    /// </summary>
    private readonly CharacterData _data;

    /// <summary>
    /// Sorts out the hero's upgrade rows once but applies none of them. LearnAbilities must run
    /// before the stats are used.
    /// </summary>
    public CharacterCache(CharacterInfo info, CharacterData data)
    {
        (Info, _data) = (info, data);
        var upgrades = Table.CharacterUpgrade.Values.Where(row => row.character_key == info.key_number).ToList();
        upgradeRankData = upgrades.FindAll(static row => row.category == "rank");
        upgradeLevelData = upgrades.FindAll(static row => row.category == "level");
        // Needs Info to be set already, because the search uses Key.
        currentPlayState_normal = GetPlayStateFromDb(EPlayStateGroup.Normal);
        currentPlayState_survival = GetPlayStateFromDb(EPlayStateGroup.Challenge_Survival);
    }

    public enum ELevelUpResponse
    {
        Success = 0,
        Fail_MaxLevel = 1,
        Fail_Cost = 2,
        Fail_Locked = 3,
    }

    public enum ERankUpResponse
    {
        Success = 0,
        Fail_MaxRank = 1,
        Fail_Cost = 2,
        Fail_Locked = 3,
    }

    public enum EUnlockResponse
    {
        Success = 0,
        Fail_AlreadyUnlocked = 1,
        Fail_Cost = 2,
    }

    public CharacterInfo Info { get; }
    public ECharacterPlayState currentPlayState_normal { get; private set; }
    public ECharacterPlayState currentPlayState_survival { get; private set; }

    public int Key => Info.key_number;
    public int Level => _data.level;
    public int Rank => _data.rank;
    public bool Unlocked => _data.unlocked;
    public bool IsMaxLevel => Level == MaxLevel;
    public bool IsMaxRank => Rank == MaxRank;

    public bool IsUnlocked() => Unlocked;

    /// <summary>
    /// Gives None for an undefined group.
    /// </summary>
    public ECharacterPlayState GetPlayState(EPlayStateGroup group) => group switch
    {
        EPlayStateGroup.Normal => currentPlayState_normal,
        EPlayStateGroup.Challenge_Survival => currentPlayState_survival,
        _ => ECharacterPlayState.None,
    };

    /// <summary>
    /// The limit is checked before the cost because the cost is empty at the max. level and says
    /// nothing there.
    /// </summary>
    public ELevelUpResponse CanLevelUp() =>
        !Unlocked ? ELevelUpResponse.Fail_Locked
        : IsMaxLevel ? ELevelUpResponse.Fail_MaxLevel
        : Player.Currency.HasCurrency(GetLevelUpCost()) ? ELevelUpResponse.Success : ELevelUpResponse.Fail_Cost;

    public ERankUpResponse CanRankUp() =>
        !Unlocked ? ERankUpResponse.Fail_Locked
        : IsMaxRank ? ERankUpResponse.Fail_MaxRank
        : Player.Currency.HasCurrency(GetRankUpCost()) ? ERankUpResponse.Success : ERankUpResponse.Fail_Cost;

    /// <summary>
    /// Cost is the only obstacle for a locked hero.
    /// </summary>
    public EUnlockResponse CanUnlock() =>
        Unlocked ? EUnlockResponse.Fail_AlreadyUnlocked
        : Player.Currency.HasCurrency(GetUnlockCost()) ? EUnlockResponse.Success : EUnlockResponse.Fail_Cost;

    /// <summary>
    /// Computed on each read, including the search for the costs.
    /// </summary>
    public bool CanLevelUpOrRankUp => CanLevelUp() == ELevelUpResponse.Success || CanRankUp() == ERankUpResponse.Success;

    public List<ItemData> GetLevelUpCost() => GetLevelUpCost(Level);

    /// <summary>Cost of the level-up from <paramref name="level"/> to the next level. Empty at the max. level.</summary>
    public List<ItemData> GetLevelUpCost(int level)
    {
        // Must come before the search, which would otherwise need a row for level 100.
        if (level >= MaxLevel)
            return [];
        // The row of the current level holds the price of leaving it: the step from 7 to 8 is in
        // row 7.
        var row = Table.Level.Values.First(row => row.character_level == level);
        return [new(CurrencyKey.Gold, row.character_gold), new(CurrencyKey.HeroPoint, row.character_point)];
    }

    /// <summary>
    /// At rank 2, this is rank_cost[2]. At rank 5, the amount is 0 and the list isn't read.
    /// </summary>
    public ItemData GetRankUpCost() => GetRankUpCost(Rank);

    /// <summary>
    /// Number of hero pieces for the rank-up from <paramref name="rank"/> to the next rank. For rank 0, this is the cost of
    /// unlocking the hero.
    /// </summary>
    public ItemData GetRankUpCost(int rank) => new(Info.piece_currency, rank == MaxRank ? 0 : Info.rank_cost[rank]);

    public ItemData GetUnlockCost() => GetRankUpCost(0);

    /// <summary>
    /// Null if the hero gets no upgrade at this level. Searches the whole table on each call.
    /// </summary>
    public CharacterUpgradeInfo? GetUpgradeData_Level(int level) =>
        Table.CharacterUpgrade.Values.FirstOrDefault(row => row.character_key == Key && row.level == level);

    public CharacterUpgradeInfo? GetUpgradeData_Rank(int rank) =>
        Table.CharacterUpgrade.Values.FirstOrDefault(row => row.character_key == Key && row.rank == rank);

    /// <summary>
    /// A hero without a record is in no party. A stored number that is not in the enum, such as 7,
    /// also counts as None.
    /// </summary>
    private ECharacterPlayState GetPlayStateFromDb(EPlayStateGroup group)
    {
        var record = Player.DbContext.CharacterPlayState.Values.FirstOrDefault(state => state.chrkey == Key && state.group == (int)group);
        return record is not null && Enum.IsDefined((ECharacterPlayState)record.playState) ? (ECharacterPlayState)record.playState : ECharacterPlayState.None;
    }
}
