using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.BattleUi;

public sealed class ReviveTests : Screened
{
    private static Canvas_Revive View => UiManager.Get<Canvas_Revive>();

    private void Fall()
    {
        Hero.Dead();
        Assert.True(HeadlessHost.RunUntil(static () => View.State == EUiState.Appeared, 2));
        foreach (var button in (ButtonBase[])[View.btnRevive, View.btnAd, View.btnClose])
            Tap(button); // ignored: the player may still be steering
        Assert.Equal((true, false), (Hero.IsDead, Run.IsGameEnd));
        HeadlessHost.Run(0.3f);
    }

    [Fact]
    public void The_seconds_run_out_in_real_time_and_the_run_is_lost()
    {
        Fall();
        Assert.Equal((0, "9"), (Time.Scale, View.textDesc.text));
        HeadlessHost.Run(5);
        Assert.Equal("4", View.textDesc.text);
        Assert.False(Run.IsGameEnd);
        HeadlessHost.Run(5.2f);
        Assert.Equal((true, false), (Run.IsGameEnd, Run.Win));
        Assert.False(View.IsActive);
        HeadlessHost.Run(1);
        Assert.True(IsOpen<Canvas_IngameEnd_Fail>());
    }

    [Fact]
    public void Getting_up_is_paid_once_and_the_offer_ends_with_the_last_revive()
    {
        // The save never completes, and the revive must not wait for it.
        ServerManager.Server = new FaultyServer(ServerManager.Server) { Fate = static _ => Outcome.EndsBefore };
        var gems = Player.Currency.Get(100002);
        Fall();
        Tap(View.btnRevive);
        View.OnClick_Revive().Forget();
        View.OnClick_Close();
        HeadlessHost.Run(0.5f);
        Assert.Equal(gems - Table.Const.player_revive_gem, Player.Currency.Get(100002));
        Assert.Equal((false, false, 1), (Hero.IsDead, Run.IsGameEnd, Time.Scale));

        Fall();
        Tap(View.btnAd);
        Assert.True(HeadlessHost.RunUntil(static () => Time.Scale > 0, 0.5f));
        Assert.Equal((false, false), (Hero.IsDead, View.Object.Active));

        Hero.Dead();
        HeadlessHost.Run(3);
        Assert.Equal((false, true), (View.IsActive, Run.IsGameEnd));
    }

    /// <summary>
    /// A boss can't be pushed away. At double speed, the battle also runs faster while the revive screen closes.
    /// </summary>
    [Fact]
    public void Who_gets_up_inside_a_boss_has_time_to_leave()
    {
        IngameManager.Instance.SetGameSpeed(EGameSpeed.x2);
        var boss = Run.SpawnMonster(53112, 1);
        boss.SetPosition(Hero.Position);
        Fall();
        Tap(View.btnRevive);
        Assert.True(HeadlessHost.RunUntil(static () => !View.Object.Active, 2));
        Assert.False(boss.IsPlayerInMeleeAttackRange());
        var health = Hero.Hp;
        HeadlessHost.Run(2.3f);
        Hero.TakeDamage(1);
        Assert.Equal(health, Hero.Hp);
        HeadlessHost.Run(0.3f);
        Hero.TakeDamage(1);
        Assert.True(Hero.Hp < health);
    }

    [Fact]
    public void Closing_the_game_over_a_fallen_hero_does_not_get_him_up()
    {
        Hero.TakeDamage(Hero.Hp);
        Run.Save();
        HeadlessHost.Finish(GameManager.Instance.ChangeScene(ESceneName.Outgame));
        HeadlessHost.Finish(IngamePlayer.Data.Load());
        Field.Start(new GameInitData { FromSavedData = true });
        Assert.True(Hero.IsDead);
        Assert.True(HeadlessHost.RunUntil(static () => View.State == EUiState.Appeared, 2));
    }

    [Fact]
    public void Nobody_is_asked_to_get_up_from_a_fight_that_is_won()
    {
        Hero.Dead();
        Run.EndGameAfterTime(true, 3).Forget();
        HeadlessHost.Run(2);
        Assert.False(View.IsActive);
    }
}
