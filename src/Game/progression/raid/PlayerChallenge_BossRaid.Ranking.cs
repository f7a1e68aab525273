using Qels.Common.Proto;
using Qels.Common.Proto.Api;
using Vey.Engine;

namespace HVT;

/// <summary>
/// The boss raid ranking, divided into leagues, which the code calls grades. The player's rank in a season determines the league
/// in the next season.
/// </summary>
public sealed partial class PlayerChallenge_BossRaid
{
    private const double MinRefreshIntervalSeconds = 20;

    private readonly VeyAsyncLock _rankingLock = new(); // prevents loading the ranking while a score is being sent

    public UserRankData? firstUser { get; private set; }
    public UserRankData? secondUser { get; private set; }
    public UserRankData? thirdUser { get; private set; }
    public UserRankData? myRank { get; private set; }

    /// <summary>The ranking of the player's league, best player first.</summary>
    public List<UserRankData> allUsers { get; } = [];

    /// <summary>When the ranking was last loaded.</summary>
    public DateTime lastRankUpdateTime { get; private set; } = DateTime.UnixEpoch;

    /// <summary>
    /// Whether there is a score for the current season that the server hasn't received yet. It is sent when the ranking is loaded,
    /// which happens after the next login at the latest.
    /// </summary>
    public bool HasUnsentScore => UnsentScore is not null;

    /// <summary>
    /// The player's best score of the current season, if the server hasn't received it yet; otherwise null. Stored in the
    /// save.
    /// </summary>
    private (long Score, int HeroKey)? UnsentScore
    {
        get => Player.DbContext.Database.UnsentRaidScore.Split('>', 3) is [var score, var hero, var season] && season == _currentSeasonCache?.SeasonInfo.season_id
            && long.TryParse(score, out var bestScore) && int.TryParse(hero, out var key) ? (bestScore, key) : null;
        set => Player.DbContext.Database.UnsentRaidScore = value is var (score, hero)
            ? $"{score}>{hero}>{_currentSeasonCache!.SeasonInfo.season_id}"
            : "";
    }

    /// <summary>
    /// Loads the ranking and sends an unsent score. Without <paramref name="force"/>, does nothing if the ranking was loaded less
    /// than 20 seconds ago and there is no unsent score.
    /// </summary>
    /// <param name="isQuiet">Whether to hide server errors from the player. Only the ranking screen should show them.</param>
    /// <exception cref="RankingException">The server didn't respond. The previously loaded ranking is kept.</exception>
    public async Task SendRequest_LoadRankData(bool force, bool isQuiet = false)
    {
        using var rankingLock = await _rankingLock.LockAsync();
        var isFresh = myRank is not null && !HasUnsentScore && Math.Abs((ServerTime.UtcNow - lastRankUpdateTime).TotalSeconds) < MinRefreshIntervalSeconds;
        if ((isFresh && !force) || _currentSeasonCache is not { } season)
            return;
        await EnsureRankingInitialized(season, isQuiet);
        await LoadRankData(season.SeasonInfo.season_id, season.SeasonData.grade!, isQuiet);
        await SendBestScore(season, isQuiet);
        if (IsCurrentSeason(season.SeasonInfo.season_id))
            await Player.DbContext.SaveChanges(false);
    }

    /// <summary>
    /// Stores a score as <see cref="UnsentScore"/>, unless its season is over or the stored score is higher. The caller has to
    /// save.
    /// </summary>
    public void StoreUnsentScore(long score, int chrKey, string? season)
    {
        if (_currentSeasonCache?.SeasonInfo.season_id == season && season is not null && score >= (UnsentScore?.Score ?? 0))
            UnsentScore = (score, chrKey);
    }

    /// <summary>
    /// Sends the score of a raid if it is the player's best in the current season. If the server doesn't respond, the score is
    /// sent the next time the ranking is loaded.
    /// </summary>
    public async Task UpdateRankData(long score, int chrKey, string? season)
    {
        if (_currentSeasonCache is not { } current || current.SeasonInfo.season_id != season)
            return;
        StoreUnsentScore(score, chrKey, season);
        using var rankingLock = await _rankingLock.LockAsync();
        await EnsureRankingInitialized(current, isQuiet: true);
        if (myRank is null)
            await LoadRankData(season, current.SeasonData.grade!, isQuiet: true);
        await SendBestScore(current, isQuiet: true);
        if (IsCurrentSeason(season))
            await Player.DbContext.SaveChanges(false);
    }

    /// <summary>Clears the unsent score, unless a better score has replaced it in the meantime.</summary>
    private void ClearUnsentScore((long Score, int HeroKey) score)
    {
        if (UnsentScore == score)
            UnsentScore = null;
    }

    private async Task SendBestScore(BossRaidCache current, bool isQuiet)
    {
        var season = current.SeasonInfo.season_id;
        if (!IsCurrentSeason(season) || UnsentScore is not { } unsentScore || myRank is not { } ownRank)
            return;
        if (unsentScore.Score < ownRank.rankValue)
        {
            ClearUnsentScore(unsentScore);
            return;
        }
        var profile = ownRank.profile with { characterKey = unsentScore.HeroKey, profileIconKey = Player.OutgamePlayer.ProfileKey };
        if (await QelHelper.RankUpdateAsync(season, QelHelper.RankAddType.Add, unsentScore.Score, profile.ToJson(), useTicket: false, isQuiet: isQuiet) is not { } outcome || !IsCurrentSeason(season))
            return;
        if (outcome.failReason == nameof(RankResultType.Unregistered))
        {
            current.SeasonData.gradeRegistered = false; // the server has lost the player's league: register again with the next request
            return;
        }
        ClearUnsentScore(unsentScore);
        if (!outcome.isSuccess)
            return;
        (ownRank.rankValue, ownRank.profile, current.SeasonData.chrKey) = (unsentScore.Score, profile, unsentScore.HeroKey);
        await LoadRankData(season, current.SeasonData.grade!, isQuiet);
    }

