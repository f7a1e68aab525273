/*
 * Closes the game during player actions and checks which state the next login finds. One test
 * first runs an action undisturbed to learn the states before and after it, then CloseAtEachCall
 * repeats it from the same start, cutting it off at one server call after another. The random test
 * instead chains actions with failing calls and records the states seen on the way.
 * DescribePlayerState turns the save into text so that states can be compared, and gems are also
 * compared with the server's own count.
 */
using Emberwatch.Engine;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>The game can be closed at any moment without leaving the save half-written.</summary>
public sealed class ClosedGameTests : PlayerTestBase
{
    /// <summary>
    /// The cases come from the keys of PlayerActions.All, so a new action there is tested here
    /// without further changes. The setup below must then meet its requirements.
    /// </summary>
    public static TheoryData<string> Actions => [.. PlayerActions.All.Keys];

    [Theory]
    [MemberData(nameof(Actions))]
    public void An_action_interrupted_by_closing_the_game_is_saved_completely_or_not_at_all(string action)
    {
        AddCurrency(Gold, 5000);
        AddCurrency(Gem, 500);
        AddCurrency(100004, 100);
        AddCurrency(100044, 500);
        Save.Stage.Entity.triedStage = 41001;
        Save.Stage.Entity.completedBoss = 9;
        QuestProgress.Set(EQuestConditionType.achieve_main_stage, 41001);
        HeadlessHost.RunFor(1.1f); // runs the first daily reset
        ServerData.Gifts.Add(new UserGift { GiftId = "g", Item = "item_120001", FreeDiaAmount = 40 });
        Save.Equipments[1].level = 3;
        for (var i = 0; i < 3; i++)
            Player.Equipment.CreateCache(new EquipmentData(80011) { level = 3 });
        AddCurrency(Player.Character.CharacterCaches[^1].GetUnlockCost().key, 100);
        Player.Challenge_BossRaid.CurrentSeasonCache!.SeasonData.playCount = 1;
        Finish(PlayerActions.All["researches a relic"]());
        Finish(PlayerActions.All["sends a hero on an expedition"]());
        Finish(Save.SaveChanges(false));
        // The reference run starts from a fresh login and a fixed seed, exactly like the
        // repetitions below. With another seed an action with random results could end in a state
        // that equals neither text.
        LogIn();
        GlobalRandom.Seed(1);
        // The dictionary and the list are copied because the server data is changed and cleared
        // later. Keeping references would lose the starting point.
        var start = (Documents: new Dictionary<string, string>(ServerData.Documents), ServerData.Gems, Gifts: ServerData.Gifts.ToList());
        var before = DescribePlayerState();
        Assert.NotEmpty(Finish(PlayerActions.All[action]()));
        var after = DescribePlayerState();
        // If the action changed nothing, both texts would be equal and the check after closing
        // couldn't tell half a save from a whole one.
        Assert.NotEqual(before, after);

        CloseAtEachCall(
            () =>
            {
                foreach (var (name, text) in start.Documents)
                    ServerData.Documents[name] = text;
                ServerData.Gems = start.Gems;
                ServerData.Gifts.AddRange(start.Gifts);
                LogIn();
                GlobalRandom.Seed(1);
            },
            PlayerActions.All[action],
            () =>
            {
                Assert.Contains(DescribePlayerState(), new[] { before, after });
                // The server keeps gems apart from the documents, so a matching state alone
                // doesn't prove that both were stored together.
                Assert.Equal(GetBalance(Gem), ServerData.Gems);
            });
    }

    [Fact]
    public void A_new_player_gets_the_starting_items_once_even_if_the_first_start_was_interrupted()
    {
        var startingCurrencies = Save.Currency.ToJson();
        // The preparation does nothing, so the login meets an emptied server and has to create the
        // player from scratch.
        CloseAtEachCall(static () => { }, Player.LoadServerData, () =>
        {
            Assert.Equal((startingCurrencies, GetBalance(Gem)), (Save.Currency.ToJson(), ServerData.Gems));
            Assert.Equal(3, Save.Equipments.Count);
        });
    }

