namespace HVT;

/// <summary>The player's heroes.</summary>
public sealed class PlayerCharacter
{
    /// <summary>All heroes, in table order.</summary>
    public List<CharacterCache> CharacterCaches { get; private set; } = [];

    /// <summary>Stat bonuses that apply to all heroes, from the upgrades that each hero has learned.</summary>
    public Status<EStat> GlobalStatus { get; private set; } = new();

    public void Init()
    {
        GlobalStatus = new Status<EStat>();
        CharacterCaches = [];
        var records = Player.DbContext.Character;
        foreach (var info in Table.Character.Values)
        {
            if (!records.TryGetValue(info.key_number, out var record))
                records[info.key_number] = record = new CharacterData(info.key_number) { unlocked = info.unlock };
            CharacterCaches.Add(new CharacterCache(info, record));
        }
        RelearnAbilities();
        AutoSetCharacterPlayState();
        UpdateAlert();
    }

    public CharacterCache? GetCache(int key) => CharacterCaches.Find(hero => hero.Key == key);

    /// <summary>
    /// Keys of the heroes who fight in a stage, main hero first. Survival mode has its own party, which may have empty slots: heroes
    /// of the normal party take their places, because a battle needs two heroes.
    /// </summary>
    public List<int> GetPartyHeroKeys(int stageKey)
    {
        List<int> normalParty = [GetHeroInSlot(ECharacterPlayState.Main).Key, GetHeroInSlot(ECharacterPlayState.Sub).Key];
        if (Table.Stage[stageKey].stage_type != EStageType.survival)
            return normalParty;
        var survivalParty = Player.Challenge_Survival.GetBattleCharacters().HeroKeys;
        return [.. survivalParty.Union(normalParty).Take(Math.Max(survivalParty.Count, normalParty.Count))];
    }

    /// <summary>The hero in a slot of the normal party.</summary>
    public CharacterCache GetHeroInSlot(ECharacterPlayState slot) => CharacterCaches.First(hero => hero.currentPlayState_normal == slot);

    /// <summary>
    /// Fills empty main and sub slots of the normal party with the first unassigned heroes, because a battle needs both.
    /// </summary>
    public void AutoSetCharacterPlayState()
    {
        var (needsMain, needsSub) = (!IsOccupied(ECharacterPlayState.Main), !IsOccupied(ECharacterPlayState.Sub));
        if (needsMain)
            Fill(ECharacterPlayState.Main);
        if (needsSub)
            Fill(ECharacterPlayState.Sub);

        bool IsOccupied(ECharacterPlayState slot) => CharacterCaches.Exists(hero => hero.currentPlayState_normal == slot);

        void Fill(ECharacterPlayState slot) =>
            CharacterCaches.Find(static hero => hero.currentPlayState_normal == ECharacterPlayState.None)?.SetPlayState_Internal(slot, EPlayStateGroup.Normal);
    }

    public void UpdateAlert() => AlertManager.SetAlert(eAlertType.Character, CharacterCaches.Exists(static hero =>
        hero.CanLevelUpOrRankUp || hero.CanUnlock() == CharacterCache.EUnlockResponse.Success));

    /// <summary>Reapplies the upgrades of all heroes. A single hero is not enough, because some upgrades apply to all.</summary>
    internal void RelearnAbilities()
    {
        GlobalStatus.Clear();
        foreach (var hero in CharacterCaches)
        {
            hero.ResetAbility();
            hero.LearnAbilities();
        }
    }
}
