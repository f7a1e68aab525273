/*
 * Plays 16 identical battles in one process and checks that neither the engine's static lists nor
 * the managed heap keep growing. Each round starts a battle, lets an AutoPlayer play it for 20
 * seconds and leaves for the Outgame scene. Counts taken after battle 6 are the baseline for those
 * after the last one.
 */
using System.Collections;
using System.Reflection;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class ManyBattlesTests : IDisposable
{
    private readonly BattleFixture _battle = new();

    public void Dispose() => _battle.Dispose();

    [Fact]
    public void Many_battles_in_a_row_leak_nothing()
    {
        OutgameManager.Register();
        IngameUiController.Register();
        var (entries, heap) = (new List<string>(), 0L);
        for (var battle = 1; battle <= 16; battle++)
        {
            GlobalRandom.Seed(1); // the same battle each time, so that no new assets are loaded
            var before = _battle.Game;
            _battle.Start(new GameInitData { StageKey = 41001, CharacterKeys = [30001, 30002] });
            Assert.False(before == _battle.Game, $"Battle {battle} did not start.\n{string.Join('\n', _battle.Errors.Lines)}");
            _ = new AutoPlayer(_battle.Game);
            // With a million health the hero outlasts the 20 seconds, so no round is cut short by
            // a defeat.
            _battle.Hero.MaxHp = _battle.Hero.Hp = 1_000_000;
            foreach (var skill in new[] { 60001, 60004 })
                _battle.Game.Skill.LearnSkill(Table.Skill[skill]);
            HeadlessHost.RunFor(20);
            // Effects that are still active when the battle ends.
            foreach (var monster in _battle.Game.allMonsters)
                AilmentInvoker.AddAilment<Poison>(monster, new(0, 1, 10, _battle.Hero));
            // Drops whatever time scale the battle left behind, so each scene change starts at
            // normal speed.
            Time.Scale = 1;
            HeadlessHost.RunUntilCompleted(GameManager.Instance.ChangeScene(ESceneName.Outgame));
            HeadlessHost.RunFor(3);
            // Caches fill during the first battles, so measuring earlier would report them as
            // leaks.
            if (battle == 6)
                (entries, heap) = (GetStaticListCounts(), GC.GetTotalMemory(true));
        }
        // Empty lists are left out, so one that was empty at battle 6 and isn't now appears as an
        // extra line.
        Assert.Equal(entries, GetStaticListCounts());
        // Passing true collects garbage before measuring; 10% of growth is tolerated.
        Assert.InRange(GC.GetTotalMemory(true), 0, heap * 1.1);
    }

    /// <summary>The number of entries in each static list of the engine.</summary>
    private static List<string> GetStaticListCounts() =>
    [
        .. from type in typeof(GameLoop).Assembly.GetTypes()
           where !type.ContainsGenericParameters
           from field in type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic)
           let value = field.GetValue(null)
           let count = value is IList and not Array ? ((IList)value).Count : field.Name == "s_visualCount" ? (int)value : 0
           where count > 0
           select $"{type.Name}.{field.Name}: {count}",
    ];
}
