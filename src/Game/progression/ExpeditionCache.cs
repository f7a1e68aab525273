namespace HVT;

/// <summary>An expedition in a slot, either available or in progress.</summary>
public sealed class ExpeditionCache
{
    public ExpeditionCache(Camp_ExpeditionData data)
    {
        (Info, Data) = (Table.Camp_Expedition[data.expeditionKey], data);
        UpdateCharacters();
    }

    public ExpeditionInfo Info { get; }

    /// <summary>The expedition slot's record in the save.</summary>
    public Camp_ExpeditionData Data { get; }

    public List<CharacterCache> Characters { get; } = [];

    /// <summary>Empty until <see cref="RollReward"/> is called.</summary>
    public List<ItemData> Rewards { get; } = [];

    public bool IsProgressing => Data.isProgressing;

    /// <summary>Duration in seconds.</summary>
    public int ExpeditionTime => Info.time;

    /// <summary>Elapsed time in seconds.</summary>
    public int ExpeditionProgress => GetProgress();
    public bool ExpeditionCompleted => GetProgress() >= ExpeditionTime;

    public int GetProgress() => Data.isProgressing
        ? (int)Math.Min((long)(ServerTime.UtcNow - Data.startTime).TotalSeconds + Data.progress, ExpeditionTime)
        : Data.progress;

    public TimeSpan GetLeftResearchTime() => TimeSpan.FromSeconds(ExpeditionTime - GetProgress());

    /// <summary>The cost of completing the expedition immediately.</summary>
    public ItemData GetSkipCost() => GameManager.GetSkipCost((int)GetLeftResearchTime().TotalSeconds);

    public void StartExpedition(List<int> heroKeys)
    {
        if (ExpeditionCompleted || IsProgressing)
            return;
        Data.startTime = ServerTime.UtcNow;
        Data.isProgressing = true;
        Data.characterKeys = heroKeys;
        UpdateCharacters();
    }

    public void RollReward()
    {
        Rewards.Clear();
        for (var i = 0; i < Info.reward.Length; i++)
            Rewards.Add(new ItemData(Info.reward[i], GlobalRandom.Range(Info.reward_amount[i].x, Info.reward_amount[i].y + 1)));
    }

    public void UpdateCharacters()
    {
        Characters.Clear();
        foreach (var key in Data.characterKeys)
            if (Player.Character.GetCache(key) is { } hero)
                Characters.Add(hero);
    }
}

/// <summary>A slot for expeditions. After each expedition it has a cooldown.</summary>
public sealed class ExpeditionSlotCache
{
    public ExpeditionSlotCache(Camp_ExpeditionData data)
    {
        Data = data;
        if (!IsWaitingNextExpedition && Table.Camp_Expedition.ContainsKey(data.expeditionKey))
            ExpeditionCache = new ExpeditionCache(data);
    }

    public Camp_ExpeditionData Data { get; }

    public ExpeditionCache? ExpeditionCache { get; private set; }

    public bool IsWaitingNextExpedition => Data.expeditionKey < 1;

    public static TimeSpan WaitTimeForNextExpedition => TimeSpan.FromSeconds(Table.Const.expedition_wait_second);

    public TimeSpan GetLeftTimeToNextExpedition()
    {
        var left = Data.completedTime + WaitTimeForNextExpedition - ServerTime.UtcNow;
        return left > TimeSpan.Zero ? left : TimeSpan.Zero;
    }

    public void SetNewExpedition(ExpeditionInfo info)
    {
        Clear(info.key_number);
        ExpeditionCache = new ExpeditionCache(Data);
    }

    /// <summary>Clears the slot and starts the wait for the next expedition.</summary>
    public void SetEmpty()
    {
        Clear(expeditionKey: 0);
        ExpeditionCache = null;
        Data.completedTime = ServerTime.UtcNow;
    }

    private void Clear(int expeditionKey)
    {
        Data.expeditionKey = expeditionKey;
        Data.characterKeys = []; // a new list, because changes inside a list are not detected when saving
        Data.progress = 0;
        Data.startTime = DateTime.UnixEpoch;
        Data.isProgressing = false;
    }
}
