using System.Numerics;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Bramwick.ActionTool;

public enum EActionToolEvent
{
    Animation = 0,
    Effect = 1,
    Attack = 2,
    Sound = 3,
    ActionPlay = 4,
    Marker = 5,
    End = 6,
}

public enum ECreationType
{
    None = 0,
    ReplaceSameResource = 1,
}

public enum EDestructionType
{
    Duration = 0,
    NotAlive = 1,
}

/// <summary>Tags of effects, for <see cref="Actor.FindEventWithTag"/>.</summary>
public enum EEventTag
{
    None = 0,
    DamageEffect = 1,
    DamageEffect2 = 2,
    DamageEffect3 = 3,
}

public enum EMarkerType
{
    Default_1 = 0,
    Default_2 = 1,
    Default_3 = 2,
    Default_4 = 3,
    Default_5 = 4,
}

/// <summary>Model and actions of an actor. Shared by all actors of the same type, so it must not be modified.</summary>
public sealed class ActorData
{
    /// <summary>Name of the model's template.</summary>
    public string RendererName = "";
    public List<ActionData> ActionDataList = [];
}

/// <summary>An action with three tracks of events, each sorted by time.</summary>
public sealed class ActionData
{
    public string Name = "";
    public float Duration; // seconds
    [JsonProperty(Required = Required.Always)] public EventData[] Animations = [];
    [JsonProperty(Required = Required.Always)] public EventData[] ArtData = [];
    [JsonProperty(Required = Required.Always)] public EventData[] GameDesignData = [];
}

[JsonConverter(typeof(EventDataConverter))]
public abstract class EventData : IComparable<EventData>
{
    public float Time; // seconds after the start of the action
    public bool Disable;
    public int SortIndex = -1;
    public float Duration;

    [JsonIgnore] public abstract EActionToolEvent EventTypeIndex { get; }

    public int CompareTo(EventData? other) =>
        other is null ? 1 : (Time, SortIndex, EventTypeIndex).CompareTo((other.Time, other.SortIndex, other.EventTypeIndex));
}

public sealed class AnimationEventData : EventData
{
    public string AnimationName = "";

    public override EActionToolEvent EventTypeIndex => EActionToolEvent.Animation;
}

public sealed class EffectEventData : EventData
{
    public string PrefabName = "";
    public ECreationType CreationType;
    public EDestructionType DestructionType;
    public EEventTag Tag;
    public Vector3 PositionOffset;
    public Vector3 RotationOffset; // degrees
    public Vector3 Scale = Vector3.One;
    public bool IsGlobal = true;

    public override EActionToolEvent EventTypeIndex => EActionToolEvent.Effect;
}

public sealed class AttackEventData : EventData
{
    public override EActionToolEvent EventTypeIndex => EActionToolEvent.Attack;
}

public sealed class SoundEventData : EventData
{
    public long SoundKey;

    public override EActionToolEvent EventTypeIndex => EActionToolEvent.Sound;
}

public sealed class CustomMarkerEventData : EventData
{
    public EMarkerType signal;

    public override EActionToolEvent EventTypeIndex => EActionToolEvent.Marker;
}

/// <summary>Reads timeline events. Creates only known event types, not any type that the file names.</summary>
internal sealed class EventDataConverter : JsonConverter<EventData>
{
    public override bool CanWrite => false;

    public override EventData ReadJson(JsonReader reader, Type type, EventData? existing, bool hasExisting, JsonSerializer serializer)
    {
        var record = JObject.Load(reader);
        var name = ((string?)record["$type"])?.Split(',')[0];
        EventData data = name switch
        {
            "Bramwick.ActionTool.AnimationEventData" => new AnimationEventData(),
            "EffectEventData" => new EffectEventData(),
            "AttackEventData" => new AttackEventData(),
            "SoundEventData" => new SoundEventData(),
            "CustomMarkerEventData" => new CustomMarkerEventData(),
            _ => throw new JsonSerializationException($"{record.Path}: unknown event type \"{name}\"."),
        };
        using var recordReader = record.CreateReader();
        serializer.Populate(recordReader, data);
        return data;
    }

    public override void WriteJson(JsonWriter writer, EventData? value, JsonSerializer serializer) => throw new NotSupportedException();
}
