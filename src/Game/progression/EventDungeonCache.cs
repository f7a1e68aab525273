namespace HVT;

/// <summary>A dungeon that is open on certain days of the week, for a limited number of plays per day.</summary>
public sealed class EventDungeonCache(StageInfo info, EventDungeonData data)
{
    private readonly EventDungeonData m_data = data;

    public StageInfo Info { get; } = info;

    public int Key => Info.key_number;

    /// <summary>The number of plays today.</summary>
    public int PlayedCount => m_data.playCount;

    public int LeftCount => Info.daily_ticket - m_data.playCount;

    public bool IsTargetDay()
    {
        if (Info.open_day is "" or "all")
            return true;
        var today = ((int)ServerTime.UtcNow.DayOfWeek).ToString();
        return Info.open_day.Split(',', StringSplitOptions.TrimEntries).Contains(today);
    }

    public ItemData GetCost() => new(CurrencyKey.Energy, Info.cost_energy);

    public DateTime GetResetTime() => PlayerTime.GetNextStartOfDay(ServerTime.UtcNow, 1);

    public void ResetPlayCount() => m_data.playCount = 0;

    /// <summary>Pays the energy cost and uses up one of today's plays. The caller then has to start the battle.</summary>
    public async Task<bool> SendRequest_Play()
    {
        if (!IsTargetDay() || LeftCount < 1)
            return Player.FailWith(EPlayerError.Dungeon_CannotToday);
        var cost = GetCost();
        if (!Player.Currency.TryConsume(cost.key, cost.amount))
            return Player.FailWith(EPlayerError._ShortCurrency);
        m_data.playCount++;
        Player.EventDungeon.UpdateAlert();
        await Player.DbContext.SaveChanges(false);
        return true;
    }
}
