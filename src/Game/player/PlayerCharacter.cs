namespace HVT;

/// <summary>The player's heroes.</summary>
public sealed class PlayerCharacter
{
    /// <summary>In the order of the hero table.</summary>
    public List<CharacterCache> CharacterCaches { get; private set; } = [];

    /// <summary>What one hero has learned for all.</summary>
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
        RelearnAll();
        AutoSetCharacterPlayState();
        UpdateAlert();
    }

    public CharacterCache? GetCache(int key) => CharacterCaches.Find(hero => hero.Key == key);

    /// <summary>The keys of those who go into a battle, the leader first.</summary>
    public List<int> Party => [HeroAt(ECharacterPlayState.Main).Key, HeroAt(ECharacterPlayState.Sub).Key];

    /// <summary>Who holds a place in the usual line-up.</summary>
    public CharacterCache HeroAt(ECharacterPlayState place) => CharacterCaches.First(hero => hero.currentPlayState_normal == place);

    /// <summary>A battle needs a main and a second hero: whoever comes first fills a place that nobody holds.</summary>
    public void AutoSetCharacterPlayState()
    {
        var (needsMain, needsSub) = (!IsHeld(ECharacterPlayState.Main), !IsHeld(ECharacterPlayState.Sub));
        if (needsMain)
            Fill(ECharacterPlayState.Main);
        if (needsSub)
            Fill(ECharacterPlayState.Sub);

        bool IsHeld(ECharacterPlayState place) => CharacterCaches.Exists(hero => hero.currentPlayState_normal == place);

        void Fill(ECharacterPlayState place) =>
            CharacterCaches.Find(static hero => hero.currentPlayState_normal == ECharacterPlayState.None)?.SetPlayState_Internal(place, EPlayStateGroup.Normal);
    }

    public void UpdateAlert() => AlertManager.SetAlert(eAlertType.Character, CharacterCaches.Exists(static hero =>
        hero.CanGrow || hero.CanUnlock() == CharacterCache.EUnlockResponse.Success));

    /// <summary>All heroes at once, for each may have learned something for the others.</summary>
    internal void RelearnAll()
    {
        GlobalStatus.Clear();
        foreach (var hero in CharacterCaches)
        {
            hero.ResetAbility();
            hero.LearnAll();
        }
    }
}
