/*
 * Checks the life of pooled scene objects: ResourceManager builds them from template files, takes
 * them back on Destroy and hands them out again. The constructor resets the host and writes the
 * Effect/Spark template that most tests instantiate, and Dispose removes the template folder after
 * each test. Delays and deferred destruction only progress while HeadlessHost runs frames. Two
 * further tests cover PoolManager's pools for plain classes and the lookup of assets by path.
 */
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public sealed class PoolTests : IDisposable
{
    private readonly TemplateFolder _templates = new();

    public PoolTests()
    {
        HeadlessHost.Reset();
        Scenes.Register("empty", static () => { });
        // The root has an offset of its own and a child, so that tests can tell a given position
        // from the template's and check that children are reset too.
        _templates.Write("Effect/Spark", "<Object name=\"Spark\" at=\"1 2\"><Object name=\"glow\" /></Object>");
    }

    public void Dispose() => _templates.Dispose();

    [Fact]
    public void A_released_object_is_reused()
    {
        // The position passed in replaces the template's 1 2.
        var spark = ResourceManager.Instantiate("Effect/Spark", new Vector2(5, 6));
        Assert.Equal(("Spark", new Vector2(5, 6), true), (spark.Name, spark.Position, spark.Active));
        // The handle is taken during the first use and must go dead on release, although the
        // object itself lives on in the pool.
        var handle = new Handle<PoolableGameObject>(spark.Get<PoolableGameObject>());
        var (glow, generation) = (spark.Children[0], spark.Children[0].Generation);
        spark.LocalScale = new Vector2(4);
        ResourceManager.Destroy(spark);
        Assert.False(spark.Active);
        Assert.Null(handle.Get());
        // Children get a new generation too, so references to parts of a released object become
        // stale with it.
        Assert.NotEqual(generation, glow.Generation);
        Assert.Same(spark, ResourceManager.Instantiate("Effect/Spark"));
        // The scale of 4 from the previous use must not leak into the next one.
        Assert.Equal(Vector2.One, spark.LocalScale);
        // The only pooled copy is in use again, so a second one has to be built.
        Assert.NotSame(spark, ResourceManager.Instantiate("Effect/Spark"));
    }

    [Fact]
    public void A_changed_template_applies_to_the_next_object()
    {
        // A failed lookup must not be remembered for templates, or the file written next would not
        // be found.
        Assert.Null(ResourceManager.LoadAsset<Template>("Effect/New"));
        _templates.Write("Effect/New", "<Object name=\"a\" />");
        ResourceManager.Destroy(ResourceManager.Instantiate("Effect/New"));
        // Rewriting the file makes the pooled copy outdated, so the released "a" must not come
        // back.
        _templates.Write("Effect/New", "<Object name=\"b\" />");
        Assert.Equal("b", ResourceManager.Instantiate("Effect/New").Name);
    }

    [Fact]
    public void With_a_parent_the_position_is_an_offset()
    {
        var hero = new SceneObject("hero") { LocalPosition = new Vector2(10, 0) };
        Assert.Equal(new Vector2(13, 4), ResourceManager.Instantiate("Effect/Spark", new Vector2(3, 4), hero).Position);
        // Without a position the template's own offset counts: 10 + 1 and 0 + 2.
        Assert.Equal(new Vector2(11, 2), ResourceManager.Instantiate("Effect/Spark", hero).Position);
    }

    [Fact]
    public void An_object_released_twice_is_destroyed()
    {
        var spark = ResourceManager.Instantiate("Effect/Spark");
        ResourceManager.Destroy(spark);
        // The object is already in the pool, so the second call destroys it. The pool must then
        // skip the dead entry and deliver a living object.
        ResourceManager.Destroy(spark);
        Assert.False(spark.IsAlive());
        Assert.True(ResourceManager.Instantiate("Effect/Spark").IsAlive());

        var unpooledObject = new SceneObject("never pooled");
        ResourceManager.Destroy(unpooledObject);
        // Destruction of an unpooled object is checked after a frame has passed.
        HeadlessHost.RunFrames(1);
        Assert.False(unpooledObject.IsAlive());
    }

    [Fact]
    public void A_delayed_release_doesnt_affect_an_object_that_was_reused_meanwhile()
    {
        var spark = ResourceManager.Instantiate("Effect/Spark");
        // The delay belongs to the current use. Releasing the object early ends that use, so the
        // timer must not hit the next one.
        ResourceManager.DestroyAfterTime(spark, 0.5f);
        ResourceManager.Destroy(spark);
        Assert.Same(spark, ResourceManager.Instantiate("Effect/Spark"));
        HeadlessHost.RunFor(1);
        Assert.True(spark.Active);

        // With time stopped, only the delay that ignores the time scale runs out. The other one
        // waits until the scale is 1 again.
        Time.Scale = 0;
        var other = ResourceManager.Instantiate("Effect/Spark");
        ResourceManager.DestroyAfterTime(spark, 0.5f);
        ResourceManager.DestroyAfterTime(other, 0.5f, ignoreTimescale: true);
        HeadlessHost.RunFor(1);
        Assert.Equal((true, false), (spark.Active, other.Active));
        Time.Scale = 1;
        HeadlessHost.RunFor(1);
        Assert.False(spark.Active);
    }

    /// <summary>For example, a toast is still visible after a scene change and only released then.</summary>
    [Fact]
    public void A_pooled_object_can_outlive_its_pool()
    {
        var persistentParent = new SceneObject("toasts");
        Scenes.Persist(persistentParent);
        var toast = ResourceManager.Instantiate("Effect/Spark", persistentParent);
        ResourceManager.DestroyAfterTime(toast, 0.5f);
        // The pool goes with the old scene while the toast stays under its persistent parent. When
        // its delay ends after 0.5 of the 0.6 seconds, it is destroyed because it has no pool to
        // return to.
        Scenes.Load("empty");
        HeadlessHost.RunFor(0.3f);
        Assert.True(toast.Active);
        HeadlessHost.RunFor(0.3f);
        Assert.False(toast.IsAlive());
        Assert.True(persistentParent.IsAlive());
    }

    [Fact]
    public void A_part_of_a_template_can_be_copied_too()
    {
        // The glow is a child and has no template path of its own, so it is copied from the living
        // object.
        var glow = ResourceManager.Instantiate("Effect/Spark").FindChild("glow")!;
        var copy = ResourceManager.Instantiate(glow, glow.Parent);
        Assert.Equal(("glow", glow.Parent), (copy.Name, copy.Parent));
    }

    private class Hit;

    private sealed class HeavyHit : Hit, IPoolable
    {
        public bool IsUsing { get; set; }
        public Pool? Pool { get; set; }
        public void OnUse() { }
        public void OnRelease() { }
    }

    [Fact]
    public void Plain_objects_return_to_the_pool_of_their_own_class()
    {
        var pools = PoolManager.Instance;
        var heavy = pools.GetClass<HeavyHit>();
        Assert.True(heavy.IsUsing);
        // The type argument is the base class, yet the object must go to the pool of its runtime
        // class. Otherwise the next GetClass<Hit> would return a HeavyHit.
        pools.ReleaseClass<Hit>(heavy);
        Assert.False(heavy.IsUsing);
        Assert.IsNotType<HeavyHit>(pools.GetClass<Hit>());
        Assert.Same(heavy, pools.GetClass<HeavyHit>());
    }

    [Fact]
    public void A_path_identifies_a_single_asset()
    {
        Assert.NotNull(ResourceManager.LoadAsset<Template>("Effect/Spark"));
        Assert.Null(ResourceManager.LoadAsset<string>("Effect/Spark"));
        // A wrong type gives null when loading directly, but a faulted task when loading
        // asynchronously.
        Assert.True(ResourceManager.LoadAssetAsync<string>("Effect/Spark").IsFaulted);
        Assert.Null(ResourceManager.LoadAsset<Template>("Effect/None"));
        ResourceManager.Register("Effect/Own", "text");
        Assert.Equal("text", ResourceManager.LoadAsset<string>("Effect/Own"));
        // Unlike Effect/Own, this path was already looked up without success, and registering it
        // now is refused.
        Assert.Throws<ArgumentException>(() => ResourceManager.Register("Effect/None", "text"));
        Assert.Contains("Effect/None", Assert.Throws<ArgumentException>(() => ResourceManager.Instantiate("Effect/None")).Message);
    }
}
