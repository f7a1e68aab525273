/*
 * Ends battles in a simulated game, interrupts them at chosen points, then logs in again and
 * compares gold, cleared stage and the battle file. Where a server call must fail, a FaultyServer
 * around the in-memory server picks the outcome by the call's name; Save is the call that stores
 * the rewards. HeadlessHost.Reset plays the closing of the game, and Player.LoadServerData or
 * GameManager.Initialize the next start. The in-memory server outlives the reset, so the login
 * finds what was stored before it.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Battle;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>What the end of a battle writes to the player's save, even if the server fails or the game is closed.</summary>
public sealed class BattleEndTests : IDisposable
{
    private readonly BattleFixture _battle = new();
    /// <summary>
    /// Field initializers run from top to bottom, so this reads the server in place once the
    /// fixture exists. Tests replace ServerManager.Server and need this reference to return to the
    /// same stored data.
    /// </summary>
    private readonly InMemoryServer _server = (InMemoryServer)ServerManager.Server;

    private static bool HasSavedBattle => AppUtil.ExistBinaryFile(IngameData.FileName);

    public void Dispose() => _battle.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_saved_battle_is_kept_until_its_rewards_are_stored(bool serverFails)
    {
        var server = new FaultyServer(_server) { ChooseOutcome = call => serverFails && call == "Save" ? CallOutcome.RequestLost : CallOutcome.Success };
        ServerManager.Server = server;
        _battle.Game.Stage.AddReward_Gold(120);
        _battle.Game.Save();
        Assert.True(HasSavedBattle);
        var gold = Player.Currency.Get(CurrencyKey.Gold);
        _battle.Game.EndGame(true, false);
        HeadlessHost.RunFor(1);
        // The gold counts on the client at once, even if the server fails, but the battle file
        // must then outlive the failed save. The check is a minimum because the end of the battle
        // may pay more than the 120.
        Assert.Equal((true, serverFails), (Player.Currency.Get(CurrencyKey.Gold) >= gold + 120, HasSavedBattle));
        Assert.Equal(41001, Player.Stage.GetHighestClearedStageKey());

        gold = Player.Currency.Get(CurrencyKey.Gold);
        if (serverFails)
        {
            server.ChooseOutcome = static _ => CallOutcome.Success;
            HeadlessHost.RunUntilCompleted(Player.DbContext.SaveChanges(false));
        }
        HeadlessHost.RunUntilCompleted(Player.LoadServerData());
        Assert.False(HasSavedBattle);
        // Equality instead of a minimum shows that the login neither loses the reward nor pays it
        // twice.
        Assert.Equal((gold, 41001), (Player.Currency.Get(CurrencyKey.Gold), Player.Stage.GetHighestClearedStageKey()));
    }

    [Theory]
    [InlineData(CallOutcome.ClosedBeforeRequest, true)]
    [InlineData(CallOutcome.ClosedBeforeResponse, false)]
    public void A_saved_battle_is_offered_again_only_if_its_rewards_were_not_stored(CallOutcome saveOutcome, bool isOfferedAgain)
    {
        _battle.Game.Stage.AddReward_Gold(120);
        _battle.Game.Save();
        ServerManager.Server = new FaultyServer(_server) { ChooseOutcome = call => call == "Save" ? saveOutcome : CallOutcome.Success };
        _battle.Game.EndGame(true, false);
        HeadlessHost.RunFor(1);
        // The client got no answer in either case, so the file must still be there. Only the next
        // login can find out whether the server has the rewards.
        Assert.True(HasSavedBattle);

        HeadlessHost.Reset();
        ServerManager.Server = _server;
        HeadlessHost.RunUntilCompleted(Player.LoadServerData());
        // With ClosedBeforeRequest the server never got the save, so the battle must come back.
        // With ClosedBeforeResponse the rewards are stored, and offering the battle again would
        // pay them twice.
        Assert.Equal((isOfferedAgain, isOfferedAgain), (HasSavedBattle, IngamePlayer.DbContext is not null));
        Assert.Equal(isOfferedAgain ? 0 : 41001, Player.Stage.GetHighestClearedStageKey());
    }

    [Fact]
    public void Rewards_and_score_of_a_boss_raid_are_kept_if_the_game_closes_while_sending_the_score()
    {
        _battle.Start(new GameInitData { StageKey = 42401, CharacterKeys = Player.Character.GetPartyHeroKeys(42401), BossSeasonId = Player.Challenge_BossRaid.GetSeasonOrNull(null)!.season_id });
        _battle.Game.Stage.AddReward_Gold(120);
        // The save goes through and the first call with another name closes the game, which leaves
        // the rewards stored but the score unsent.
        ServerManager.Server = new FaultyServer(_server) { ChooseOutcome = static call => call == "Save" ? CallOutcome.Success : CallOutcome.ClosedBeforeRequest };
        _battle.Game.EndGame(false, true);
        HeadlessHost.RunFor(1);
        var gold = Player.Currency.Get(CurrencyKey.Gold);

        HeadlessHost.Reset();
        ServerManager.Server = _server;
        HeadlessHost.RunUntilCompleted(Player.LoadServerData());
        Assert.Equal(gold, Player.Currency.Get(CurrencyKey.Gold));
        HeadlessHost.RunFor(1); // the login sends the score in the background
        Assert.Equal((1, false), (_server.RankingEntries.Count, Player.Challenge_BossRaid.HasUnsentScore));
    }

    [Fact]
    public void Closing_the_game_while_the_last_boss_dies_counts_as_a_victory()
    {
        var run = (Game_Normal)_battle.Game;
        // Moves the saved run to its last boss. This must happen before Start, which resumes from
        // the saved data.
        IngamePlayer.CurrentRun.stage.bossIndex = run.bossData.Count - 1;
        _battle.Start(new GameInitData { FromSavedData = true });
        run = (Game_Normal)_battle.Game;
        run.Stage.AddReward_Gold(120);
        run.GetSpawnPosition(run.nextBossData);
        run.GenBoss(run.nextBossData, showWarning: false).Forget();
        // GenBoss isn't awaited, so CurBoss must be set by the time it returns. The test runs no
        // frames between the death and the reset, so the victory has to come from resuming the
        // saved battle.
        run.CurBoss!.Dead();

        HeadlessHost.Reset();
        HeadlessHost.RunUntilCompleted(Player.LoadServerData());
        Assert.Equal(0, Player.Stage.GetHighestClearedStageKey());
        IngameScene.Register();
        _battle.Start(new GameInitData { FromSavedData = true });
        HeadlessHost.RunFor(4);
        Assert.Equal((41001, false), (Player.Stage.GetHighestClearedStageKey(), HasSavedBattle));
        Assert.InRange(Player.Currency.Get(CurrencyKey.Gold), 300 + 120, long.MaxValue);
    }

    [Theory]
    [InlineData(42201, false)] // dungeon
    [InlineData(42201, true)]
    [InlineData(42501, false)] // survival
    public void The_reward_of_a_dungeon_or_survival_battle_is_paid_once_even_if_the_player_left_before_the_result(int stage, bool isSentToTitle)
    {
        Scenes.Register(IntroSceneManager.SceneName, static () => { });
        _battle.Start(new GameInitData { StageKey = stage, CharacterKeys = Player.Character.GetPartyHeroKeys(stage) });
        // A battle of these stages can't be resumed while it is running. Once it has ended, the
        // same check must return true, or the reward could no longer be paid.
        Assert.False(RunValidator.CanResume(IngamePlayer.DbContext));
        _battle.Game.Stage.AddReward_Gold(120);
        _battle.Game.WaveController!.SetWaveTime(9999);
        _battle.Game.KillAllMonsters();
        _battle.Game.EndTime = 0;
        HeadlessHost.RunFor(1);
        Assert.Equal((true, false), (_battle.Game.IsGameEnd, _battle.Game.Win));
        if (isSentToTitle)
            GameManager.Instance.Restart();

        var gold = LogIn();
        Assert.True(RunValidator.CanResume(IngamePlayer.DbContext));
        _battle.Start(new GameInitData { FromSavedData = true });
        HeadlessHost.RunFor(4);
        Assert.Equal((true, false), (_battle.Game.Win, HasSavedBattle));
        var paid = Player.Currency.Get(CurrencyKey.Gold);
        Assert.InRange(paid, gold + 120, long.MaxValue);
        // Tuple elements are evaluated from left to right, so HasSavedBattle is read after this
        // further login. The unchanged total shows that the reward isn't paid again.
        Assert.Equal((paid, false), (LogIn(), HasSavedBattle));
        Assert.Equal(stage == 42501 ? 1 : 0, Player.Challenge_Survival.CompletedStep);

        static long LogIn()
        {
            GameManager.DestroyInstance();
            HeadlessHost.Reset();
            HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize());
            return Player.Currency.Get(CurrencyKey.Gold);
        }
    }

    /// <summary>When a server call fails, the error popup lets the player return to the title.</summary>
    [Fact]
    public void A_battle_whose_end_could_not_be_stored_stays_saved_after_returning_to_the_title()
    {
        Scenes.Register(IntroSceneManager.SceneName, static () => { });
        _battle.Game.Stage.AddReward_Gold(120);
        _battle.Game.Save();
        ServerManager.Server = new FaultyServer(_server)
        {
            ChooseOutcome = static call =>
            {
                // Restart runs inside the server call, so the player is already leaving for the
                // title while EndGame waits for the answer. The call is then lost, and whatever
                // continues after it must keep the battle file.
                if (call == "Save")
                    GameManager.Instance.Restart();
                return CallOutcome.RequestLost;
            },
        };
        _battle.Game.EndGame(false, true);
        HeadlessHost.RunFor(1);
        Assert.Equal((IntroSceneManager.SceneName, true), (Scenes.Current, HasSavedBattle));
        Assert.Null(HVT.Game.StageEndData); // so the lobby shows no battle result
    }
}