    /// <summary>Assigns the player to a league on the server, once per season.</summary>
    public async Task EnsureRankingInitialized(BossRaidCache season, bool isQuiet)
    {
        var record = season.SeasonData;
        if (record.gradeRegistered)
            return;
        var id = season.SeasonInfo.season_id;
        var grade = await RankGetGradeAsync(id, isQuiet);
        if (grade.Length == 0)
        {
            grade = await DetermineRankingGrade(season.SeasonInfo, isQuiet);
            var outcome = await RequireResponse(QelHelper.RankUpdateGradeAsync(id, grade, isQuiet: isQuiet), $"Couldn't join league {grade} of season {id}.");
            if (outcome.failReason == nameof(RankResultType.AlreadyRegistered))
                grade = await RankGetGradeAsync(id, isQuiet);
            else if (!outcome.isSuccess)
                throw new RankingException($"Couldn't join league {grade} of season {id}: {outcome.failReason}.");
        }
        (record.grade, record.gradeRegistered) = (grade, true);
    }

    /// <summary>
    /// Determines the player's league for a new season: promotion or relegation, depending on the rank in the previous season.
    /// </summary>
    public async Task<string> DetermineRankingGrade(BossSeasonInfo season, bool isQuiet)
    {
        if (FindPrevSeasonOrNull(season) is not { } previousSeason)
            return season.group_default;
        var grade = await RankGetGradeAsync(previousSeason.season_id, isQuiet);
        if (grade.Length == 0)
            return season.group_default;
        var ranking = await List(previousSeason.season_id, grade, isQuiet);
        if (ranking.GradeUserCount.FirstOrDefault(it => it.GradeID == grade) is not { UserCount: > 0 and var playerCount })
            return season.group_default;
        var rankFraction = (float)ranking.MyRank / playerCount;
        var (relegationLimit, promotionLimit) = (season.group_up.ToRate(), season.group_down.ToRate());
        if (promotionLimit <= rankFraction && rankFraction <= relegationLimit)
            return grade;
        var leagues = Table.BossRankGroup[season.group_id];
        var index = leagues.FindIndex(row => row.grade_id == grade);
        if (index < 0)
        {
            GameManager.HandleCriticalError("rank grade not exist", quit: false).Forget();
            throw new RankingException("Rank grade not exist");
        }
        return leagues[Math.Clamp(rankFraction > relegationLimit ? index + 1 : index - 1, 0, leagues.Count - 1)].grade_id;
    }

    /// <summary>Asks the server for the player's league in a season. Empty if the player has no league yet.</summary>
    public async Task<string> RankGetGradeAsync(string season, bool isQuiet, CancellationToken ct = default) =>
        (await RequireResponse(QelHelper.RankGetGradeAsync(season, ct, isQuiet), $"Couldn't load the player's league in season {season}.")).Grade;

    public static UserRankData SafeParseData(RankingInfo row) =>
        new() { rank = row.Rank, rankValue = row.Score, profile = UserRankProfile.FromJson(row.Profile) };

    public async Task LoadRankData(string season, string grade, bool isQuiet)
    {
        var reply = await List(season, grade, isQuiet);
        if (!IsCurrentSeason(season))
            return;
        lastRankUpdateTime = ServerTime.UtcNow;
        myRank = new UserRankData
        {
            rank = reply.MyRank,
            rankValue = reply.MyScore,
            profile = CreateProfile(DefaultHeroKey),
        };
        allUsers.Clear();
        allUsers.AddRange(reply.RankingInfos.Select(SafeParseData));
        (firstUser, secondUser, thirdUser) = (FindByRank(1), FindByRank(2), FindByRank(3));

        UserRankData? FindByRank(int rank) => allUsers.Find(user => user.rank == rank);
    }

    private static UserRankProfile CreateProfile(int heroKey) =>
        new() { nickName = Player.OutgamePlayer.NickName, profileIconKey = Player.OutgamePlayer.ProfileKey, characterKey = heroKey };

    private static async Task<ListResponse> List(string season, string grade, bool isQuiet) =>
        await RequireResponse(QelHelper.RankListAsync(season, grade, isQuiet: isQuiet), $"Couldn't load the ranking of season {season}.");

    /// <summary>Awaits a server call. Throws if the server doesn't respond, or if the player has logged out meanwhile.</summary>
    private static async Task<T> RequireResponse<T>(Task<T?> call, string errorMessage) where T : class
    {
        var login = Player.Login;
        var response = await call;
        login.ThrowIfCancellationRequested();
        return response ?? throw new RankingException(errorMessage);
    }

    /// <summary>
    /// Whether the response to a request is still valid. During the request, the season may have ended, or another player may
    /// have logged in.
    /// </summary>
    private bool IsCurrentSeason(string season) => _currentSeasonCache?.SeasonInfo.season_id == season && Player.Challenge_BossRaid == this;

    private void ClearRanking()
    {
        (firstUser, secondUser, thirdUser, myRank) = (null, null, null, null);
        allUsers.Clear();
        lastRankUpdateTime = DateTime.UnixEpoch;
    }
}

/// <summary>Thrown if the ranking server doesn't respond or rejects a request.</summary>
public sealed class RankingException(string message) : Exception(message);
