namespace HVT;

/// <summary>
/// The camp's talents, which strengthen all heroes. The talents of a type are learned in a fixed order, so only the position of
/// the last learned talent is saved for each type.
/// </summary>
public sealed class PlayerCamp_Growth
{
    public int MaxOrder_Basic { get; private set; }
    public int MaxOrder_Epic { get; private set; }

    /// <summary>The highest account level that is required for any talent.</summary>
    public int MaxLevel { get; private set; }

    /// <summary>The total stat bonuses of the learned talents.</summary>
    public Dictionary<EStat, float> abilities { get; } = [];

    /// <summary>The traits of the learned talents.</summary>
    public List<TraitData> traits { get; } = [];

    private static Camp_GrowthData SavedData => Player.DbContext.Camp_growth.Entity;

    public void Init()
    {
        MaxOrder_Basic = GetTalents(ETalentType.Basic).Max(static row => row.order);
        MaxOrder_Epic = GetTalents(ETalentType.Epic).Max(static row => row.order);
        MaxLevel = Table.Talent.Values.Max(static row => row.talent_level);
        CalcAbility();
        UpdateAlert();
    }

    public static TalentInfo? GetTalentOrNull(ETalentType type, int order) => GetTalents(type).FirstOrDefault(row => row.order == order);

    public bool IsLearned(int talentKey) => IsLearned(Table.Talent[talentKey]);

    /// <summary>Position of the last talent of this type in the learning order; -1 if the type is unknown.</summary>
    public int GetMaxOrder(ETalentType type) => type switch
    {
        ETalentType.Basic => MaxOrder_Basic,
        ETalentType.Epic => MaxOrder_Epic,
        _ => -1,
    };

    /// <summary>Position of the last learned talent of this type; 0 if there is none, -1 if the type is unknown.</summary>
    public int GetLastLearnOrder(ETalentType type) => type switch
    {
        ETalentType.Basic => SavedData.lastOrder_Basic,
        ETalentType.Epic => SavedData.lastOrder_Epic,
        _ => -1,
    };

    /// <summary>Whether the player meets the requirements of the talent. Doesn't check the cost.</summary>
    public bool CanLearnTalent(TalentInfo talent, out EPlayerError error, bool checkOrder)
    {
        error = IsLearned(talent) ? EPlayerError._AlreadyLearned
            : Player.OutgamePlayer.Level < talent.talent_level ? EPlayerError._NeedLevel
            : checkOrder && talent.order != GetLastLearnOrder(talent.talent_type) + 1 ? EPlayerError.Camp_Growth_Inorder
            : EPlayerError.None;
        return error == EPlayerError.None;
    }

    /// <summary>The account level up to which all basic talents are learned.</summary>
    public int GetAllLearnedLevel()
    {
        var lastOrder = SavedData.lastOrder_Basic;
        if (GetTalentOrNull(ETalentType.Basic, lastOrder) is not { } lastTalent)
            return 0;
        return GetTalentOrNull(ETalentType.Basic, lastOrder + 1)?.talent_level == lastTalent.talent_level ? lastTalent.talent_level - 1 : lastTalent.talent_level;
    }

    public async Task<bool> SendRequest_LearnTalent(int talentKey)
    {
        var talent = Table.Talent[talentKey];
        var cost = talent.GetCost();
        if (!CanLearnTalent(talent, out var error, checkOrder: true) || !Player.Currency.HasCurrency(cost))
            return Player.FailWith(error == EPlayerError.None ? EPlayerError._ShortCurrency : error);
        await LearnTalents(talent, cost, count: 1);
        return true;
    }

    /// <summary>
    /// The basic talents that the player can learn next at the current account level, how many of them the player can afford, and
    /// what these cost.
    /// </summary>
    public (List<TalentInfo> Talents, int AffordableCount, long Cost) GetLearnableTalents()
    {
        var lastOrder = SavedData.lastOrder_Basic;
        var allowedTalents = GetTalents(ETalentType.Basic).Where(talent => talent.order > lastOrder).OrderBy(static talent => talent.order)
            .TakeWhile(talent => CanLearnTalent(talent, out _, checkOrder: false)).ToList();
        var (count, total) = (0, 0L);
        while (count < allowedTalents.Count && Player.Currency.HasCurrency(CurrencyKey.Gold, total + allowedTalents[count].currency_amount))
            total += allowedTalents[count++].currency_amount;
        return (allowedTalents, count, total);
    }

