using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.BattleUi;

/// <summary>The stage starts with a choice of stage buffs and with ten skill points.</summary>
public sealed class BattleStartTests() : BattleUiTestBase(42211)
{
    [Fact]
    public void Stage_buffs_are_chosen_before_the_skill_cards_open()
    {
        Assert.Equal(10, Game.Skill.Point);
        Assert.False(IsOpen<Canvas_SelectSkill>());
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_StageBuff>, 2));
        HeadlessHost.RunFor(1);
        Assert.False(IsOpen<Canvas_SelectSkill>());
        Press(Key.Z);
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_SelectSkill>, 2));
        Assert.Equal(10, Game.Skill.Point);
    }
}
