using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public sealed class PoolTests : IDisposable
{
    private readonly TemplateFolder _templates = new();

    public PoolTests()
    {
        HeadlessHost.Begin();
        Scenes.Register("empty", static () => { });
        _templates.Write("Effect/Spark", "<Object name=\"Spark\" at=\"1 2\"><Object name=\"glow\" /></Object>");
    }

    public void Dispose() => _templates.Dispose();

    [Fact]
    public void What_was_released_serves_again()
    {
        var spark = ResourceManager.Instantiate("Effect/Spark", new Vector2(5, 6));
        Assert.Equal(("Spark", new Vector2(5, 6), true), (spark.Name, spark.Position, spark.Active));
        var handle = new Handle<PoolableGameObject>(spark.Get<PoolableGameObject>());
        var (glow, use) = (spark.Children[0], spark.Children[0].UseNumber);
        spark.LocalScale = new Vector2(4);
        ResourceManager.Destroy(spark);
        Assert.False(spark.Active);
        Assert.Null(handle.Get());
        Assert.NotEqual(use, glow.UseNumber);
        Assert.Same(spark, ResourceManager.Instantiate("Effect/Spark"));
        Assert.Equal(Vector2.One, spark.LocalScale);
        Assert.NotSame(spark, ResourceManager.Instantiate("Effect/Spark"));
    }

    [Fact]
    public void A_designer_sees_his_change_in_the_next_object()
    {
        Assert.Null(ResourceManager.LoadAsset<Template>("Effect/New"));
        _templates.Write("Effect/New", "<Object name=\"a\" />");
        ResourceManager.Destroy(ResourceManager.Instantiate("Effect/New"));
        _templates.Write("Effect/New", "<Object name=\"b\" />");
        Assert.Equal("b", ResourceManager.Instantiate("Effect/New").Name);
    }

    [Fact]
    public void With_a_parent_the_position_is_an_offset()
    {
        var hero = new SceneObject("hero") { LocalPosition = new Vector2(10, 0) };
        Assert.Equal(new Vector2(13, 4), ResourceManager.Instantiate("Effect/Spark", new Vector2(3, 4), hero).Position);
        Assert.Equal(new Vector2(11, 2), ResourceManager.Instantiate("Effect/Spark", hero).Position);
    }

    [Fact]
    public void Released_twice_it_is_gone_for_good()
    {
        var spark = ResourceManager.Instantiate("Effect/Spark");
        ResourceManager.Destroy(spark);
        ResourceManager.Destroy(spark);
        Assert.False(spark.Alive());
        Assert.True(ResourceManager.Instantiate("Effect/Spark").Alive());

        var stranger = new SceneObject("never pooled");
        ResourceManager.Destroy(stranger);
        HeadlessHost.Frames(1);
        Assert.False(stranger.Alive());
    }

    [Fact]
    public void A_late_release_spares_whoever_uses_the_object_now()
    {
        var spark = ResourceManager.Instantiate("Effect/Spark");
        ResourceManager.DestroyAfterTime(spark, 0.5f);
        ResourceManager.Destroy(spark);
        Assert.Same(spark, ResourceManager.Instantiate("Effect/Spark"));
        HeadlessHost.Run(1);
        Assert.True(spark.Active);

        Time.Scale = 0;
        var other = ResourceManager.Instantiate("Effect/Spark");
        ResourceManager.DestroyAfterTime(spark, 0.5f);
        ResourceManager.DestroyAfterTime(other, 0.5f, ignoreTimescale: true);
        HeadlessHost.Run(1);
        Assert.Equal((true, false), (spark.Active, other.Active));
        Time.Scale = 1;
        HeadlessHost.Run(1);
        Assert.False(spark.Active);
    }

    /// <summary>A toast that is released only after a scene change.</summary>
    [Fact]
    public void A_copy_may_outlive_its_pool()
    {
        var stage = new SceneObject("toasts");
        Scenes.Persist(stage);
        var toast = ResourceManager.Instantiate("Effect/Spark", stage);
        ResourceManager.DestroyAfterTime(toast, 0.5f);
        Scenes.Load("empty");
        HeadlessHost.Run(0.3f);
        Assert.True(toast.Active);
        HeadlessHost.Run(0.3f);
        Assert.False(toast.Alive());
        Assert.True(stage.Alive());
    }

    [Fact]
    public void A_part_of_a_template_can_be_copied_too()
    {
        var glow = ResourceManager.Instantiate("Effect/Spark").Child("glow")!;
        var copy = ResourceManager.Instantiate(glow, glow.Parent);
        Assert.Equal(("glow", glow.Parent), (copy.Name, copy.Parent));
    }

    private class Blow;

    private sealed class HeavyBlow : Blow, IPoolable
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
        var heavy = pools.GetClass<HeavyBlow>();
        Assert.True(heavy.IsUsing);
        pools.ReleaseClass<Blow>(heavy);
        Assert.False(heavy.IsUsing);
        Assert.IsNotType<HeavyBlow>(pools.GetClass<Blow>());
        Assert.Same(heavy, pools.GetClass<HeavyBlow>());
    }

    [Fact]
    public void A_path_stands_for_one_asset()
    {
        Assert.NotNull(ResourceManager.LoadAsset<Template>("Effect/Spark"));
        Assert.Null(ResourceManager.LoadAsset<string>("Effect/Spark"));
        Assert.True(ResourceManager.LoadAssetAsync<string>("Effect/Spark").IsFaulted);
        Assert.Null(ResourceManager.LoadAsset<Template>("Effect/None"));
        ResourceManager.Register("Effect/Own", "text");
        Assert.Equal("text", ResourceManager.LoadAsset<string>("Effect/Own"));
        Assert.Throws<ArgumentException>(() => ResourceManager.Register("Effect/None", "text"));
        Assert.Contains("Effect/None", Assert.Throws<ArgumentException>(() => ResourceManager.Instantiate("Effect/None")).Message);
    }
}
