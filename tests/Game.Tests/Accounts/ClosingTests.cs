/*
 * Interrupts the player's deeds by ending the game at their server calls and looks at what is left
 * after the next login. EndAtEachCall goes through the calls of a single deed in order, using the
 * callbacks it is given to restore the start and to judge the result. The seeded test mixes deeds,
 * lost calls and pauses, and accepts only belongings that were seen during the same round.
 * Server.Fate decides the outcome of each call, and Stored is the server's data, which survives
 * HeadlessHost.Begin.
 */
using Emberwatch.Engine;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>The game can be closed at any moment without leaving the save half-written.</summary>
public sealed class ClosingTests : Home
{
    /// <summary>
    /// Each key of Deeds.All becomes its own test case, so a failure names the deed.
    /// </summary>
    public static TheoryData<string> Actions => [.. Deeds.All.Keys];

    [Theory]
    [MemberData(nameof(Actions))]
    public void What_was_done_when_the_game_closed_is_there_whole_or_not_at_all(string deed)
    {
        Give(Gold, 5000);
        Give(Gem, 500);
        Give(100004, 100);
        Give(100044, 500);
        Save.Stage.Entity.triedStage = 41001;
        Save.Stage.Entity.completedBoss = 9;
        QuestProgress.Set(EQuestConditionType.achieve_main_stage, 41001);
        HeadlessHost.Run(1.1f); // runs the first daily reset
        Stored.Gifts.Add(new UserGift { GiftId = "g", Item = "item_120001", FreeDiaAmount = 40 });
        Save.Equipments[1].level = 3;
        for (var i = 0; i < 3; i++)
            Player.Equipment.CreateCache(new EquipmentData(80011) { level = 3 });
        Give(Player.Character.CharacterCaches[^1].GetUnlockCost().key, 100);
        Player.Challenge_BossRaid.CurrentSeasonCache!.SeasonData.playCount = 1;
        Finish(Deeds.All["studies a relic"]());
        Finish(Deeds.All["sends a hero out"]());
        // The preparations must reach the server before the login, which loads the player from
        // there. Anything unsaved would be missing from the snapshot.
        Finish(Save.SaveChanges(false));
        LogIn();
        // Must be the same seed as in the preparation callback, or random rewards would differ
        // between the reference run and the repetitions.
        GlobalRandom.Seed(1);
        var start = (Documents: new Dictionary<string, string>(Stored.Documents), Stored.Gems, Gifts: Stored.Gifts.ToList());
        var before = Belongings();
        Assert.NotEmpty(Finish(Deeds.All[deed]()));
        var after = Belongings();
        // Guards the test itself: a deed without effect would pass any interruption unnoticed.
        Assert.NotEqual(before, after);

        EndAtEachCall(
            () =>
            {
                // EndAtEachCall has emptied the server data just before, so adding the copies
                // gives exactly the starting point. The login comes last because it reads them.
                foreach (var (name, text) in start.Documents)
                    Stored.Documents[name] = text;
                Stored.Gems = start.Gems;
                Stored.Gifts.AddRange(start.Gifts);
                LogIn();
                GlobalRandom.Seed(1);
            },
            Deeds.All[deed],
            () =>
            {
                // A mixture, such as a price paid without the item received, equals neither text
                // and fails here.
                Assert.Contains(Belongings(), new[] { before, after });
                Assert.Equal(Held(Gem), Stored.Gems);
            });
    }

    [Fact]
    public void A_newcomer_whose_first_start_was_cut_short_still_gets_everything_once()
    {
        // Taken from the player that the test's setup has created, as the measure for one who is
        // interrupted.
        var newcomer = Save.Currency.ToJson();
        EndAtEachCall(static () => { }, Player.LoadServerData, () =>
        {
            Assert.Equal((newcomer, Held(Gem)), (Save.Currency.ToJson(), Stored.Gems));
            Assert.Equal(3, Save.Equipments.Count);
        });
    }

