using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Marks the path of a rush attack on the ground. The marker grows from the monster and keeps pointing to the hero.</summary>
public sealed class MonsterAction_Guide_Linear
{
    private Template? guideTemplate;

    public float distance = 12;
    public float scaleTime = 0.3f; // seconds until the marker has its full length
    public float registerTargetTime = 0.5f; // seconds until the marker stops following the hero

    private Handle<PoolableGameObject> _guide;

    public SceneObject? obj_guide => _guide.Get()?.Object;

    public void Setup(Template? template) => guideTemplate = template;

    public void Activate(MonsterController monster)
    {
        if (guideTemplate is null)
            return;
        _guide = PoolManager.Instance.PopGameObject(guideTemplate, monster.Position).Get<PoolableGameObject>();
        ResourceManager.DestroyAfterTime(obj_guide!, registerTargetTime + 0.1f);
        monster.StartCoroutine(FollowHero(monster, _guide));
    }

    public void Hide() => ResourceManager.Destroy(obj_guide);

    private IEnumerator FollowHero(MonsterController monster, Handle<PoolableGameObject> guideHandle)
    {
        var width = 2 * monster.Radius;
        for (var time = 0f; time <= registerTargetTime && guideHandle.Get() is { Object: var guide }; time += Time.Delta)
        {
            if (time <= scaleTime)
                guide.LocalScale = new Vector2(distance * Math.Clamp(time / scaleTime, 0.01f, 1), width);
            var place = monster.Object.RenderPosition;
            var offset = Game.Current.CurPlayer.Object.RenderPosition - place;
            guide.Position = place;
            guide.Rotation = Util.SignedAngle(offset) - 180; // 180 degrees, because the template points to the left
            monster.view!.LookAt(offset);
            yield return null;
        }
    }
}

/// <summary>Moves a monster straight to a position.</summary>
public sealed class MonsterAction_MoveLinear
{
    public float distance = 12;

    public Vector2 TargetPos { get; set; }

    public void Activate(MonsterController monster, float time)
    {
        if (time > 0)
            monster.MoveTo(TargetPos, distance / time);
    }
}

/// <summary>Moves a monster to the hero, immediately or over time.</summary>
public sealed class MonsterAction_MoveToPlayer
{
    private const int MaxAttempts = 10;

    public void Activate(MonsterController monster, float time) => Activate(monster, float.MaxValue, time);

    /// <param name="distance">Maximum length of the move.</param>
    public void Activate(MonsterController monster, float distance, float time)
    {
        var (from, hero) = (monster.Position, Game.Current.CurPlayer.Position);
        var end = distance < Vector2.Distance(from, hero) ? from + Vector2.Normalize(hero - from) * distance : hero + new Vector2(0.001f, 0);
        if (time <= 0)
            monster.SetPosition(Game.Current.CanSpawn(end) ? end : Game.Current.GetRay(from, end));
        else
            monster.StartCoroutine(Move(monster, from, end, time));
    }

    private static IEnumerator Move(MonsterController monster, Vector2 from, Vector2 to, float seconds)
    {
        for (var time = 0f; time < seconds; time += Time.Delta)
        {
            monster.SetPosition(Vector2.Lerp(from, to, time / seconds));
            yield return null;
        }
    }

    /// <summary>Moves a monster to a random position near the hero. Does nothing if there is no free position.</summary>
    public void MoveToNearPlayer(MonsterController monster, float distance)
    {
        for (var left = MaxAttempts; left > 0; left--)
            if (Game.Current.CurPlayer.Position + PositionGetterBase.GetRandomDirection() * distance is var place && Game.Current.CanSpawn(place))
            {
                monster.SetPosition(place);
                return;
            }
    }
}

/// <summary>Enables or disables a monster's collider.</summary>
public sealed class MonsterAction_ColliderActive
{
    public void Activate(bool enable, MonsterController monster) => monster.view!.SetColliderEnable(enable);

    /// <summary>Enables or disables the collider for some seconds.</summary>
    public void Activate(bool enable, MonsterController monster, float time) => monster.StartCoroutine(SetColliderTemporarily(enable, monster, time));

    private IEnumerator SetColliderTemporarily(bool enable, MonsterController monster, float time)
    {
        Activate(enable, monster);
        yield return Wait.Seconds(time);
        Activate(!enable, monster);
    }
}

/// <summary>Currently unused.</summary>
public sealed class MonsterAction_Dead
{
    public void Activate(MonsterController monster) => monster.Dead();
}

/// <summary>An action of a monster that takes some time. Currently unused.</summary>
public abstract class MonsterActionBase : Component
{
    public virtual void OnStart(MonsterController monster) { }

    public abstract void OnActivate(MonsterController monster, float time);

    public virtual void OnEnd(MonsterController monster) { }

    public void Activate(MonsterController monster, float time) => StartCoroutine(Run(monster, time));

    private IEnumerator Run(MonsterController monster, float time)
    {
        OnStart(monster);
        OnActivate(monster, time);
        yield return Wait.Seconds(time);
        OnEnd(monster);
    }
}
