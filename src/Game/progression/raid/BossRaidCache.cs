namespace HVT;

/// <summary>The current boss raid season and the player's progress in it.</summary>
public sealed class BossRaidCache(BossSeasonInfo seasonInfo, Challenge_BossRaidData seasonData)
{
    /// <summary>Key of the entry ticket for one attempt.</summary>
    public int enterCurrencyKey { get; } = CurrencyKey.RaidTicket;

    public BossSeasonInfo SeasonInfo { get; } = seasonInfo;

    public Challenge_BossRaidData SeasonData { get; } = seasonData;

    /// <summary>The player's league, or the season's default league until the server has assigned a league.</summary>
    public string Grade => SeasonData.grade ?? SeasonInfo.group_default;

    public int PossibleTryCount => (int)Player.Currency.Get(enterCurrencyKey);
    public int MaxTryCount => Table.Currency[enterCurrencyKey].charge_max;
    public int PlayedCount => SeasonData.playCount;

    /// <summary>The rewards for the number of raids played, in the order in which they are claimed.</summary>
    public List<BossPlayRewardInfo> PlayRewards => Table.BossPlayReward[SeasonInfo.play_reward];

    /// <summary>
    /// Index of the last claimed reward in <see cref="PlayRewards"/>; -1 if none was claimed. Despite its name, the saved
    /// field contains an index, not a count.
    /// </summary>
    public int PlayRewardReceivedIndex => SeasonData.receivedPlayRewardCount;

    /// <summary>The time until the season ends; negative after the end date.</summary>
    public TimeSpan GetLeftTimeToReset() => SeasonInfo.end_date - ServerTime.UtcNow;
}
