using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class StageTests
{
    [Fact]
    public void Waves_come_and_the_hero_walks()
    {
        using var field = new Field();
        var start = field.Hero.Position;
        Assert.Equal(field.Game.CurrentMap.GetPosition(EMapPosition.PlayerStartPosition), start);
        field.Game.m_PlayerInputController = new AutoPlayer(field.Game);
        HeadlessHost.Run(20);
        Assert.True(Vector2.Distance(start, field.Hero.Position) > 2);
        Assert.True(field.Game.allMonsters.Count > 10, $"{field.Game.allMonsters.Count}");
        Assert.Empty(field.Errors.Lines);
    }
}
