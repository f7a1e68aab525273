using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.BattleUi;

public sealed class ReviveTests : BattleUiTestBase
{
    private static Canvas_Revive View => UiManager.Get<Canvas_Revive>();

    private void KillHero()
    {
        Hero.Dead();
        Assert.True(HeadlessHost.RunUntil(static () => View.State == EUiState.Appeared, 2));
        foreach (var button in (ButtonBase[])[View.btnRevive, View.btnAd, View.btnClose])
            Tap(button); // ignored: the player may still be steering
        Assert.Equal((true, false), (Hero.IsDead, Game.IsGameEnd));
        HeadlessHost.RunFor(0.3f);
    }

    [Fact]
    public void When_the_revive_countdown_ends_the_battle_is_lost()
    {
        KillHero();
        Assert.Equal((0, "9"), (Time.Scale, View.textDesc.text));
        HeadlessHost.RunFor(5);
        Assert.Equal("4", View.textDesc.text);
        Assert.False(Game.IsGameEnd);
        HeadlessHost.RunFor(5.2f);
        Assert.Equal((true, false), (Game.IsGameEnd, Game.Win));
        Assert.False(View.IsActive);
        HeadlessHost.RunFor(1);
        Assert.True(IsOpen<Canvas_IngameEnd_Fail>());
    }

    [Fact]
    public void A_revive_is_paid_once_and_not_offered_after_the_last_one()
    {
        // The save never completes, and the revive must not wait for it.
        ServerManager.Server = new FaultyServer(ServerManager.Server) { ChooseOutcome = static _ => CallOutcome.ClosedBeforeRequest };
        var gems = Player.Currency.Get(100002);
        KillHero();
        Tap(View.btnRevive);
        View.OnClick_Revive().Forget();
        View.OnClick_Close();
        HeadlessHost.RunFor(0.5f);
        Assert.Equal(gems - Table.Const.player_revive_gem, Player.Currency.Get(100002));
        Assert.Equal((false, false, 1), (Hero.IsDead, Game.IsGameEnd, Time.Scale));

        KillHero();
        Tap(View.btnAd);
        Assert.True(HeadlessHost.RunUntil(static () => Time.Scale > 0, 0.5f));
        Assert.Equal((false, false), (Hero.IsDead, View.Object.Active));

        Hero.Dead();
        HeadlessHost.RunFor(3);
        Assert.Equal((false, true), (View.IsActive, Game.IsGameEnd));
    }

    /// <summary>
    /// A boss can't be pushed away. At double speed, the battle also runs faster while the revive screen closes.
    /// </summary>
    [Fact]
    public void A_hero_revived_inside_a_boss_is_invulnerable_long_enough_to_leave()
    {
        IngameManager.Instance.SetGameSpeed(EGameSpeed.x2);
        var boss = Game.SpawnMonster(53112, 1);
        boss.SetPosition(Hero.Position);
        KillHero();
        Tap(View.btnRevive);
        Assert.True(HeadlessHost.RunUntil(static () => !View.Object.Active, 2));
        Assert.False(boss.IsPlayerInMeleeAttackRange());
        var health = Hero.Hp;
        HeadlessHost.RunFor(2.3f);
        Hero.TakeDamage(1);
        Assert.Equal(health, Hero.Hp);
        HeadlessHost.RunFor(0.3f);
        Hero.TakeDamage(1);
        Assert.True(Hero.Hp < health);
    }

    [Fact]
    public void Closing_the_game_while_the_hero_is_dead_doesnt_revive_him()
    {
        Hero.TakeDamage(Hero.Hp);
        Game.Save();
        HeadlessHost.RunUntilCompleted(GameManager.Instance.ChangeScene(ESceneName.Outgame));
        HeadlessHost.RunUntilCompleted(IngamePlayer.Data.Load());
        Battle.Start(new GameInitData { FromSavedData = true });
        Assert.True(Hero.IsDead);
        Assert.True(HeadlessHost.RunUntil(static () => View.State == EUiState.Appeared, 2));
    }

    [Fact]
    public void No_revive_is_offered_after_the_battle_was_won()
    {
        Hero.Dead();
        Game.EndGameAfterTime(true, 3).Forget();
        HeadlessHost.RunFor(2);
        Assert.Equal((false, false), (View.IsActive, Hero.IsDead));
    }
}
