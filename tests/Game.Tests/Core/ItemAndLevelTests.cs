namespace Emberwatch.Game.Tests.Core;

public class ItemAndLevelTests
{
    [Fact]
    public void Merged_rewards_keep_equipment_apart_and_sum_the_rest()
    {
        List<ItemData> items =
        [
            new(100001, 5), new(80001, 1, EItemType.Equip), new(100001, 3), new(2, 1, EItemType.Ingame),
            new(80001, 1, EItemType.Equip), new(2, 4, EItemType.Currency),
        ];
        items.Merge();
        Assert.Equal(
        [
            new(80001, 1, EItemType.Equip), new(80001, 1, EItemType.Equip), new(100001, 8), new(2, 5, EItemType.Ingame),
        ], items);
    }

    [Theory]
    [InlineData(-1, 1, 50, 100, 2, 50)]
    [InlineData(-1, 1, 50, 300, 3, 50)]
    [InlineData(-1, 1, 0, 600, 3, 300)] // at the maximum level, experience accumulates
    [InlineData(-1, 3, 300, 50, 3, 350)]
    [InlineData(-1, 1, 99, 0, 1, 99)]
    [InlineData(-1, 1, 100, 0, 2, 0)]
    [InlineData(2, 1, 0, 1000, 2, 900)]
    public void Experience_becomes_levels(int maxLevel, int level, long exp, long added, int newLevel, long left) =>
        Assert.Equal((newLevel, left), new LevelSystem([100, 200, 300], maxLevel).AddExp((level, exp), added));

    [Fact]
    public void No_experience_leads_beyond_the_highest_level()
    {
        var levels = new LevelSystem([100, 200, 300]);
        Assert.Equal((300, -1), (levels.GetExpToLevelUp(3), levels.GetExpToLevelUp(4)));
    }
}
