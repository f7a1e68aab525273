/*
 * Turns a finished season into one mailbox gift per player, at the time the player lists gifts.
 * The rewarded column of ranks records that a season is settled, and unfinished seasons stay open
 * for a later call.
 */
using System.Globalization;
using Emberwatch.Server.Calls;
using Emberwatch.Server.Content;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Server.Services;

/// <summary>Sends players the rewards for their final rank in a season. The game only displays these rewards.</summary>
internal sealed class SeasonRewards(Seasons seasons)
{
    /// <summary>
    /// In milliseconds. The long suffix is needed: 2,592,000,000 doesn't fit in an int.
    /// </summary>
    private const long GiftLifetime = 30L * 24 * 3600 * 1000;

    private readonly Lazy<ILookup<(int, string), Bracket>> _brackets = new(static () =>
        ContentFiles.ReadTable<Bracket>("boss_rank_reward").ToLookup(static row => (row.Key_number, row.Grade_id)));

    public void SendRewards(Call call)
    {
        foreach (var (id, grade) in call.Db.Query("SELECT season, grade FROM ranks WHERE user = $1 AND score > 0 AND rewarded IS NULL",
            static row => (row.GetString(0), row.GetString(1)), call.User))
        {
            if (seasons.Find(id) is not { } season || call.Now < season.End)
                continue;
            // The first matching row wins, so brackets must be listed from best to worst with 0
            // last: with limits 10, 100 and 0, rank 11 gets the second.
            var rank = Standings.Calculate(call, season, grade).MyRank;
            // Despite its name, Rank_from is the last rank of a bracket. 0 means no limit.
            var bracket = _brackets.Value[(season.RankReward, grade)].FirstOrDefault(row => row.Rank_from == 0 || rank <= row.Rank_from);
            if (bracket is not null)
                GiftService.SendGift(call, call.User, new UserGift
                {
                    Message = string.Create(CultureInfo.InvariantCulture, $"mail_season_place|{rank}"),
                    Item = bracket.Item,
                    FreeDiaAmount = bracket.Free_dia_amount,
                    LimitTime = call.Now + GiftLifetime,
                });
            // Also marks seasons without a matching bracket, so their ranking isn't calculated
            // again.
            call.Db.Execute("UPDATE ranks SET rewarded = $3 WHERE season = $1 AND user = $2", id, call.User, call.Now);
        }
    }

    private sealed record Bracket(int Key_number, string Grade_id, int Rank_from, long Free_dia_amount, string Item);
}
