namespace HVT;

/// <summary>The running season and what the player has done in it.</summary>
public sealed class BossRaidCache(BossSeasonInfo seasonInfo, Challenge_BossRaidData seasonData)
{
    /// <summary>What a try costs.</summary>
    public int enterCurrencyKey { get; } = CurrencyKey.RaidEntry;

    public BossSeasonInfo SeasonInfo { get; } = seasonInfo;

    public Challenge_BossRaidData SeasonData { get; } = seasonData;

    /// <summary>The player's league; until the server has said which, the one where everybody begins.</summary>
    public string Grade => SeasonData.grade ?? SeasonInfo.group_default;

    public int PossibleTryCount => (int)Player.Currency.Get(enterCurrencyKey);
    public int MaxTryCount => Table.Currency[enterCurrencyKey].charge_max;
    public int PlayedCount => SeasonData.playCount;

    /// <summary>For hunting often enough, in the order in which they are claimed.</summary>
    public List<BossPlayRewardInfo> PlayRewards => Table.BossPlayReward[SeasonInfo.play_reward];

    /// <summary>-1 before the first.</summary>
    public int PlayRewardReceivedIndex => SeasonData.receivedPlayRewardCount;

    /// <summary>Negative once the season's end has passed.</summary>
    public TimeSpan GetLeftTimeToReset() => SeasonInfo.end_date - ServerTime.UtcNow;
}
