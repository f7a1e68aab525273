using System.Numerics;
using Bramwick.ActionTool.Data;

namespace Bramwick.ActionTool;

/// <summary>
/// An event on the timeline of an action. Game code can modify the event, but not its data, which all actors share.
/// Each actor reuses its events, and sets them up again each time the action starts.
/// </summary>
public abstract class EventBase
{
    public EventData Data { get; private set; } = null!;

    public EActionToolEvent EventTypeIndex => Data.EventTypeIndex;

    public virtual void Setup(EventData data) => Data = data;

    public abstract void Start(Actor actor);
}

public sealed class AnimationEvent : EventBase
{
    public string AnimationName { get; private set; } = "";

    public override void Setup(EventData data)
    {
        base.Setup(data);
        AnimationName = ((AnimationEventData)data).AnimationName;
    }

    public override void Start(Actor actor) => actor.Renderer?.PlayAnimation(new AnimationPlayInfo(AnimationName));
}

public sealed class EffectEvent : EventBase
{
    public string PrefabPath = "";
    public EEventTag Tag;
    public Vector3 PositionOffset;
    public Vector3 RotationOffset;
    public Vector3 Scale = Vector3.One;
    public bool IsGlobal = true;
    public float Duration;

    /// <summary>Game code can set this to skip the effect. Reset each time the action starts.</summary>
    public bool Disabled;

    public override void Setup(EventData data)
    {
        base.Setup(data);
        var effect = (EffectEventData)data;
        (PrefabPath, Tag, PositionOffset, RotationOffset, Scale, IsGlobal, Duration, Disabled) =
            (effect.PrefabName, effect.Tag, effect.PositionOffset, effect.RotationOffset, effect.Scale, effect.IsGlobal, effect.Duration, false);
    }

    public Template? GetEffectPrefab() => ActionToolResourceManager.Instance.GetCachedAssetOrNull(PrefabPath);

    public override void Start(Actor actor)
    {
        if (Disabled)
            return;
        var template = GetEffectPrefab() ?? throw new InvalidOperationException($"{actor.Object.Name}, {actor.CurrentActionName}: there is no effect template \"{PrefabPath}\".");
        var effect = ResourceManager.Instantiate(template, IsGlobal ? null : actor.Object);
        effect.Position = (actor.Renderer?.Object ?? actor.Object).Position + new Vector2(PositionOffset.X, PositionOffset.Y);
        effect.Rotation = RotationOffset.Z;
        effect.LocalScale = new Vector2(Scale.X, Scale.Y);
        ResourceManager.DestroyAfterTime(effect, Duration);
    }
}

/// <summary>Marks the time of an attack for code that reads the timeline. Does nothing itself.</summary>
public sealed class AttackEvent : EventBase
{
    public override void Start(Actor actor) { }
}

/// <summary>Sound events in the actor data are ignored: the sound tables define when sounds are played.</summary>
public sealed class SoundEvent : EventBase
{
    public override void Start(Actor actor) { }
}

public sealed class CustomMarkerEvent : EventBase
{
    public EMarkerType signal { get; private set; }

    public override void Setup(EventData data)
    {
        base.Setup(data);
        signal = ((CustomMarkerEventData)data).signal;
    }

    public override void Start(Actor actor) => actor.Object.Get<IMarkerEventListener>()?.OnMarkerEventInvoke(signal);
}

/// <summary>Is notified of the marker events in the actions of the <see cref="Actor"/> on the same object.</summary>
public interface IMarkerEventListener
{
    void OnMarkerEventInvoke(EMarkerType signal);
}

public static class EventFactory
{
    public static EventBase? CreateEvent(EActionToolEvent kind)
    {
        switch (kind)
        {
            case EActionToolEvent.Animation:
                return new AnimationEvent();
            case EActionToolEvent.Effect:
                return new EffectEvent();
            case EActionToolEvent.Attack:
                return new AttackEvent();
            case EActionToolEvent.Sound:
                return new SoundEvent();
            case EActionToolEvent.Marker:
                return new CustomMarkerEvent();
            default:
                Log.Error("EventFactory", $"{kind}Event is Null");
                return null;
        }
    }
}
