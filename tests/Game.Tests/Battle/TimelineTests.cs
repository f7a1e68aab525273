using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;
using Emberwatch.Engine;
using Newtonsoft.Json;

namespace Emberwatch.Game.Tests.Battle;

public sealed class TimelineTests : IDisposable
{
    private const string Description = """
        {"RendererName":"Doll","Later":1,"ActionDataList":[
        {"Name":"blow","Duration":1,"Animations":[],"ArtData":[{"$type":"EffectEventData, Anywhere","Time":0.3,"PrefabName":"Puff","Tag":1,"Duration":0.5}],
         "GameDesignData":[{"$type":"CustomMarkerEventData, Anywhere","Time":0.4,"signal":"Default_3"},{"$type":"CustomMarkerEventData, X","Time":0.6,"Disable":true,"signal":0}]},
        {"Name":"blink","Duration":0,"Animations":[],"ArtData":[],"GameDesignData":[{"$type":"CustomMarkerEventData, X","signal":1}]}]}
        """;

    private readonly TemplateFolder _templates = new();
    private readonly Actor _actor;
    private readonly Ear _ear;

    private sealed class Ear : Component, IMarkerEventListener
    {
        public readonly List<EMarkerType> Heard = [];

        public void OnMarkerEventInvoke(EMarkerType signal) => Heard.Add(signal);
    }

    public TimelineTests()
    {
        HeadlessHost.Begin();
        _templates.Write("Models/Doll", "<RendererBase />");
        _templates.Write("Models/Puff", "<Object />");
        ActionToolResourceManager.CreateInstance();
        ActionToolResourceManager.Instance.Register("Doll", "Models/Doll");
        ActionToolResourceManager.Instance.Register("Puff", "Models/Puff");
        var it = new SceneObject("actor");
        (_ear, _actor) = (it.Add<Ear>(), it.Add<Actor>());
        _actor.InitActorData(JsonConvert.DeserializeObject<ActorData>(Description)!);
    }

    public void Dispose()
    {
        HeadlessHost.Begin();
        ActionToolResourceManager.CreateInstance();
        // An instance initialized by an earlier test would not register the game's models again.
        GameManager.DestroyInstance();
        _templates.Dispose();
    }

    private static int Puffs => PoolManager.Instance.Object.GetAllInChildren<PoolableGameObject>().Count(it => it.IsUsing && it.Object.Name == "Puff");

    [Fact]
    public void Records_begin_when_their_time_has_come()
    {
        var done = 0;
        _actor.PlayAction("blow", () => done++);
        Assert.Equal(2, Markers().Count);
        for (var step = 1; step <= 4; step++)
        {
            _actor.UpdateTime(0.25f);
            Assert.Equal((step >= 2 ? 1 : 0, step >= 2 ? 1 : 0, step == 4 ? 1 : 0), (_ear.Heard.Count, Puffs, done));
        }
        Assert.Equal([EMarkerType.Default_3], _ear.Heard);
        Assert.Null(_actor.CurrentActionName);

        List<CustomMarkerEvent> Markers()
        {
            var markers = new List<CustomMarkerEvent>();
            _actor.GetMarkers(markers);
            return markers;
        }
    }

    [Fact]
    public void What_the_game_changes_holds_for_one_round()
    {
        _actor.PlayAction("blow");
        _actor.FindEventWithTag(EEventTag.DamageEffect)!.Disabled = true;
        _actor.UpdateTime(1);
        Assert.Equal(0, Puffs);
        _actor.PlayAction("blow");
        _actor.UpdateTime(1);
        Assert.Equal(1, Puffs);
    }

    [Fact]
    public void An_action_without_length_loops_once_a_frame()
    {
        _actor.PlayLoopAction("blink");
        HeadlessHost.Frames(3);
        Assert.Equal(4, _ear.Heard.Count);
        using var log = new LogCatcher();
        Assert.Null(_actor.PlayAction("dance"));
        Assert.Equal(("blink", 1), (_actor.CurrentActionName, log.Lines.Count));
    }

    [Theory]
    [InlineData("""{"ActionDataList":[{"Name":"a","Animations":[],"ArtData":[]}]}""", "GameDesignData")]
    [InlineData("""{"ActionDataList":[{"Name":"a","Animations":[{"$type":"System.IO.FileInfo, System"}],"ArtData":[],"GameDesignData":[]}]}""", "FileInfo")]
    public void Faulty_descriptions_are_refused(string json, string reason) =>
        Assert.Contains(reason, Assert.ThrowsAny<JsonException>(() => JsonConvert.DeserializeObject<ActorData>(json)).Message);
}
