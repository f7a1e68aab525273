using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.BattleUi;

/// <summary>The stage starts with a choice of stage buffs and with ten skill points.</summary>
public sealed class OpeningTests() : Screened(42211)
{
    [Fact]
    public void The_omens_come_first_and_the_cards_wait_their_turn()
    {
        Assert.Equal(10, Run.Skill.Point);
        Assert.False(IsOpen<Canvas_SelectSkill>());
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_StageBuff>, 2));
        HeadlessHost.Run(1);
        Assert.False(IsOpen<Canvas_SelectSkill>());
        Press(Key.Z);
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_SelectSkill>, 2));
        Assert.Equal(10, Run.Skill.Point);
    }
}
