/*
 * Runs the seasonal leaderboards, in which a player registers for one grade per season and then
 * submits scores. UpdateGrade creates the row in ranks, and Update changes it while the season is
 * open. Standings computes the ranking on demand by merging players with the generated entries
 * from Rivals. SeasonRewards uses the same calculation for final ranks, so a change to the order
 * or the score filter also affects rewards.
 */
using Emberwatch.Server.Calls;
using Emberwatch.Server.Content;
using Grpc.Core;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Services;

internal sealed class RankService(Seasons seasons) : Rank.RankBase
{
    public override Task<ListResponse> List(ListRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        var reply = new ListResponse { Season = request.Season, Grade = request.Grade };
        // An unknown season isn't an error: the reply repeats the season and grade and has empty
        // lists.
        if (seasons.Find(request.Season) is not { } season)
            return Task.FromResult(reply);
        // For a grade outside the season the ranking stays empty, but the user counts below are
        // still filled in.
        if (season.Grades.Contains(request.Grade))
        {
            var table = Standings.Calculate(call, season, request.Grade);
            reply.RankingInfos.AddRange(table.Rows);
            (reply.MyRank, reply.MyScore) = (table.MyRank, table.MyScore);
        }
        foreach (var grade in season.Grades)
            reply.GradeUserCount.Add(new GradeUserCount { GradeID = grade, UserCount = Standings.Count(call, season, grade) });
        reply.SeasonTotalUserCount = reply.GradeUserCount.Sum(static grade => grade.UserCount);
        return Task.FromResult(reply);
    }

    public override Task<UpdateResponse> Update(UpdateRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        var result = Update(call, request);
        return Task.FromResult(new UpdateResponse { ResultCode = (int)result });
    }

    private RankResultType Update(Call call, UpdateRequest request)
    {
        if (seasons.Find(request.Season) is not { } season)
            return RankResultType.SeasonNotFound;
        // The start is included and the end excluded. SeasonRewards pays out from the end on, so
        // players' scores can't change after that moment.
        if (call.Now < season.Start || call.Now >= season.End)
            return RankResultType.SeasonNotOpened;
        if (FindGrade(call, season.Id) is null)
            return RankResultType.Unregistered;
        var previousScore = call.Db.Value<long>("SELECT score FROM ranks WHERE season = $1 AND user = $2", season.Id, call.User);
        // Add keeps the best score: after 500, a score of 400 changes nothing. An equal score goes
        // on to the update, which replaces the profile but not the timestamp.
        if ((RankAddType)request.AddType == RankAddType.Add && request.Score < previousScore)
            return RankResultType.Success; // ignore the lower score: keep the previous one and its profile
        // AddForce can lower a score. AddSum calculates in 128 bits because the sum may exceed a
        // long, then limits it: 5 plus -8 gives 0, and long.MaxValue plus 1 stays at
        // long.MaxValue.
        var score = (RankAddType)request.AddType switch
        {
            RankAddType.Add or RankAddType.AddForce => request.Score,
            RankAddType.AddSum => (long)Int128.Clamp((Int128)previousScore + request.Score, 0, long.MaxValue),
            _ => throw new CallException(ErrorCode.InvalidArgument, CallException.TitleAction),
        };
        // Ties are won by the earlier score, so an equal score keeps its timestamp.
        call.Db.Execute("UPDATE ranks SET reached = CASE score WHEN $3 THEN reached ELSE $4 END, score = $3, profile = $5 WHERE season = $1 AND user = $2",
            season.Id, call.User, score, call.Now, request.Profile);
        return RankResultType.Success;
    }

    /// <summary>
    /// A protobuf string can't be null, so an unregistered player gets an empty grade.
    /// </summary>
    public override Task<GetGradeResponse> GetGrade(GetGradeRequest request, ServerCallContext context) =>
        Task.FromResult(new GetGradeResponse { Grade = FindGrade(context.GetCall(), request.Season) ?? "" });

    public override Task<UpdateGradeResponse> UpdateGrade(UpdateGradeRequest request, ServerCallContext context)
    {
        var call = context.GetCall();
        // Without an earlier registration, the requested grade is compared with itself and passes.
        // Registering again for the same grade succeeds too, while a different grade is refused
        // for the rest of the season.
        var result = seasons.Find(request.Season) is not { } season ? RankResultType.SeasonNotFound
            : !season.Grades.Contains(request.Grade) ? RankResultType.GradeNotFound
            : (FindGrade(call, season.Id) ?? request.Grade) != request.Grade ? RankResultType.AlreadyRegistered
            : RankResultType.Success;
        // On a repeated registration OR IGNORE leaves the row and its score alone, provided that
        // season and user are unique in ranks.
        if (result == RankResultType.Success)
            call.Db.Execute("INSERT OR IGNORE INTO ranks (season, user, grade) VALUES ($1, $2, $3)", request.Season, call.User, request.Grade);
        return Task.FromResult(new UpdateGradeResponse { ResultCode = (int)result });
    }

    private static string? FindGrade(Call call, string season) =>
        call.Db.Value<string>("SELECT grade FROM ranks WHERE season = $1 AND user = $2", season, call.User);
}

/// <summary>Ranking of a league at the time of a call.</summary>
internal sealed record Standings(List<RankingInfo> Rows, long MyRank, long MyScore)
{
    /// <summary>
    /// Sorts by score, then by who reached it first, and numbers the rows without shared ranks.
    /// Scores of 90 reached at time 5, 90 at time 3 and 70 become ranks 2, 1 and 3. MyRank and
    /// MyScore stay 0 if the caller has no positive score in this grade.
    /// </summary>
    public static Standings Calculate(Call call, Seasons.Season season, string grade)
    {
        var players = call.Db.Query(
            "SELECT user, profile, score, reached, public_id FROM ranks JOIN users ON id = user WHERE season = $1 AND grade = $2 AND score > 0",
            static row => (User: row.GetInt64(0), Id: row.GetString(4), Profile: row.GetString(1), Score: row.GetInt64(2), Reached: row.GetInt64(3)),
            season.Id, grade);
        // Rivals get user 0, so they can't be mistaken for the caller below.
        players.AddRange(Rivals.GetRivals(season, grade, call.Now).Select(static rival => (0L, rival.Id, rival.Profile, rival.Score, rival.ReachedTime)));
        var table = new Standings([], 0, 0);
        foreach (var player in players.OrderByDescending(static player => player.Score).ThenBy(static player => player.Reached))
        {
            table.Rows.Add(new RankingInfo { UserId = player.Id, Profile = player.Profile, Score = player.Score, Rank = table.Rows.Count + 1 });
            // The copy made here shares the Rows list, so rows added later still end up in the
            // returned table.
            if (player.User == call.User)
                table = table with { MyRank = table.Rows.Count, MyScore = player.Score };
        }
        return table;
    }

    /// <summary>
    /// Applies the same score filter as Calculate and adds the rivals of the same moment.
    /// </summary>
    public static long Count(Call call, Seasons.Season season, string grade) => Rivals.GetRivals(season, grade, call.Now).Count()
        + call.Db.Value<long>("SELECT count(*) FROM ranks WHERE season = $1 AND grade = $2 AND score > 0", season.Id, grade);
}
