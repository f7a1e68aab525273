using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Shell;

public sealed class ManyScenesTests : PlayerTestBase
{
    private const int RoundCount = 33; // with three scenes each

    private readonly List<WeakReference> _references = [];

    [Fact]
    public void A_hundred_scene_changes_leak_nothing()
    {
        // Otherwise the test runner waits for work that other threads post after the last frame.
        MainThread.UseCurrentThread();
        CompositionRoot.Install();
        GameManager.DestroyInstance();
        try
        {
            Scenes.Load(IntroSceneManager.SceneName);
            // The first rounds still preload templates.
            for (var i = 0; i < RoundCount / 3; i++)
                PlayRound();
            var (objects, memory) = (CountPersistentObjects(), GC.GetTotalMemory(forceFullCollection: true));
            for (var i = RoundCount / 3; i < RoundCount; i++)
                PlayRound();
            Assert.Equal(objects, CountPersistentObjects());
            Assert.InRange(GC.GetTotalMemory(forceFullCollection: true) - memory, long.MinValue, 8 << 20);
            // The last battle, lobby and login may still be referenced.
            Assert.InRange(_references.Count(static it => it.IsAlive), 0, 4);
            Assert.Empty(LogLines);
        }
        finally
        {
            CompositionRoot.Reset();
        }
    }

    /// <summary>From the title to the lobby, into a battle, and back to the title.</summary>
    private void PlayRound()
    {
        WaitUntil(static () => GameManager.Instance.IsInitialized);
        ChangeScene(ESceneName.Outgame);
        WaitUntil(static () => Scenes.Find<Canvas_Bottom>() is { CurSlot: not null });
        _references.Add(new WeakReference(OutgameManager.Instance));
        _references.Add(new WeakReference(Player.Currency));
        IngameManager.s_startData = null;
        ChangeScene(ESceneName.Ingame);
        WaitUntil(static () => IngameManager.Instance.Initialized);
        HeadlessHost.RunFor(0.5f);
        _references.Add(new WeakReference(HVT.Game.Current));
        IngamePlayer.Data.RemoveData();
        GameManager.Instance.Restart();
        HeadlessHost.RunFor(0.5f);
    }

    private static void ChangeScene(ESceneName scene) => Finish(GameManager.Instance.ChangeScene(scene));

    private static void WaitUntil(Func<bool> condition) => Assert.True(HeadlessHost.RunUntil(condition, timeout: 20));

    /// <summary>The number of objects that survive scene changes.</summary>
    private static int CountPersistentObjects()
    {
        var all = new List<SceneObject>();
        Add(UiManager.StaticRoot.Object);
        return all.Count + Scenes.Roots.Count;

        void Add(SceneObject obj)
        {
            all.Add(obj);
            foreach (var child in obj.Children)
                Add(child);
        }
    }
}
