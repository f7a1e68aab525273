using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;
using Emberwatch.Engine;
using Newtonsoft.Json;

namespace Emberwatch.Game.Tests.Battle;

public sealed class TimelineTests : IDisposable
{
    private const string ActorJson = """
        {"RendererName":"Doll","Later":1,"ActionDataList":[
        {"Name":"blow","Duration":1,"Animations":[],"ArtData":[{"$type":"EffectEventData, Anywhere","Time":0.3,"PrefabName":"Puff","Tag":1,"Duration":0.5}],
         "GameDesignData":[{"$type":"CustomMarkerEventData, Anywhere","Time":0.4,"signal":"Default_3"},{"$type":"CustomMarkerEventData, X","Time":0.6,"Disable":true,"signal":0}]},
        {"Name":"blink","Duration":0,"Animations":[],"ArtData":[],"GameDesignData":[{"$type":"CustomMarkerEventData, X","signal":1}]}]}
        """;

    private readonly TemplateFolder _templates = new();
    private readonly Actor _actor;
    private readonly MarkerRecorder _recorder;

    private sealed class MarkerRecorder : Component, IMarkerEventListener
    {
        public readonly List<EMarkerType> Markers = [];

        public void OnMarkerEventInvoke(EMarkerType signal) => Markers.Add(signal);
    }

    public TimelineTests()
    {
        HeadlessHost.Reset();
        _templates.Write("Models/Doll", "<RendererBase />");
        _templates.Write("Models/Puff", "<Object />");
        ActionToolResourceManager.CreateInstance();
        ActionToolResourceManager.Instance.Register("Doll", "Models/Doll");
        ActionToolResourceManager.Instance.Register("Puff", "Models/Puff");
        var actorObject = new SceneObject("actor");
        (_recorder, _actor) = (actorObject.Add<MarkerRecorder>(), actorObject.Add<Actor>());
        _actor.InitActorData(JsonConvert.DeserializeObject<ActorData>(ActorJson)!);
    }

    public void Dispose()
    {
        HeadlessHost.Reset();
        ActionToolResourceManager.CreateInstance();
        _templates.Dispose();
    }

    private static int PuffCount => PoolManager.Instance.Object.GetAllInChildren<PoolableGameObject>().Count(it => it.IsUsing && it.Object.Name == "Puff");

    [Fact]
    public void Timeline_events_start_at_their_time()
    {
        var done = 0;
        _actor.PlayAction("blow", () => done++);
        Assert.Equal(2, Markers().Count);
        for (var step = 1; step <= 4; step++)
        {
            _actor.UpdateTime(0.25f);
            Assert.Equal((step >= 2 ? 1 : 0, step >= 2 ? 1 : 0, step == 4 ? 1 : 0), (_recorder.Markers.Count, PuffCount, done));
        }
        Assert.Equal([EMarkerType.Default_3], _recorder.Markers);
        Assert.Null(_actor.CurrentActionName);

        List<CustomMarkerEvent> Markers()
        {
            var markers = new List<CustomMarkerEvent>();
            _actor.GetMarkers(markers);
            return markers;
        }
    }

    [Fact]
    public void Disabling_an_event_lasts_for_a_single_playback()
    {
        _actor.PlayAction("blow");
        _actor.FindEventWithTag(EEventTag.DamageEffect)!.Disabled = true;
        _actor.UpdateTime(1);
        Assert.Equal(0, PuffCount);
        _actor.PlayAction("blow");
        _actor.UpdateTime(1);
        Assert.Equal(1, PuffCount);
    }

    [Fact]
    public void A_looping_action_without_length_repeats_once_per_frame()
    {
        _actor.PlayLoopAction("blink");
        HeadlessHost.RunFrames(3);
        Assert.Equal(4, _recorder.Markers.Count);
        using var log = new LogRecorder();
        Assert.Null(_actor.PlayAction("dance"));
        Assert.Equal(("blink", 1), (_actor.CurrentActionName, log.Lines.Count));
    }

    [Theory]
    [InlineData("""{"ActionDataList":[{"Name":"a","Animations":[],"ArtData":[]}]}""", "GameDesignData")]
    [InlineData("""{"ActionDataList":[{"Name":"a","Animations":[{"$type":"System.IO.FileInfo, System"}],"ArtData":[],"GameDesignData":[]}]}""", "FileInfo")]
    public void Invalid_actor_data_is_rejected(string json, string reason) =>
        Assert.Contains(reason, Assert.ThrowsAny<JsonException>(() => JsonConvert.DeserializeObject<ActorData>(json)).Message);
}
