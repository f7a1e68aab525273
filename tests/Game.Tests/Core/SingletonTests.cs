/*
 * Tests how long single instances live: plain ones until DestroyInstance, component ones until
 * their scene ends unless they are persistent. Service and Keeper are minimal subclasses for this.
 * The last two tests apply the same scene boundary to delays and to coroutines without an owner.
 * The constructor resets the host and registers an empty scene, which tests load to end the
 * current one.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public sealed class SingletonTests : IDisposable
{
    private readonly LogRecorder _log = new();

    public SingletonTests()
    {
        HeadlessHost.Reset();
        Scenes.Register("empty", static () => { });
    }

    public void Dispose() => _log.Dispose();

    private sealed class Service : Singleton<Service>;

    private sealed class Keeper : SingletonMono<Keeper>
    {
        public int AwakeCount;

        /// <summary>
        /// Makes the inherited field accessible. It has to be set before the component awakes.
        /// </summary>
        public bool IsPersistent { set => _dontDestroyOnLoad = value; }

        protected override void OnAwake() => AwakeCount++;
    }

    [Fact]
    public void A_singleton_is_created_once_until_it_is_destroyed()
    {
        var first = Service.Instance;
        Assert.Same(first, Service.Instance);
        Service.DestroyInstance();
        Assert.NotSame(first, Service.Instance);
    }

    [Fact]
    public void An_instance_created_on_demand_is_destroyed_with_its_scene()
    {
        var first = Keeper.Instance;
        Assert.Equal(("Keeper", 1), (first.Object.Name, first.AwakeCount));
        Scenes.Load("empty");
        // Instance would create a new Keeper here, so the check needs the getter that doesn't.
        Assert.Null(Keeper.GetInstanceOrNull());
        Assert.NotSame(first, Keeper.Instance);
    }

    [Fact]
    public void A_second_instance_destroys_itself_and_the_persistent_one_stays()
    {
        // The object is built inactive and activated last, with the flag already set.
        Scenes.Register("with keeper", static () => new SceneObject("placed", active: false).Add(new Keeper { IsPersistent = true }).Object.SetActive(true));
        Scenes.Load("with keeper");
        var first = Keeper.Instance;
        // The second load places another Keeper, which finds the persistent one, logs a message
        // and destroys itself.
        Scenes.Load("with keeper");
        HeadlessHost.RunFrames(1);
        Assert.Same(first, Keeper.Instance);
        // The persistent object isn't listed among the scene's roots, so an empty list means the
        // duplicate is gone.
        Assert.Empty(Scenes.Roots);
        Assert.Equal(["Already instance exist"], _log.Lines);
    }

    [Fact]
    public void An_inactive_instance_destroys_itself_when_activated_too_late()
    {
        var inactive = new SceneObject("sleeping", active: false).Add<Keeper>();
        // The sleeping component hasn't registered itself, so a new instance is created and keeps
        // its place.
        var instance = Keeper.Instance;
        Assert.NotSame(inactive, instance);
        inactive.Object.SetActive(true);
        HeadlessHost.RunFrames(1);
        Assert.False(inactive.IsAlive());
        Assert.Same(instance, Keeper.Instance);
    }

    [Fact]
    public void Waits_are_canceled_with_their_scene()
    {
        CTS.RefreshSceneCts();
        var old = Async.Delay(0.1f, CTS.Token);
        // Refreshing cancels the previous token and provides a new one, so only the first delay is
        // canceled.
        CTS.RefreshSceneCts();
        var fresh = Async.Delay(0.1f, CTS.Token);
        HeadlessHost.RunFor(0.2f);
        Assert.True(old.IsCanceled && fresh.IsCompletedSuccessfully);
    }

    [Fact]
    public void Coroutines_without_an_owner_end_with_the_scene()
    {
        var steps = 0;
        System.Collections.IEnumerator Count()
        {
            // The first step runs up to the yield without counting, so steps equals the number of
            // frames after the start.
            for (; ; steps++)
                yield return null;
        }
        CoroutineUtil.StartCoroutineFromUtil(Count());
        HeadlessHost.RunFrames(3);
        Scenes.Load("empty");
        HeadlessHost.RunFrames(3);
        Assert.Equal(3, steps);
        CoroutineUtil.StartCoroutineFromUtil(Count());
        HeadlessHost.RunFrames(2);
        // Two more frames give 3 + 2: the old coroutine stays dead and new ones can still start.
        Assert.Equal(5, steps);
    }
}
