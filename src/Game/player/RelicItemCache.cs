namespace HVT;

/// <summary>A relic that the player owns. Researching it in a slot takes time and yields its rewards.</summary>
public sealed class RelicItemCache(Camp_Research_RelicData data)
{
    public CurrencyInfo CurrencyInfo { get; } = Table.Currency[data.relicKey];

    public Camp_Research_RelicData Data { get; } = data;

    /// <summary>The rewards found in the relic; null until the research is completed.</summary>
    public List<ItemData>? Rewards { get; set; }

    public bool IsResearching => Data.isProgressing;

    /// <summary>In seconds.</summary>
    public int ResearchTime => CurrencyInfo.relic_open_time;
    public int ResearchProgress => GetProgress();
    public bool ResearchCompleted => GetProgress() >= ResearchTime;
    public bool EquippedOnSlot => Data.slotIdx >= 0;

    /// <summary>Seconds of research done so far.</summary>
    public int GetProgress() => Data.isProgressing
        ? (int)Math.Min((long)(ServerTime.UtcNow - Data.research_startTime).TotalSeconds + Data.progress, ResearchTime)
        : Data.progress;

    public TimeSpan GetLeftResearchTime() => TimeSpan.FromSeconds(ResearchTime - GetProgress());

    /// <summary>The cost of completing the research immediately.</summary>
    public ItemData GetSkipCost() => GameManager.GetSkipCost((int)GetLeftResearchTime().TotalSeconds);

    public void StartResearching()
    {
        if (IsResearching)
            return;
        Data.research_startTime = ServerTime.UtcNow;
        Data.isProgressing = true;
    }

    public void RollGacha() => Rewards = ItemDropManager.RollRewards(CurrencyInfo.gacha_key).ConvertAll(static item => new ItemData(item));
}

/// <summary>A slot for researching a relic. All slots but the first have to be bought.</summary>
public sealed class RelicSlotCache
{
    public RelicSlotCache(int index)
    {
        Index = index;
        ProductCache = Player.Shop.GetAllProducts().Where(static product => product.Info.category == EProductCategory.relic_slot).ElementAt(index);
        Refresh();
    }

    public int Index { get; }
    public ProductCache ProductCache { get; set; }
    public bool IsUnlocked { get; set; }
    public RelicItemCache? RelicItem { get; set; }
    public bool HasRelic => RelicItem is not null;

    /// <summary>Updates the lock state. Call this after the slot was bought.</summary>
    public void Refresh() => IsUnlocked = ProductCache.GetCost()?.amount == 0 || ProductCache.WasBought();

    public void SetRelic(RelicItemCache relic)
    {
        RelicItem = relic;
        relic.Data.slotIdx = Index;
    }

    public void SetEmpty()
    {
        if (RelicItem is not null)
            RelicItem.Data.slotIdx = -1;
        RelicItem = null;
    }
}
