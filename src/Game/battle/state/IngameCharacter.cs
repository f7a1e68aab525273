namespace HVT;

/// <summary>A party member in battle, with saved data and stats.</summary>
public sealed class IngameCharacterCache
{
    public IngameCharacterCache(IngamePcData data)
    {
        Data = data;
        Info = Table.Character[data.chrKey];
        Status = Player.Character.GetCache(data.chrKey)!.CreateFullStatus();
        CalcMaxHp();
        data.hp = Math.Min(data.hp, MaxHp);
    }

    public IngamePcData Data { get; }

    public CharacterInfo Info { get; }

    public Status<EStat> Status { get; }

    public int MaxHp { get; private set; }

    public int Hp => Data.hp;

    public float HpRate => MaxHp == 0 ? 1 : (float)Hp / MaxHp;

    public bool IsMain => Data.isMain;

    public void CalcMaxHp() => MaxHp = (int)Status.GetValue(EStat.MaxHp);

    /// <summary>
    /// Recalculates the maximum health and keeps the percentage of health left. The active hero uses
    /// <see cref="PC.RefreshStat"/>.
    /// </summary>
    public void RefreshMaxHp()
    {
        var rate = HpRate;
        CalcMaxHp();
        Data.hp = (int)MathF.Round(rate * MaxHp);
    }

    /// <summary>Restores the saved health. Call this after all bonuses to the maximum health have been applied.</summary>
    public void RestoreHp(int hp) => Data.hp = Math.Min(hp, MaxHp);
}

/// <summary>The party of a run: one member fights, the others wait and regenerate. Also counts revives.</summary>
public sealed class IngameCharacter
{
    private const int FullHealth = 99999999; // means "full": reduced to the hero's maximum health when loaded
    private const float MainHeroRegenInterval = 5;

    private IngameSaveData_Character _data = new();
    private float _regenTimer_main;
    private float _regenTimer_sub;

    public float lastSwitchTime { get; private set; }

    public float TagCooltime { get; } = Table.Const.player_tag_cooltime;

    public int reviveCostKey { get; } = CurrencyKey.Gem;

    public int reviveCost { get; } = Table.Const.player_revive_gem;

    public List<IngameCharacterCache> PcCaches { get; } = [];

    public int ReviveCount => _data.reviveAdCount + _data.reviveCurrencyCount;

    public void Init()
    {
        _data = IngamePlayer.CurrentRun.character;
        if (_data.pcData.Count == 0)
            foreach (var key in IngameManager.s_startData!.CharacterKeys)
                _data.pcData.Add(new IngamePcData { chrKey = key, hp = FullHealth, isMain = _data.pcData.Count == 0 });
        foreach (var record in _data.pcData)
            PcCaches.Add(new IngameCharacterCache(record));
        lastSwitchTime = Time.Now;
    }

    public IngameCharacterCache? GetMainCharacter() => PcCaches.Find(hero => hero.IsMain);

    /// <summary>The hero who takes over when the player switches heroes.</summary>
    public IngameCharacterCache GetNextCharacter() => PcCaches[(PcCaches.FindIndex(static hero => hero.IsMain) + 1) % PcCaches.Count];

    public void SwitchPlayer(int characterKey)
    {
        foreach (var hero in PcCaches)
            hero.Data.isMain = hero.Data.chrKey == characterKey;
        lastSwitchTime = Time.Now;
    }

    public float GetSwitchCooltimeLeft() => Math.Max(0, TagCooltime - (Time.Now - lastSwitchTime));

    public bool CheckSwitchCooltimePassed() => GetSwitchCooltimeLeft() == 0;

    /// <summary>Regenerates health. The active hero and the waiting ones have different intervals.</summary>
    public void UpdateRegen()
    {
        _regenTimer_main += Time.Delta;
        _regenTimer_sub += Time.Delta;

        if (_regenTimer_sub > Table.Const.player_regen_tick)
        {
            _regenTimer_sub -= Table.Const.player_regen_tick;
            foreach (var hero in PcCaches)
                if (!hero.IsMain && hero.Status.GetValue(EStat.RegenHp_sub) is > 0 and var rate)
                    hero.Data.hp = Math.Min(hero.MaxHp, hero.Data.hp + (int)(rate * hero.MaxHp));
        }

        if (_regenTimer_main > MainHeroRegenInterval)
        {
            _regenTimer_main -= MainHeroRegenInterval;
            foreach (var hero in PcCaches)
                if (hero.IsMain && hero.Status.GetValue(EStat.RegenHp_main) is > 0 and var rate)
                    Game.Current.Characters.Find(pc => pc.Cache == hero)?.Heal((int)(rate * hero.MaxHp));
        }
    }

    public void ReviveByAd()
    {
        _data.reviveAdCount++;
        Revive(Table.Const.player_revive_health_ad);
    }

    public void ReviveByCurrency()
    {
        _data.reviveCurrencyCount++;
        Revive(Table.Const.player_revive_health_currency);
    }

    private static void Revive(int healthRate)
    {
        var hero = Game.Current.CurPlayer;
        hero.Revive((int)(healthRate.ToRate() * hero.MaxHp));
    }
}
