/*
 * Exercises the boss raid: tickets, play rewards, the shop, season changes, and the ranking with
 * its leagues. ServerData holds what the in-memory server knows, and Server.ChooseOutcome decides
 * for a call whether it succeeds or its request or response is lost. The tests compare this with
 * the season data of the player, so that both sides must agree. Moving Clock.Now past the end of a
 * season and running some frames changes the season.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Qels.Common.Proto.Api;

namespace Emberwatch.Game.Tests.Progression;

public sealed class RaidTests : PlayerTestBase
{
    private static PlayerChallenge_BossRaid Raid => Player.Challenge_BossRaid;
    /// <summary>
    /// Looked up at each use, so it yields another object after a season change and null between
    /// seasons. Tests that need the old season keep it in a local.
    /// </summary>
    private static BossRaidCache Season => Raid.CurrentSeasonCache!;
    private static string SeasonId => Season.SeasonInfo.season_id;
    private static List<BossPlayRewardInfo> Rewards => Season.PlayRewards;

    [Fact]
    public void A_raid_costs_a_ticket_and_its_rewards_are_claimed_in_order()
    {
        // Copied first, since playing uses up the tries that the property reports.
        var tries = Season.PossibleTryCount;
        for (; tries > 0; tries--)
            Assert.True(Finish(Raid.SendRequest_Play()));
        Assert.False(Finish(Raid.SendRequest_Play()));
        // Enough plays for the first three rewards. Rewards[1] is then refused merely because
        // Rewards[0] hasn't been claimed.
        Season.SeasonData.playCount = Rewards[2].play_time;
        Assert.Null(Finish(Raid.SendRequest_ReceiveBossPlayReward(Rewards[1])));
        var coins = GetBalance(100042);
        // Both claims start before either is finished, and the reward may be paid once.
        var (first, second) = (Raid.SendRequest_ReceiveBossPlayReward(Rewards[0]), Raid.SendRequest_ReceiveBossPlayReward(Rewards[0]));
        Assert.Null(Finish(second));
        Assert.Equal(Finish(first)!.Single().amount, GetBalance(100042) - coins);
        // This reward is out of order too, but the error names the play count, so that is checked
        // before the order.
        Assert.Null(Finish(Raid.SendRequest_ReceiveBossPlayReward(Rewards[3])));
        Assert.Equal(
            [EPlayerError._ShortCurrency, EPlayerError._NotCorrectOrderReward, EPlayerError._AlreadyReceived, EPlayerError.BossRaid_RequirePlayCount], Errors);
    }

    [Fact]
    public void A_raid_across_the_end_of_a_season_counts_as_played_but_its_score_is_not_sent()
    {
        MainThread.UseCurrentThread(); // otherwise the test runner waits for the server calls of the new season
        var oldSeason = Season;
        // One minute before the end, so that the two minutes added below lead one minute into the
        // next season.
        Clock.Now = new DateTimeOffset(oldSeason.SeasonInfo.end_date.AddMinutes(-1), TimeSpan.Zero);
        HeadlessHost.RunFor(1.1f);
        Finish(Raid.SendRequest_Play());
        var claim = Raid.SendRequest_ReceiveBossPlayReward(Rewards[0]); // saved after the end of the season
        Server.LatencyFrames = 80;
        var seasonChangeCount = 0;
        Raid.seasonChaned += () => seasonChangeCount++;
        ServerData.Gifts.Add(new() { GiftId = "prize", FreeDiaAmount = 90 });
        Clock.Now += TimeSpan.FromMinutes(2);
        HeadlessHost.RunFor(1.1f);
        Finish(claim);
        // Names the old season, which is over by now, so no ranking entry may appear.
        Finish(Raid.UpdateRankData(5000, 30002, oldSeason.SeasonInfo.season_id));

        Assert.Equal((1, oldSeason.SeasonInfo.key_number + 1), (seasonChangeCount, Season.SeasonInfo.key_number));
        // The play and the claim belong to the old season, where index 0 is the first reward. The
        // new one starts with no plays and -1, which means that nothing has been claimed.
        Assert.Equal((1, 0, 0, -1), (oldSeason.PlayedCount, oldSeason.PlayRewardReceivedIndex, Season.PlayedCount, Season.PlayRewardReceivedIndex));
        Assert.Empty(ServerData.RankingEntries);
        Assert.True(HeadlessHost.RunUntil(static () => Player.Mail.MailCaches.Count == 1)); // the reward for the season
        // Refused because the new season has no plays yet, although the same reward was claimed in
        // the old one.
        Assert.Null(Finish(Raid.SendRequest_ReceiveBossPlayReward(Rewards[0])));
    }

    [Fact]
    public void The_shop_keeps_its_offers_for_the_day()
    {
        var offers = Raid.GetBossShopProducts().ToList();
        Assert.Equal(Table.Const.boss_raid_shop_item_count, offers.Count);
        Assert.Equal(offers.OrderBy(static it => it.Info.order).Select(static it => it.Info.order), offers.Select(static it => it.Info.order));
        LogIn();
        // Both key lists are sorted, so this compares which products are offered and not their
        // places.
        Assert.Equal(offers.Select(static it => it.Key).Order(), Raid.GetBossShopProducts().Select(static it => it.Key).Order());
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.RunFor(1.1f);
        Assert.NotEqual(offers.Select(static it => it.Key).Order(), Raid.GetBossShopProducts().Select(static it => it.Key).Order());
    }

    [Theory]
    [InlineData(10, "Silver")] // 10th of 100 players
    [InlineData(30, "Bronze")]
    [InlineData(70, "Bronze")]
    [InlineData(71, "Wood")]
    [InlineData(0, "Silver")] // the player didn't play
    public void The_rank_in_the_last_season_decides_the_league_of_the_next(int rank, string league)
    {
        var previousSeason = Raid.FindPrevSeasonOrNull(Season.SeasonInfo)!.season_id;
        // Rival i scores 1000 - i, and the player fills the place left out. At rank 10 he has 990,
        // between 991 and 989. With rank 0 no rival is left out and his score is 0.
        for (var i = 1; i <= 100; i++)
            if (i != rank)
                ServerData.Rivals.Add(new RankingInfo { Score = 1000 - i, Profile = "{}" });
        ServerData.RankingEntries[previousSeason] = ("Bronze", rank == 0 ? 0 : 1000 - rank, "");
        Finish(Raid.SendRequest_LoadRankData(false));
        // The league must be the same in the player's data and on the server.
        Assert.Equal((league, league), (Season.SeasonData.grade, ServerData.RankingEntries[SeasonId].Grade));
        Server.Calls.Clear();
        Finish(Raid.SendRequest_LoadRankData(false)); // ignored: too soon after the last call
        Assert.Empty(Server.Calls);
    }

    [Fact]
    public void The_ranking_keeps_the_players_best_score()
    {
        // The second profile can't be parsed. The entry still has to be ranked, with 0 as its
        // hero.
        ServerData.Rivals.AddRange([new() { Score = 900, Profile = """{"nickName":"Ash","characterKey":30003}""" }, new() { Score = 100, Profile = "not a profile" }]);
        Send(500, 30002);
        // A lower score replaces neither the score nor the profile, so hero 30002 stays and the
        // player remains second with 500.
        Send(400, 30001);
        Assert.Equal((2, 500), (Raid.myRank!.rank, Raid.myRank.rankValue));
        Assert.Equal(("Ash", 30003), (Raid.firstUser!.profile.nickName, Raid.firstUser.profile.characterKey));
        Assert.Equal((30002, Player.OutgamePlayer.NickName), (Raid.secondUser!.profile.characterKey, Raid.secondUser.profile.nickName));
        Assert.Equal((100, 0), (Raid.thirdUser!.rankValue, Raid.thirdUser.profile.characterKey));
        Assert.Equal("{\"nickName\":\"" + Player.OutgamePlayer.NickName + "\",\"profileIconKey\":" + Player.OutgamePlayer.ProfileKey + ",\"characterKey\":30002}", ServerData.RankingEntries[SeasonId].Profile);

        static void Send(long score, int hero) => Finish(Raid.UpdateRankData(score, hero, SeasonId));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void A_randomly_failing_ranking_loses_no_score_and_registers_a_single_league(int seed)
    {
        var random = new Random(seed);
        var best = 0L;
        // Drawn anew for each call, so a score can get lost while the load after it succeeds, or
        // the other way round.
        Server.ChooseOutcome = _ => (CallOutcome)random.Next(3);
        for (var i = 0; i < 40; i++)
        {
            // A load soon after the last one is ignored, so time has to pass between the rounds.
            Clock.Now += TimeSpan.FromSeconds(30);
            var score = random.Next(1, 100_000);
            best = Math.Max(best, score);
            Try(Raid.UpdateRankData(score, 30001, SeasonId));
            Try(Raid.SendRequest_LoadRankData(random.Next(2) == 0));
        }
        Server.ChooseOutcome = static _ => CallOutcome.Success;
        // After the failures, this one forced load must bring the best score to the server, so the
        // client has to remember it until then.
        Finish(Raid.SendRequest_LoadRankData(true));
        Assert.Equal((best, best), (ServerData.RankingEntries[SeasonId].Score, Raid.myRank!.rankValue));
        Assert.Equal((true, ServerData.RankingEntries[SeasonId].Grade), (Season.SeasonData.gradeRegistered, Season.SeasonData.grade));

        static void Try(Task task)
        {
            try
            {
                Finish(task);
            }
            catch (RankingException) { }
        }
    }

    /// <summary>
    /// Within the season the stored 5000 replaces the 100. After 60 days it is dropped and the old
    /// season keeps 100.
    /// </summary>
    [Theory]
    [InlineData(0, 5000)]
    [InlineData(60, 100)] // the season is over
    public void A_score_that_wasnt_accepted_is_sent_again_at_the_next_login_of_its_season(int days, long best)
    {
        var season = SeasonId;
        Finish(Raid.UpdateRankData(100, 30001, season));
        // Loses the score updates alone, so that saving and logging in still work.
        Server.ChooseOutcome = static call => call == "UpdateRank" ? CallOutcome.RequestLost : CallOutcome.Success;
        Raid.StoreUnsentScore(5000, 30002, season);
        // Without this save the stored score would not outlast the login below.
        Finish(Player.DbContext.SaveChanges(false)); // a battle saves the score together with its rewards
        Finish(Raid.UpdateRankData(5000, 30002, season));
        LogIn();
        // The login has tried while updates were still being lost, so the server keeps the old
        // score.
        Assert.Equal(100, ServerData.RankingEntries[season].Score);

        Server.ChooseOutcome = static _ => CallOutcome.Success;
        Clock.Now += TimeSpan.FromDays(days);
        LogIn();
        // The score is sent in the frames after the login and not necessarily within it.
        HeadlessHost.RunFrames(5);
        Assert.Equal((best, false), (ServerData.RankingEntries[season].Score, Raid.HasUnsentScore));
    }

    [Fact]
    public void If_the_server_has_lost_its_ranking_the_player_is_registered_again()
    {
        Finish(Raid.UpdateRankData(500, 30001, SeasonId));
        // The client still believes that it is registered, while the server no longer knows the
        // player.
        ServerData.RankingEntries.Clear();
        Finish(Raid.UpdateRankData(700, 30001, SeasonId));
        Finish(Raid.SendRequest_LoadRankData(true));
        Assert.Equal(("Wood", 700), (ServerData.RankingEntries[SeasonId].Grade, ServerData.RankingEntries[SeasonId].Score));
    }

    [Fact]
    public void The_ranking_returns_its_errors_and_null_for_a_lost_response()
    {
        // A score needs a registered league first. Registering a second time is refused, even for
        // another league.
        Assert.Equal(new(false, "Unregistered"), Finish(QelHelper.RankUpdateAsync(SeasonId, QelHelper.RankAddType.Add, 5, "", false)));
        Assert.Equal(new(true, ""), Finish(QelHelper.RankUpdateGradeAsync(SeasonId, "Wood")));
        Assert.Equal(new(false, "AlreadyRegistered"), Finish(QelHelper.RankUpdateGradeAsync(SeasonId, "Gold")));
        // Refusals by the ranking are returned as results and not logged.
        Assert.Empty(LogLines);
        Server.ChooseOutcome = static _ => CallOutcome.ResponseLost;
        Assert.Null(Finish(QelHelper.RankUpdateAsync(SeasonId, QelHelper.RankAddType.Add, 5, "", false)));
        Assert.StartsWith("RankUpdateAsync fail - ", LogLines.Single());
        // A lost list response yields null as well, but adds no second log line.
        Assert.Null(Finish(QelHelper.RankListAsync(SeasonId, "Wood")));
        Assert.Single(LogLines);
    }

    [Fact]
    public void Between_seasons_nothing_can_be_played_or_claimed()
    {
        // Taken while there is a season, as Rewards would throw without one.
        var reward = Rewards[0];
        Clock.Now = new DateTimeOffset(2024, 1, 1, 0, 0, 0, TimeSpan.Zero);
        HeadlessHost.RunFor(1.1f);
        Assert.Null(Raid.CurrentSeasonCache);
        Assert.False(Finish(Raid.SendRequest_Play()));
        Assert.Null(Finish(Raid.SendRequest_ReceiveBossPlayReward(reward)));
        Finish(Raid.SendRequest_LoadRankData(true));
        // Of the play, the claim and the load, just one reports an error. The others end quietly.
        Assert.Equal([EPlayerError._Unknown], Errors);
        Assert.Empty(Raid.GetBossShopProducts());
        // Without a season the end time is the present moment.
        Assert.Equal(ServerTime.UtcNow, Raid.GetSeasonEndTime());
    }
}