    /// <summary>Learns as many basic talents as the account level and the player's gold allow.</summary>
    public async Task<bool> SendRequest_LearnTalentAll()
    {
        var (allowedTalents, count, total) = GetLearnableTalents();
        if (count == 0)
            return Player.FailWith(allowedTalents.Count > 0 ? EPlayerError._ShortCurrency : EPlayerError.Camp_Growth_AlreadyLearn);
        await LearnTalents(allowedTalents[count - 1], new ItemData(CurrencyKey.Gold, total), count);
        return true;
    }

    /// <summary>
    /// Cheat for the developer console: sets the last learned talent of a type for free. Later talents are unlearned.
    /// </summary>
    public async Task SendRequest_SetTalentForce(ETalentType type, int order)
    {
        SetLastLearnOrder(type, Math.Clamp(order, 0, Math.Max(GetMaxOrder(type), 0)));
        CalcAbility();
        UpdateAlert();
        await Player.DbContext.SaveChanges(false);
    }

    /// <summary>Recalculates <see cref="abilities"/> and <see cref="traits"/> from the learned talents.</summary>
    public void CalcAbility()
    {
        abilities.Clear();
        traits.Clear();
        foreach (var talent in Table.Talent.Values)
            if (IsLearned(talent))
                switch (talent.ability_type)
                {
                    case EAbilityType.dmg:
                        Add(EStat.Damage, talent.ability_amount);
                        break;
                    case EAbilityType.hp:
                        Add(EStat.MaxHp, talent.ability_amount);
                        break;
                    case EAbilityType.defense:
                        Add(EStat.Defence, talent.ability_amount.ToRate());
                        break;
                    case EAbilityType.heal:
                        Add(EStat.IncHeal, talent.ability_amount.ToRate());
                        break;
                    case EAbilityType.trait:
                        traits.Add(new TraitData(talent.trait, talent.trait_level, 0));
                        break;
                }

        void Add(EStat stat, float amount) => abilities[stat] = abilities.GetValueOrDefault(stat) + amount;
    }

    /// <summary>
    /// Shows the notification dot if the player meets the requirements of the next basic talent, whatever its cost.
    /// </summary>
    public void UpdateAlert()
    {
        var next = Player.Unlock.IsContentsUnlocked(EUnlockContent.camp_growth) ? GetTalentOrNull(ETalentType.Basic, SavedData.lastOrder_Basic + 1) : null;
        AlertManager.SetAlert(eAlertType.Camp_Growth, next is not null && CanLearnTalent(next, out _, checkOrder: true));
    }

    /// <summary>
    /// Pays for talents and learns them. Both happen before the first await, so that a second tap can't pay for the same talents.
    /// </summary>
    private async Task LearnTalents(TalentInfo lastTalent, ItemData cost, int count)
    {
        Player.Currency.Consume(cost);
        SetLastLearnOrder(lastTalent.talent_type, Math.Max(GetLastLearnOrder(lastTalent.talent_type), lastTalent.order));
        CalcAbility();
        UpdateAlert();
        QuestProgress.Add(EQuestConditionType.upgrade_talent, count);
        QuestProgress.Set(EQuestConditionType.achieve_talent_level, GetAllLearnedLevel());
        await Player.DbContext.SaveChanges(false);
        TrackingEventManager.Instance.SendTrackingEventOutgame(
            OutgameTrackingType.camp_growth_get_xx, lastTalent.key_number.ToString(), cost.key == CurrencyKey.Gem ? (int)cost.amount : 0);
    }

    private bool IsLearned(TalentInfo talent) => talent.order <= GetLastLearnOrder(talent.talent_type);

    private static void SetLastLearnOrder(ETalentType type, int order)
    {
        if (type == ETalentType.Basic)
            SavedData.lastOrder_Basic = order;
        else if (type == ETalentType.Epic)
            SavedData.lastOrder_Epic = order;
    }

    private static IEnumerable<TalentInfo> GetTalents(ETalentType type) => Table.Talent.Values.Where(row => row.talent_type == type);
}
