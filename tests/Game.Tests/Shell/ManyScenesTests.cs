using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Shell;

public sealed class ManyScenesTests : Home
{
    private const int Rounds = 33; // with three scenes each

    private readonly List<WeakReference> _gone = [];

    [Fact]
    public void A_hundred_changes_between_title_lobby_and_battle_leave_nothing_behind()
    {
        // Otherwise the test runner waits for work that other threads post after the last frame.
        MainThread.Claim();
        WholeGame.Assemble();
        GameManager.DestroyInstance();
        try
        {
            Scenes.Load(IntroSceneManager.SceneName);
            // The first rounds still preload templates.
            for (var i = 0; i < Rounds / 3; i++)
                Round();
            var (objects, memory) = (Count(), GC.GetTotalMemory(forceFullCollection: true));
            for (var i = Rounds / 3; i < Rounds; i++)
                Round();
            Assert.Equal(objects, Count());
            Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - memory, long.MinValue, 8 << 20);
            // The last battle, lobby and login may still be referenced.
            Assert.InRange(_gone.Count(static it => it.IsAlive), 0, 4);
            Assert.Empty(Logged);
        }
        finally
        {
            WholeGame.TakeApart();
        }
    }

    /// <summary>From the title to the lobby, into a battle, and back to the title.</summary>
    private void Round()
    {
        Wait(static () => GameManager.Instance.IsInitialized);
        Enter(ESceneName.Outgame);
        Wait(static () => Scenes.Find<Canvas_Bottom>() is { CurSlot: not null });
        _gone.Add(new WeakReference(OutgameManager.Instance));
        _gone.Add(new WeakReference(Player.Currency));
        IngameManager.s_startData = null;
        Enter(ESceneName.Ingame);
        Wait(static () => IngameManager.Instance.Initialized);
        HeadlessHost.Run(0.5f);
        _gone.Add(new WeakReference(HVT.Game.Current));
        IngamePlayer.Data.RemoveData();
        GameManager.Instance.Restart();
        HeadlessHost.Run(0.5f);
    }

    private static void Enter(ESceneName scene) => Finish(GameManager.Instance.ChangeScene(scene));

    private static void Wait(Func<bool> condition) => Assert.True(HeadlessHost.RunUntil(condition, atMost: 20));

    /// <summary>The number of objects that survive scene changes.</summary>
    private static int Count()
    {
        var all = new List<SceneObject>();
        Add(UiManager.StaticRoot.Object);
        return all.Count + Scenes.Roots.Count;

        void Add(SceneObject it)
        {
            all.Add(it);
            foreach (var child in it.Children)
                Add(child);
        }
    }
}
