/*
 * Sets up everything a battle's logic needs without loading its scene: project data, an in-memory
 * server, player data in a temporary folder and a new saved run. The constructor fills the static
 * state of the game, and Dispose clears it again before the folder goes.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

/// <summary>The saved data and the state of a battle in stage 41001, without its scene.</summary>
public sealed class Run : IDisposable
{
    private readonly PlayerFolder _folder = new();

    public Run(int seed = 1)
    {
        HeadlessHost.Begin();
        Scenes.Register("nowhere", static () => { });
        Project.Load();
        ServerManager.Server = new MemoryServer();
        HeadlessHost.Finish(Player.LoadServerData());
        // Seeded before the run is created, so that random choices repeat from one test to the
        // next.
        GlobalRandom.Seed(seed);
        IngameManager.s_startData = new GameInitData { StageKey = 41001, CharacterKeys = [30001, 30002] };
        IngamePlayer.Data.CreateNewData(41001);
        Begin();
    }

    /// <summary>Recreates the battle's state from its saved data, as after a restart.</summary>
    public void Begin()
    {
        // Has to come first, because the Init calls below reach their parts through
        // HVT.Game.Current.
        HVT.Game.Current = new Game_KillAll { CurStage = Table.Stage[41001] };
        Game.Character.Init();
        Game.Skill.Init();
        Game.Stage.Init();
        Game.Level.Init();
        Game.StageBuff.Init();
    }

    public HVT.Game Game => HVT.Game.Current;

    public IngameSkill Skill => Game.Skill;

    public static SkillInfo Info(int key) => Table.Skill[key];

    public void Learn(int key, int times = 1)
    {
        for (; times > 0; times--)
            Skill.LearnSkill(Info(key));
    }

    public void Dispose()
    {
        IngamePlayer.DbContext = null;
        IngameManager.s_startData = null;
        HVT.Game.Current = null!;
        _folder.Dispose();
    }
}