    /// <summary>Repeats the action and closes the game before and after each of its server calls in turn.</summary>
    private void EndAtEachCall(Action prepare, Func<Task> begin, Action check)
    {
        // True at first so that the loop begins. The condition is read after both outcomes were
        // tried, and it ends the loop at the first index that the deed doesn't reach. A deed with
        // one call thus runs four times: twice cut off at index 0 and twice undisturbed at index
        // 1.
        var ended = true;
        for (var at = 0; ended; at++)
            foreach (var end in (Outcome[])[Outcome.EndsBefore, Outcome.EndsAfter])
            {
                Stored.Documents.Clear();
                Stored.Gems = 0;
                Stored.Gifts.Clear();
                prepare();
                var call = 0;
                ended = false;
                Server.Fate = _ =>
                {
                    // Compared before the counter goes up in the next line. The |= keeps the flag
                    // set when further calls follow the chosen one.
                    ended |= call == at;
                    return call++ == at ? end : Outcome.Answered;
                };
                var doing = begin();
                HeadlessHost.RunUntil(() => ended || doing.IsCompleted);
                HeadlessHost.Frames(3);
                // Calls must be answered again before the login, or the check would judge a failed
                // login instead of the saved data.
                Server.Fate = static _ => Outcome.Answered;
                HeadlessHost.Begin();
                LogIn();
                check();
            }
    }

    /// <summary>Must also hold if server calls failed before the game was closed.</summary>
    [Theory]
    [InlineData(3)]
    [InlineData(18)]
    [InlineData(56)]
    public void Whenever_the_game_closes_the_player_finds_something_that_he_has_had(int seed)
    {
        var dice = new Random(seed);
        foreach (var currency in (int[])[Gold, Gem, 100004, 100044, CurrencyKey.ResearchPoint])
            Give(currency, 50_000);
        HeadlessHost.Run(1.1f); // runs the first daily reset
        Finish(Save.SaveChanges(false));
        var deeds = Deeds.All.Where(static deed => deed.Key != "opens a gift").Select(static deed => deed.Value).ToArray();
        for (var round = 0; round < 20; round++)
        {
            var had = new HashSet<string> { Belongings() };
            var calls = dice.Next(4, 60);
            // The countdown goes below zero at the call that ends the game, and this stops both
            // the inner wait and the loop. If calls starts at 10, ten calls get a random fate and
            // the eleventh is the end, with even odds of the server having handled it.
            Server.Fate = _ => calls-- > 0 ? (Outcome)Math.Max(dice.Next(-3, 3), 0) : dice.Next(2) == 0 ? Outcome.EndsBefore : Outcome.EndsAfter;
            while (calls >= 0)
            {
                Clock.Now += TimeSpan.FromSeconds(dice.Next(30));
                var doing = deeds[dice.Next(deeds.Length)]();
                // Recorded once right after the start, because a deed may change the belongings
                // before it first waits.
                had.Add(Belongings());
                HeadlessHost.RunUntil(() =>
                {
                    had.Add(Belongings());
                    return calls < 0 || doing.IsCompleted;
                });
            }
            HeadlessHost.Frames(3);
            Server.Fate = static _ => Outcome.Answered;
            HeadlessHost.Begin();
            LogIn();
            Assert.Contains(Belongings(), had);
            // Changes that the login made or still holds are saved first, so that the client and
            // the server can be expected to agree on the gems.
            Finish(Save.SaveChanges(false));
            Assert.Equal(Held(Gem), Stored.Gems);
        }
    }

    /// <summary>
    /// Everything the player owns, as text. Without energy: playing a stage saves twice, and the first save only takes the
    /// energy.
    /// </summary>
    private static string Belongings() => string.Join('\n',
        [.. Save.Currency.Values.OrderBy(static it => it.key).Where(static it => it.key != Energy).Select(static it => $"{it.key}: {it.amount}"),
        Save.Equipments.ToJson(), Save.Character.ToJson(), Save.Stage.ToJson(), Save.Player.ToJson(),
        Save.Mission.ToJson(), Save.Quests.ToJson(), Save.Attendance.ToJson(), Save.WelcomeAttendance.ToJson(), Save.Event_growth.ToJson(), Save.Event_dungeon.ToJson()]);
}
