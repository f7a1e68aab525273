using System.Globalization;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;
using Vey.Engine;

namespace HVT;

/// <summary>
/// The raid's ranking. Players of a season are split into leagues, called grades here; where one ended the season
/// before says in which one the next begins.
/// </summary>
public sealed partial class PlayerChallenge_BossRaid
{
    private const double RefreshSeconds = 20;

    private readonly VeyAsyncLock _turn = new(); // a look at the ranking waits for the raid that is just being told

    public UserRankData? firstUser { get; private set; }
    public UserRankData? secondUser { get; private set; }
    public UserRankData? thirdUser { get; private set; }
    public UserRankData? myRank { get; private set; }

    /// <summary>The player's league, best first.</summary>
    public List<UserRankData> allUsers { get; } = [];

    /// <summary>When the list came last.</summary>
    public DateTime lastRankUpdateTime { get; private set; } = DateTime.UnixEpoch;

    /// <summary>Whether a raid of this season waits to be told to the ranking: with the next look at it, or the next login.</summary>
    public bool HasWaitingScore => Unsent is not null;

    /// <summary>The best raid that the server has not heard of. It lies with the save until its season ends.</summary>
    private (long Score, int Hero)? Unsent
    {
        get => Player.DbContext.Database.RaidScore.Split('>', 3) is [var score, var hero, var season] && season == _currentSeasonCache?.SeasonInfo.season_id
            && long.TryParse(score, CultureInfo.InvariantCulture, out var best) && int.TryParse(hero, CultureInfo.InvariantCulture, out var key) ? (best, key) : null;
        set => Player.DbContext.Database.RaidScore = value is var (score, hero)
            ? string.Create(CultureInfo.InvariantCulture, $"{score}>{hero}>{_currentSeasonCache!.SeasonInfo.season_id}")
            : "";
    }

    /// <summary>Reads the ranking again, once it is known at most every 20 seconds.</summary>
    /// <param name="isQuiet">The player is not asked when the server refuses. Only on the ranking's own page does he wait for it.</param>
    /// <exception cref="RankingException">The server did not answer; what was known stays.</exception>
    public async Task SendRequest_LoadRankData(bool force, bool isQuiet = false)
    {
        using var turn = await _turn.LockAsync();
        var isFresh = myRank is not null && !HasWaitingScore && Math.Abs((ServerTime.UtcNow - lastRankUpdateTime).TotalSeconds) < RefreshSeconds;
        if ((isFresh && !force) || _currentSeasonCache is not { } season)
            return;
        await EnsureRankingInitialized(season, isQuiet);
        await LoadRankData(season.SeasonInfo.season_id, season.SeasonData.grade!, isQuiet);
        await SendBest(season, isQuiet);
        if (IsCurrent(season.SeasonInfo.season_id))
            await Player.DbContext.SaveChanges(false);
    }

    /// <summary>Notes the score of a raid, if its season still runs; the next save stores it.</summary>
    public void KeepScore(long score, int chrKey, string? season)
    {
        if (_currentSeasonCache?.SeasonInfo.season_id == season && season is not null && score >= (Unsent?.Score ?? 0))
            Unsent = (score, chrKey);
    }

    /// <summary>At a login: tells what the last one could not. In vain, it waits for the next look.</summary>
    public async Task SendWaitingScore()
    {
        if (_currentSeasonCache is not { } season || Unsent is not { } best)
            return;
        var id = season.SeasonInfo.season_id;
        var outcome = await QelHelper.RankUpdateAsync(id, QelHelper.RankAddType.Add, best.Score, ProfileWith(best.Hero).ToJson(), useTicket: false, isQuiet: true);
        if (outcome is not { isSuccess: true } || !IsCurrent(id))
            return;
        Told(best);
        season.SeasonData.chrKey = best.Hero;
    }

    /// <summary>
    /// Sends the score of a raid, if it is the player's best of the season that still runs. He is elsewhere by now: what
    /// can't be told waits for the next look at the ranking.
    /// </summary>
    public async Task UpdateRankData(long score, int chrKey, string? season)
    {
        if (_currentSeasonCache is not { } current || current.SeasonInfo.season_id != season)
            return;
        KeepScore(score, chrKey, season);
        using var turn = await _turn.LockAsync();
        await EnsureRankingInitialized(current, isQuiet: true);
        if (myRank is null)
            await LoadRankData(season, current.SeasonData.grade!, isQuiet: true);
        await SendBest(current, isQuiet: true);
        if (IsCurrent(season))
            await Player.DbContext.SaveChanges(false);
    }