    /// <summary>
    /// Runs an action repeatedly. Each time, closes the game at another server call of the action, before or after the server
    /// handles the call.
    /// </summary>
    private void CloseAtEachCall(Action prepare, Func<Task> startAction, Action check)
    {
        // Starts as true only to enter the loop. An action with two server calls is cut off at
        // index 0 and 1; at index 2 it runs to its end, the flag stays false and the loop stops
        // after checking the full run as well.
        var isCallReached = true;
        for (var callIndex = 0; isCallReached; callIndex++)
            foreach (var outcome in (CallOutcome[])[CallOutcome.ClosedBeforeRequest, CallOutcome.ClosedBeforeResponse])
            {
                ServerData.Documents.Clear();
                ServerData.Gems = 0;
                ServerData.Gifts.Clear();
                prepare();
                var callCount = 0;
                isCallReached = false;
                // Set only after prepare, so that the calls of its login aren't counted. Just the
                // call with the wanted index gets the chosen outcome.
                Server.ChooseOutcome = _ =>
                {
                    isCallReached |= callCount == callIndex;
                    return callCount++ == callIndex ? outcome : CallOutcome.Success;
                };
                var task = startAction();
                // A task whose call was cut off may never complete, so reaching the call has to
                // end the wait too.
                HeadlessHost.RunUntil(() => isCallReached || task.IsCompleted);
                HeadlessHost.RunFrames(3);
                Server.ChooseOutcome = static _ => CallOutcome.Success;
                HeadlessHost.Reset();
                LogIn();
                check();
            }
    }

    /// <summary>Must also hold if server calls failed before the game was closed.</summary>
    [Theory]
    [InlineData(3)]
    [InlineData(18)]
    [InlineData(56)]
    public void After_closing_the_game_the_player_continues_from_a_state_that_existed_before(int seed)
    {
        var random = new Random(seed);
        foreach (var currency in (int[])[Gold, Gem, 100004, 100044, CurrencyKey.ResearchPoint])
            AddCurrency(currency, 50_000);
        HeadlessHost.RunFor(1.1f); // runs the first daily reset
        Finish(Save.SaveChanges(false));
        var actions = PlayerActions.All.Where(static action => action.Key != "claims mail").Select(static action => action.Value).ToArray();
        for (var round = 0; round < 20; round++)
        {
            // The set starts anew in each round, so falling back to a state from before the last
            // login counts as an error.
            var previousStates = new HashSet<string> { DescribePlayerState() };
            var remainingCalls = random.Next(4, 60);
            // With remainingCalls at 4, four calls get a random outcome and the fifth closes the
            // game, leaving the counter at -1, which ends the loop below. Next(-3, 3) yields -3 to
            // 2 and Max lifts the negatives to 0, so value 0 comes up in four of six draws, 1 and
            // 2 in one each.
            Server.ChooseOutcome = _ => remainingCalls-- > 0 ? (CallOutcome)Math.Max(random.Next(-3, 3), 0) : random.Next(2) == 0 ? CallOutcome.ClosedBeforeRequest : CallOutcome.ClosedBeforeResponse;
            while (remainingCalls >= 0)
            {
                Clock.Now += TimeSpan.FromSeconds(random.Next(30));
                var task = actions[random.Next(actions.Length)]();
                previousStates.Add(DescribePlayerState());
                HeadlessHost.RunUntil(() =>
                {
                    // States are recorded while the action runs, since an action with several
                    // steps may be saved between them.
                    previousStates.Add(DescribePlayerState());
                    return remainingCalls < 0 || task.IsCompleted;
                });
            }
            HeadlessHost.RunFrames(3);
            Server.ChooseOutcome = static _ => CallOutcome.Success;
            HeadlessHost.Reset();
            LogIn();
            Assert.Contains(DescribePlayerState(), previousStates);
            Finish(Save.SaveChanges(false));
            Assert.Equal(GetBalance(Gem), ServerData.Gems);
        }
    }

    /// <summary>
    /// Everything the player owns, as text. Without energy: playing a stage saves twice, and the first save only takes the
    /// energy.
    /// </summary>
    private static string DescribePlayerState() => string.Join('\n',
        [.. Save.Currency.Values.OrderBy(static it => it.key).Where(static it => it.key != Energy).Select(static it => $"{it.key}: {it.amount}"),
        Save.Equipments.ToJson(), Save.Character.ToJson(), Save.Stage.ToJson(), Save.Player.ToJson(),
        Save.Mission.ToJson(), Save.Quests.ToJson(), Save.Attendance.ToJson(), Save.WelcomeAttendance.ToJson(), Save.Event_growth.ToJson(), Save.Event_dungeon.ToJson()]);
}
