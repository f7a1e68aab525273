/*
 * Prepares a player and a battle for tests of game rules that need no scene. The constructor loads
 * the content and the player's data, creates the battle's saved data and builds the state from it;
 * RecreateState can be called again to replace that state.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

/// <summary>The saved data and the state of a battle in stage 41001, without its scene.</summary>
public sealed class BattleStateFixture : IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();

    public BattleStateFixture(int seed = 1)
    {
        HeadlessHost.Reset();
        Scenes.Register("nowhere", static () => { });
        GameContent.Load();
        ServerManager.Server = new InMemoryServer();
        HeadlessHost.RunUntilCompleted(Player.LoadServerData());
        // Seeding after loading keeps random draws made while loading out of the test's sequence.
        GlobalRandom.Seed(seed);
        IngameManager.s_startData = new GameInitData { StageKey = 41001, CharacterKeys = [30001, 30002] };
        IngamePlayer.Data.CreateNewData(41001);
        RecreateState();
    }

    /// <summary>Recreates the battle's state from its saved data, as after a restart.</summary>
    public void RecreateState()
    {
        // Game must be replaced first, since the Init calls below reach their parts through it.
        HVT.Game.Current = new Game_KillAll { CurStage = Table.Stage[41001] };
        Game.Character.Init();
        Game.Skill.Init();
        Game.Stage.Init();
        Game.Level.Init();
        Game.StageBuff.Init();
    }

    /// <summary>
    /// Read anew on each access, so it gives the new battle after RecreateState, while a stored
    /// reference keeps the old one.
    /// </summary>
    public HVT.Game Game => HVT.Game.Current;

    public IngameSkill Skill => Game.Skill;

    public static SkillInfo GetSkillInfo(int key) => Table.Skill[key];

    public void Learn(int key, int times = 1)
    {
        for (; times > 0; times--)
            Skill.LearnSkill(GetSkillInfo(key));
    }

    public void Dispose()
    {
        CompositionRoot.Reset();
        _folder.Dispose();
    }
}