    /// <summary>A better one may have come meanwhile.</summary>
    private void Told((long Score, int Hero) best)
    {
        if (Unsent == best)
            Unsent = null;
    }

    private async Task SendBest(BossRaidCache current, bool isQuiet)
    {
        var season = current.SeasonInfo.season_id;
        if (!IsCurrent(season) || Unsent is not { } best || myRank is not { } mine)
            return;
        if (best.Score < mine.rankValue)
        {
            Told(best);
            return;
        }
        var profile = mine.profile with { characterKey = best.Hero, profileIconKey = Player.OutgamePlayer.ProfileKey };
        if (await QelHelper.RankUpdateAsync(season, QelHelper.RankAddType.Add, best.Score, profile.ToJson(), useTicket: false, isQuiet: isQuiet) is not { } outcome || !IsCurrent(season))
            return;
        if (outcome.failReason == nameof(RankResultType.Unregistered))
        {
            current.SeasonData.gradeRegistered = false; // the server has lost its notes: the next look begins anew
            return;
        }
        Told(best);
        if (!outcome.isSuccess)
            return;
        (mine.rankValue, mine.profile, current.SeasonData.chrKey) = (best.Score, profile, best.Hero);
        await LoadRankData(season, current.SeasonData.grade!, isQuiet);
    }

    /// <summary>Settles the player's league for the season, once.</summary>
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
            var outcome = await Needed(QelHelper.RankUpdateGradeAsync(id, grade, isQuiet: isQuiet), $"The league {grade} of {id} was not taken.");
            if (outcome.failReason == nameof(RankResultType.AlreadyRegistered))
                grade = await RankGetGradeAsync(id, isQuiet);
            else if (!outcome.isSuccess)
                throw new RankingException($"The league {grade} of {id} was not taken: {outcome.failReason}.");
        }
        (record.grade, record.gradeRegistered) = (grade, true);
    }

    /// <summary>Who did well in the last season goes up a league, who did badly goes down.</summary>
    public async Task<string> DetermineRankingGrade(BossSeasonInfo season, bool isQuiet)
    {
        if (FindPrevSeasonOrNull(season) is not { } before)
            return season.group_default;
        var grade = await RankGetGradeAsync(before.season_id, isQuiet);
        if (grade.Length == 0)
            return season.group_default;
        var standing = await List(before.season_id, grade, isQuiet);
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
    public async Task<string> RankGetGradeAsync(string season, bool isQuiet, CancellationToken ct = default) =>
        (await Needed(QelHelper.RankGetGradeAsync(season, ct, isQuiet), $"The league in {season} is not known.")).Grade;

    public static UserRankData SafeParseData(RankingInfo row) =>
        new() { rank = row.Rank, rankValue = row.Score, profile = UserRankProfile.Read(row.Profile) };

    public async Task LoadRankData(string season, string grade, bool isQuiet)
    {
        var reply = await List(season, grade, isQuiet);
        if (!IsCurrent(season))
            return;
        lastRankUpdateTime = ServerTime.UtcNow;
        myRank = new UserRankData
        {
            rank = reply.MyRank,
            rankValue = reply.MyScore,
            profile = ProfileWith(FirstHero),
        };
        allUsers.Clear();
        allUsers.AddRange(reply.RankingInfos.Select(SafeParseData));
        (firstUser, secondUser, thirdUser) = (Ranked(1), Ranked(2), Ranked(3));

        UserRankData? Ranked(int rank) => allUsers.Find(user => user.rank == rank);
    }

    private static UserRankProfile ProfileWith(int hero) =>
        new() { nickName = Player.OutgamePlayer.NickName, profileIconKey = Player.OutgamePlayer.ProfileKey, characterKey = hero };

    private static async Task<ListResponse> List(string season, string grade, bool isQuiet) =>
        await Needed(QelHelper.RankListAsync(season, grade, isQuiet: isQuiet), $"The ranking of {season} can't be read.");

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
        (firstUser, secondUser, thirdUser, myRank) = (null, null, null, null);
        allUsers.Clear();
        lastRankUpdateTime = DateTime.UnixEpoch;
    }
}

/// <summary>The ranking is out of reach just now.</summary>
public sealed class RankingException(string message) : Exception(message);
