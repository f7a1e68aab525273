using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public sealed class SingletonTests : IDisposable
{
    private readonly LogCatcher _log = new();

    public SingletonTests()
    {
        HeadlessHost.Begin();
        Scenes.Register("empty", static () => { });
    }

    public void Dispose() => _log.Dispose();

    private sealed class Service : Singleton<Service>;

    private sealed class Keeper : SingletonMono<Keeper>
    {
        public int Awakes;

        public bool Stays { set => _dontDestroyOnLoad = value; }

        protected override void OnAwake() => Awakes++;
    }

    [Fact]
    public void A_service_is_made_once_until_it_is_forgotten()
    {
        var first = Service.Instance;
        Assert.Same(first, Service.Instance);
        Service.DestroyInstance();
        Assert.NotSame(first, Service.Instance);
    }

    [Fact]
    public void One_made_on_demand_goes_with_its_scene()
    {
        var first = Keeper.Instance;
        Assert.Equal(("Keeper", 1), (first.Object.Name, first.Awakes));
        Scenes.Load("empty");
        Assert.Null(Keeper.GetInstanceOrNull());
        Assert.NotSame(first, Keeper.Instance);
    }

    [Fact]
    public void A_second_copy_removes_itself_and_the_lasting_one_stays()
    {
        Scenes.Register("with keeper", static () => new SceneObject("placed", active: false).Add(new Keeper { Stays = true }).Object.SetActive(true));
        Scenes.Load("with keeper");
        var first = Keeper.Instance;
        Scenes.Load("with keeper");
        HeadlessHost.Frames(1);
        Assert.Same(first, Keeper.Instance);
        Assert.Empty(Scenes.Roots);
        Assert.Equal(["Already instance exist"], _log.Lines);
    }

    [Fact]
    public void A_sleeping_copy_comes_too_late()
    {
        var sleeping = new SceneObject("sleeping", active: false).Add<Keeper>();
        var made = Keeper.Instance;
        Assert.NotSame(sleeping, made);
        sleeping.Object.SetActive(true);
        HeadlessHost.Frames(1);
        Assert.False(sleeping.Alive());
        Assert.Same(made, Keeper.Instance);
    }

    [Fact]
    public void Waits_of_a_scene_end_with_it()
    {
        CTS.RefreshSceneCts();
        var old = Async.Delay(0.1f, CTS.Token);
        CTS.RefreshSceneCts();
        var fresh = Async.Delay(0.1f, CTS.Token);
        HeadlessHost.Run(0.2f);
        Assert.True(old.IsCanceled && fresh.IsCompletedSuccessfully);
    }

    [Fact]
    public void Routines_without_an_owner_end_with_the_scene()
    {
        var steps = 0;
        System.Collections.IEnumerator Count()
        {
            for (; ; steps++)
                yield return null;
        }
        CoroutineUtil.StartCoroutineFromUtil(Count());
        HeadlessHost.Frames(3);
        Scenes.Load("empty");
        HeadlessHost.Frames(3);
        Assert.Equal(3, steps);
        CoroutineUtil.StartCoroutineFromUtil(Count());
        HeadlessHost.Frames(2);
        Assert.Equal(5, steps);
    }
}
