using Emberwatch.Engine;
using Emberwatch.Game.Tests.Battle;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>What the end of a battle writes to the player's save, even if the server fails or the game is closed.</summary>
public sealed class BattleEndTests : IDisposable
{
    private readonly Field _field = new();
    private readonly MemoryServer _stored = (MemoryServer)ServerManager.Server;

    private static bool HasRun => AppUtil.ExistBinaryFile(IngameData.FileName);

    public void Dispose() => _field.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_rewards_of_a_battle_are_kept_and_until_they_are_the_run_is(bool serverFails)
    {
        var server = new FaultyServer(_stored) { Fate = call => serverFails && call == "Save" ? Outcome.Refused : Outcome.Answered };
        ServerManager.Server = server;
        _field.Game.Stage.AddReward_Gold(120);
        _field.Game.Save();
        Assert.True(HasRun);
        var gold = Player.Currency.Get(CurrencyKey.Gold);
        _field.Game.EndGame(true, false);
        HeadlessHost.Run(1);
        Assert.Equal((true, serverFails), (Player.Currency.Get(CurrencyKey.Gold) >= gold + 120, HasRun));
        Assert.Equal(41001, Player.Stage.GetHighestClearedStageKey());

        gold = Player.Currency.Get(CurrencyKey.Gold);
        if (serverFails)
        {
            server.Fate = static _ => Outcome.Answered;
            HeadlessHost.Finish(Player.DbContext.SaveChanges(false));
        }
        HeadlessHost.Finish(Player.LoadServerData());
        Assert.False(HasRun);
        Assert.Equal((gold, 41001), (Player.Currency.Get(CurrencyKey.Gold), Player.Stage.GetHighestClearedStageKey()));
    }

    [Theory]
    [InlineData(Outcome.EndsBefore, true)]
    [InlineData(Outcome.EndsAfter, false)]
    public void A_run_that_was_paid_when_the_game_closed_is_not_offered_again(Outcome end, bool offered)
    {
        _field.Game.Stage.AddReward_Gold(120);
        _field.Game.Save();
        ServerManager.Server = new FaultyServer(_stored) { Fate = call => call == "Save" ? end : Outcome.Answered };
        _field.Game.EndGame(true, false);
        HeadlessHost.Run(1);
        Assert.True(HasRun);

        HeadlessHost.Begin();
        ServerManager.Server = _stored;
        HeadlessHost.Finish(Player.LoadServerData());
        Assert.Equal((offered, offered), (HasRun, IngamePlayer.DbContext is not null));
        Assert.Equal(offered ? 0 : 41001, Player.Stage.GetHighestClearedStageKey());
    }

    [Fact]
    public void The_loot_and_the_score_of_a_hunt_are_there_though_the_game_closed_over_the_ranking()
    {
        _field.Start(new GameInitData { StageKey = 42401, CharacterKeys = Player.Character.Party, BossSeasonId = Player.Challenge_BossRaid.SeasonOrNull(null)!.season_id });
        _field.Game.Stage.AddReward_Gold(120);
        ServerManager.Server = new FaultyServer(_stored) { Fate = static call => call == "Save" ? Outcome.Answered : Outcome.EndsBefore };
        _field.Game.EndGame(false, true);
        HeadlessHost.Run(1);
        var gold = Player.Currency.Get(CurrencyKey.Gold);

        HeadlessHost.Begin();
        ServerManager.Server = _stored;
        HeadlessHost.Finish(Player.LoadServerData());
        Assert.Equal(gold, Player.Currency.Get(CurrencyKey.Gold));
        Assert.True(Player.Challenge_BossRaid.HasWaitingScore);
        HeadlessHost.Finish(Player.Challenge_BossRaid.SendRequest_LoadRankData(false));
        Assert.Equal((1, false), (_stored.Ranks.Count, Player.Challenge_BossRaid.HasWaitingScore));
    }

    [Fact]
    public void Who_closes_the_game_over_the_fall_of_the_last_boss_has_won()
    {
        var run = (Game_Normal)_field.Game;
        IngamePlayer.Run.stage.bossIndex = run.bossData.Count - 1;
        _field.Start(new GameInitData { FromSavedData = true });
        run = (Game_Normal)_field.Game;
        run.Stage.AddReward_Gold(120);
        run.GetSpawnPosition(run.nextBossData);
        run.GenBoss(run.nextBossData, showWarning: false).Forget();
        run.CurBoss!.Dead();

        HeadlessHost.Begin();
        HeadlessHost.Finish(Player.LoadServerData());
        Assert.Equal(0, Player.Stage.GetHighestClearedStageKey());
        IngameScene.Register();
        _field.Start(new GameInitData { FromSavedData = true });
        HeadlessHost.Run(4);
        Assert.Equal((41001, false), (Player.Stage.GetHighestClearedStageKey(), HasRun));
        Assert.InRange(Player.Currency.Get(CurrencyKey.Gold), 300 + 120, long.MaxValue);
    }

    [Theory]
    [InlineData(42201, false)]
    [InlineData(42201, true)]
    [InlineData(42501, false)]
    public void The_prize_of_a_cave_or_vigil_is_paid_once_though_the_player_was_gone_before_the_result(int stage, bool isSentToTitle)
    {
        Scenes.Register(IntroSceneManager.SceneName, static () => { });
        _field.Start(new GameInitData { StageKey = stage, CharacterKeys = Player.Character.Party });
        Assert.False(RunCheck.CanResume(IngamePlayer.DbContext));
        _field.Game.Stage.AddReward_Gold(120);
        _field.Game.WaveController!.SetWaveTime(9999);
        _field.Game.KillAllMonsters();
        _field.Game.EndTime = 0;
        HeadlessHost.Run(1);
        Assert.Equal((true, false), (_field.Game.IsGameEnd, _field.Game.Win));
        if (isSentToTitle)
            GameManager.Instance.Restart();

        var gold = LogIn();
        Assert.True(RunCheck.CanResume(IngamePlayer.DbContext));
        _field.Start(new GameInitData { FromSavedData = true });
        HeadlessHost.Run(4);
        Assert.Equal((true, false), (_field.Game.Win, HasRun));
        var paid = Player.Currency.Get(CurrencyKey.Gold);
        Assert.InRange(paid, gold + 120, long.MaxValue);
        Assert.Equal((paid, false), (LogIn(), HasRun));
        Assert.Equal(stage == 42501 ? 1 : 0, Player.Challenge_Survival.CompletedStep);

        static long LogIn()
        {
            GameManager.DestroyInstance();
            HeadlessHost.Begin();
            HeadlessHost.Finish(GameManager.Instance.Initialize());
            return Player.Currency.Get(CurrencyKey.Gold);
        }
    }

    /// <summary>When a server call fails, the error popup lets the player return to the title.</summary>
    [Fact]
    public void A_run_that_could_not_end_waits_behind_the_title()
    {
        HVT.Game.StageEndData = null; // left over from another test
        Scenes.Register(IntroSceneManager.SceneName, static () => { });
        _field.Game.Stage.AddReward_Gold(120);
        _field.Game.Save();
        ServerManager.Server = new FaultyServer(_stored)
        {
            Fate = static call =>
            {
                if (call == "Save")
                    GameManager.Instance.Restart();
                return Outcome.Refused;
            },
        };
        _field.Game.EndGame(false, true);
        HeadlessHost.Run(1);
        Assert.Equal((IntroSceneManager.SceneName, true), (Scenes.Current, HasRun));
        Assert.Null(HVT.Game.StageEndData); // so the lobby shows no battle result
    }
}
