using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace HVT;

/// <summary>
/// The raid's ranking. Players of a season are split into leagues, called grades here; where one ended the season
/// before says in which one the next begins.
/// </summary>
public sealed partial class PlayerChallenge_BossRaid
{
    private const double RefreshSeconds = 20;

    // The best raid that the server has not heard of. It goes out with the next look at the ranking.
    private (long Score, int Hero)? _unsent;

    public UserRankData? firstUser { get; private set; }
    public UserRankData? secondUser { get; private set; }
    public UserRankData? thirdUser { get; private set; }
    public UserRankData? myRank { get; private set; }

    /// <summary>The player's league, best first.</summary>
    public List<UserRankData> allUsers { get; } = [];

    /// <summary>When the list was last asked for.</summary>
    public DateTime lastRankUpdateTime { get; private set; } = DateTime.UnixEpoch;

    /// <summary>Reads the ranking again, once it is known at most every 20 seconds.</summary>
    /// <exception cref="RankingException">The server did not answer; what was known stays.</exception>
    public async Task SendRequest_LoadRankData(bool force)
    {
        var isFresh = myRank is not null && Math.Abs((ServerTime.UtcNow - lastRankUpdateTime).TotalSeconds) < RefreshSeconds;
        if ((isFresh && !force) || _currentSeasonCache is not { } season)
            return;
        await EnsureRankingInitialized(season);
        await LoadRankData(season.SeasonInfo.season_id, season.SeasonData.grade!);
        await SendBest(season);
        if (IsCurrent(season.SeasonInfo.season_id))
            await Player.DbContext.SaveChanges(false);
    }

    /// <summary>Sends the score of a raid, if it is the player's best of the season that still runs.</summary>
    public async Task UpdateRankData(long score, int chrKey, string? season)
    {
        if (_currentSeasonCache is not { } current || current.SeasonInfo.season_id != season)
            return;
        if (score >= (_unsent?.Score ?? 0))
            _unsent = (score, chrKey);
        await EnsureRankingInitialized(current);
        if (myRank is null)
            await LoadRankData(season, current.SeasonData.grade!);
        await SendBest(current);
    }

    private async Task SendBest(BossRaidCache current)
    {
        var season = current.SeasonInfo.season_id;
        if (!IsCurrent(season) || _unsent is not { } best || myRank is not { } mine)
            return;
        if (best.Score < mine.rankValue)
        {
            _unsent = null;
            return;
        }
        var profile = mine.profile with { characterKey = best.Hero, profileIconKey = Player.OutgamePlayer.ProfileKey };
        if (await QelHelper.RankUpdateAsync(season, QelHelper.RankAddType.Add, best.Score, profile.ToJson(), useTicket: false) is not { } outcome || !IsCurrent(season))
            return;
        if (outcome.failReason == nameof(RankResultType.Unregistered))
        {
            current.SeasonData.gradeRegistered = false; // the server has lost its notes: the next look begins anew
            return;
        }
        _unsent = null;
        if (!outcome.isSuccess)
            return;
        (mine.rankValue, mine.profile, current.SeasonData.chrKey) = (best.Score, profile, best.Hero);
        await LoadRankData(season, current.SeasonData.grade!);
    }

    /// <summary>Settles the player's league for the season, once.</summary>
    public async Task EnsureRankingInitialized(BossRaidCache season)
    {
        var record = season.SeasonData;
        if (record.gradeRegistered)
            return;
        var id = season.SeasonInfo.season_id;
        var grade = await RankGetGradeAsync(id);
        if (grade.Length == 0)
        {
            grade = await DetermineRankingGrade(season.SeasonInfo);
            var outcome = await Needed(QelHelper.RankUpdateGradeAsync(id, grade), $"The league {grade} of {id} was not taken.");
            if (outcome.failReason == nameof(RankResultType.AlreadyRegistered))
                grade = await RankGetGradeAsync(id);
            else if (!outcome.isSuccess)
                throw new RankingException($"The league {grade} of {id} was not taken: {outcome.failReason}.");
        }
        (record.grade, record.gradeRegistered) = (grade, true);
    }

    /// <summary>Who did well in the last season goes up a league, who did badly goes down.</summary>
    public async Task<string> DetermineRankingGrade(BossSeasonInfo season)
    {
        if (FindPrevSeasonOrNull(season) is not { } before)
            return season.group_default;
        var grade = await RankGetGradeAsync(before.season_id);
        if (grade.Length == 0)
            return season.group_default;
        var standing = await List(before.season_id, grade);
        if (standing.GradeUserCount.FirstOrDefault(it => it.GradeID == grade) is not { UserCount: > 0 and var players })
            return season.group_default;
        var place = (float)standing.MyRank / players;
        var (up, down) = (season.group_up.ToRate(), season.group_down.ToRate());
        if (down <= place && place <= up)
            return grade;
        var leagues = Table.BossRankGroup[season.group_id];
        var index = leagues.FindIndex(row => row.grade_id == grade);
        if (index < 0)
        {
            GameManager.HandleCriticalError("rank grade not exist", quit: false).Forget();
            throw new RankingException("Rank grade not exist");
        }
        return leagues[Math.Clamp(place > up ? index + 1 : index - 1, 0, leagues.Count - 1)].grade_id;
    }

    /// <summary>Empty for who has none yet.</summary>
    public async Task<string> RankGetGradeAsync(string season, CancellationToken ct = default) =>
        (await Needed(QelHelper.RankGetGradeAsync(season, ct), $"The league in {season} is not known.")).Grade;

    public static UserRankData SafeParseData(RankingInfo row) =>
        new() { rank = row.Rank, rankValue = row.Score, profile = UserRankProfile.Read(row.Profile) };

    public async Task LoadRankData(string season, string grade)
    {
        lastRankUpdateTime = ServerTime.UtcNow;
        var reply = await List(season, grade);
        if (!IsCurrent(season))
            return;
        myRank = new UserRankData
        {
            rank = reply.MyRank,
            rankValue = reply.MyScore,
            profile = new() { nickName = Player.OutgamePlayer.NickName, profileIconKey = Player.OutgamePlayer.ProfileKey, characterKey = FirstHero },
        };
        allUsers.Clear();
        allUsers.AddRange(reply.RankingInfos.Select(SafeParseData));
        (firstUser, secondUser, thirdUser) = (Ranked(1), Ranked(2), Ranked(3));

        UserRankData? Ranked(int rank) => allUsers.Find(user => user.rank == rank);
    }

    private static async Task<ListResponse> List(string season, string grade) =>
        await Needed(QelHelper.RankListAsync(season, grade), $"The ranking of {season} can't be read.");

    /// <summary>Whoever has left meanwhile misses no answer.</summary>
    private static async Task<T> Needed<T>(Task<T?> call, string trouble) where T : class
    {
        var login = Player.Login;
        var answer = await call;
        login.ThrowIfCancellationRequested();
        return answer ?? throw new RankingException(trouble);
    }

    /// <summary>A season may end, or another player log in, while the server thinks.</summary>
    private bool IsCurrent(string season) => _currentSeasonCache?.SeasonInfo.season_id == season && Player.Challenge_BossRaid == this;

    private void ForgetRanking()
    {
        (firstUser, secondUser, thirdUser, myRank, _unsent) = (null, null, null, null, null);
        allUsers.Clear();
        lastRankUpdateTime = DateTime.UnixEpoch;
    }
}

/// <summary>The ranking is out of reach just now.</summary>
public sealed class RankingException(string message) : Exception(message);
