using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class DropTests : IDisposable
{
    private const int Gem = 110001, Coins = 110002, Potion = 110005;

    private readonly Field _field = new();

    private HVT.Game Game => _field.Game;

    public void Dispose() => _field.Dispose();

    private IngamePickUpObject Drop(int item, Vector2 away) =>
        (IngamePickUpObject)Game.CreateIngameObject(Table.Item[item], _field.Hero.Position + away);

    [Fact]
    public void What_lies_near_jumps_back_flies_over_and_counts()
    {
        var (gem, coins) = (Drop(Gem, new Vector2(1, 0)), Drop(Coins, new Vector2(4, 0)));
        HeadlessHost.Run(0.1f);
        Assert.Equal((false, true), (gem.enablePickUp, coins.enablePickUp));
        gem.OnHit();
        HeadlessHost.Run(0.9f);
        Assert.Equal((Table.Item[Gem].item_amount, 0L), (Game.Level.Exp, Game.Stage.RewardGold));
        Assert.Equal([coins], IngamePickUpObject._allPickups);
    }

    [Fact]
    public void A_magnet_brings_everything_that_wants_to_come()
    {
        Drop(Coins, new Vector2(30, 0));
        var potion = Drop(Potion, new Vector2(0, 30));
        Drop(Table.Item.Values.First(it => it.ingame_resource == "Pickup/magnet").key_number, Vector2.Zero).ForcePickUp();
        HeadlessHost.Run(2.5f);
        Assert.Equal(Table.Item[Coins].item_amount, Game.Stage.RewardGold);
        Assert.Equal([potion], IngamePickUpObject._allPickups);
    }

    [Fact]
    public void A_potion_heals_a_third()
    {
        var hero = _field.Hero;
        hero.TakeDamage(hero.MaxHp / 2);
        var left = hero.Hp;
        Drop(Potion, Vector2.Zero).ForcePickUp();
        Assert.Equal(left + (int)(Table.Const.ingame_potion_heal_rate.ToRate() * hero.MaxHp), hero.Hp);
        Assert.Equal(hero.Hp, hero.Cache.Hp);
    }

    [Fact]
    public void Rules_of_the_stage_keep_gems_and_gold_away()
    {
        Table.ItemDrop[-1] = [Row(Gem, 10000), Row(Coins, 10000), Row(Potion, 10000), Row(Coins, 0)];
        (Game.DropExpObject, Game.EnableGoldSystem) = (false, false);
        var dropped = Game.DropIngameObject(-1, Vector2.Zero);
        Assert.Equal(PositionGetter_RandomPoint.CalcHexPosition(2) * 0.6f, Assert.Single(dropped).Object.Position);
        Table.ItemDrop.Remove(-1);

        static ItemDropInfo Row(int reward, int percent) => new() { reward = reward, drop_type = "seperate_percent", percent = percent };
    }

    /// <summary>
    /// Also between the death of a guardian and the arrival of its boss, when monsters spawn only in the boss room.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Every_so_many_kills_a_chest_stands_near_the_hero(bool guardianFell)
    {
        if (guardianFell)
        {
            var walk = (Game_Normal)Game;
            walk.GenGuardian(walk.nextBossData);
            walk.CurBoss!.Dead();
            Assert.False(walk.CanSpawn(_field.Hero.Position));
        }
        for (var kills = Table.Const.stage_box_kill_count; kills > 0; kills--)
            Game.AddRuinKillCount();
        var chest = Scenes.Find<IngameItem_Ruin>()!;
        Assert.InRange(Vector2.Distance(chest.Position, _field.Hero.Position), Table.Const.stage_box_range_min - 0.01f, Table.Const.stage_box_range_max);
        chest.TakeDamage(1);
        Assert.Null(Scenes.Find<IngameItem_Ruin>());
        Assert.NotEmpty(IngamePickUpObject._allPickups);
    }

    [Theory]
    [InlineData(5, 0.45f)]
    [InlineData(20, 1.05f)]
    [InlineData(100, 1.45f)]
    public void Far_things_fly_faster(float distance, float seconds) => Assert.Equal(seconds, IngamePickUpObject.FlightTime(distance), 4);
}
