/*
 * Checks how drops are created, attracted and collected, and what they give, in a running battle.
 * Drop places an item relative to the hero; the test then lets the battle run or forces the
 * pickup, and reads the effect from the level, the stage or the hero. Items still lying around are
 * in the static list _allPickups.
 */
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class DropTests : IDisposable
{
    private const int Gem = 110001, Coins = 110002, Potion = 110005;

    private readonly BattleFixture _battle = new();

    private HVT.Game Game => _battle.Game;

    public void Dispose() => _battle.Dispose();

    private IngamePickUpObject Drop(int item, Vector2 offset) =>
        (IngamePickUpObject)Game.CreateIngameObject(Table.Item[item], _battle.Hero.Position + offset);

    [Fact]
    public void Nearby_drops_fly_to_the_hero_and_are_collected()
    {
        var (gem, coins) = (Drop(Gem, new Vector2(1, 0)), Drop(Coins, new Vector2(4, 0)));
        HeadlessHost.RunFor(0.1f);
        // The gem at distance 1 is already flying and can't be picked up again, while the coins at
        // distance 4 still wait.
        Assert.Equal((false, true), (gem.enablePickUp, coins.enablePickUp));
        // A second hit during the flight must not count, so the experience below is that of a
        // single gem.
        gem.OnHit();
        HeadlessHost.RunFor(0.9f);
        Assert.Equal((Table.Item[Gem].item_amount, 0L), (Game.Level.Exp, Game.Stage.RewardGold));
        Assert.Equal([coins], IngamePickUpObject._allPickups);
    }

    [Fact]
    public void A_magnet_collects_all_drops_except_potions()
    {
        Drop(Coins, new Vector2(30, 0));
        var potion = Drop(Potion, new Vector2(0, 30));
        Drop(Table.Item.Values.First(it => it.ingame_resource == "Pickup/magnet").key_number, Vector2.Zero).ForcePickUp();
        // Even a drop 100 units away flies for only 1.45 seconds, so this is enough for the coins
        // at 30.
        HeadlessHost.RunFor(2.5f);
        Assert.Equal(Table.Item[Coins].item_amount, Game.Stage.RewardGold);
        Assert.Equal([potion], IngamePickUpObject._allPickups);
    }

    [Fact]
    public void A_potion_heals_a_third()
    {
        var hero = _battle.Hero;
        // Losing half leaves room for the whole third; a smaller wound would cut the healing off
        // at full health.
        hero.TakeDamage(hero.MaxHp / 2);
        var left = hero.Hp;
        Drop(Potion, Vector2.Zero).ForcePickUp();
        Assert.Equal(left + hero.MaxHp * 0.33f, hero.Hp, 1f);
        Assert.Equal(hero.Hp, hero.Cache.Hp);
    }

    [Fact]
    public void Stage_rules_can_disable_experience_and_gold_drops()
    {
        // The rows use a key of their own, which is removed again because the table is shared.
        // With experience and gold switched off, the potion is the one drop that remains.
        Table.ItemDrop[-1] = [Row(Gem, 10000), Row(Coins, 10000), Row(Potion, 10000), Row(Coins, 0)];
        (Game.DropExpObject, Game.EnableGoldSystem) = (false, false);
        var dropped = Game.DropIngameObject(-1, Vector2.Zero);
        // The expected place is that of index 2, which is also the potion's index in the list.
        Assert.Equal(PositionGetter_RandomPoint.CalcHexPosition(2) * 0.6f, Assert.Single(dropped).Object.Position);
        Table.ItemDrop.Remove(-1);

        static ItemDropInfo Row(int reward, int percent) => new() { reward = reward, drop_type = "seperate_percent", percent = percent };
    }

    /// <param name="guardianDied">After the guardian's death, monsters only spawn in the boss room, but chests still spawn near the hero.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_chest_spawns_near_the_hero_after_a_number_of_kills(bool guardianDied)
    {
        if (guardianDied)
        {
            // The guardian has to be created before it can die; CanSpawn then confirms that
            // monsters are barred from the hero's position.
            var game = (Game_Normal)Game;
            game.GenGuardian(game.nextBossData);
            game.CurBoss!.Dead();
            Assert.False(game.CanSpawn(_battle.Hero.Position));
        }
        for (var kills = Table.Const.stage_box_kill_count; kills > 0; kills--)
            Game.AddRuinKillCount();
        var chest = Scenes.Find<IngameItem_Ruin>()!;
        // The small allowance at the lower bound absorbs rounding in the distance.
        Assert.InRange(Vector2.Distance(chest.Position, _battle.Hero.Position), Table.Const.stage_box_range_min - 0.01f, Table.Const.stage_box_range_max);
        // One point of damage breaks the chest, which disappears and leaves pickups behind.
        chest.TakeDamage(1);
        Assert.Null(Scenes.Find<IngameItem_Ruin>());
        Assert.NotEmpty(IngamePickUpObject._allPickups);
    }

    /// <summary>
    /// Time grows far more slowly than distance: 5 units take 0.45 seconds, about 11 units a
    /// second, and 100 units take 1.45 seconds, about 69 a second.
    /// </summary>
    [Theory]
    [InlineData(5, 0.45f)]
    [InlineData(20, 1.05f)]
    [InlineData(100, 1.45f)]
    public void Distant_drops_fly_faster(float distance, float seconds) => Assert.Equal(seconds, IngamePickUpObject.GetFlightTime(distance), 4);
}
