/*
 * Brings a monster from its table row into the scene, steers it each frame and takes it out again.
 * CreateMonster instantiates the shared base object and calls Init, which fills in the stats and
 * registers everything but traps with the current game. OnUpdate then sets the velocity from the
 * hero's position. A death enters through Dead and does its work in Die, while RemoveDirectly
 * skips kill count and drop; both end in Remove.
 */
using System.Numerics;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>A creature that follows its row: walks, bites, uses its skills and dies.</summary>
public class MonsterController : CharacterBase
{
    private readonly List<Skill> m_skills = [];

    public MonsterInfo Info { get; private set; } = null!;

    public int Level { get; private set; }

    public List<Skill> Skills => m_skills;

    /// <summary>Off: keeps the velocity that its wave gave it.</summary>
    public bool FollowPlayer { get; set; }

    public EBossType BossType { get; set; }

    public EMonsterType MonsterType => Info.type;

    public bool IsTrap => Info.type is EMonsterType.Block or EMonsterType.Obstacle;

    public bool SpawnedByMonster => false;

    public static MonsterController CreateMonster(int key, int level)
    {
        var monster = ResourceManager.Instantiate<MonsterController>("Monsters/Base/monsterBase")!;
        monster.Init(key, level);
        return monster;
    }

    public virtual void Init(int key, int level)
    {
        Info = Table.Monster[key];
        Level = level;
        FollowPlayer = true;
        // Init resets FollowPlayer and BossType, so a spawner has to set its own values
        // afterwards, as Wave does with FollowPlayer.
        BossType = EBossType.None;
        InitDamageable();
        if (Object.Get<Actor>() is { } actor)
        {
            actor.InitActorData(ActionToolResourceManager.Instance.LoadActorData(Info.resource_path));
            // Lowers the model by the body radius, so that its origin lies at the bottom edge of
            // the body instead of the centre.
            actor.Renderer!.Object.LocalPosition = new Vector2(0, -Radius);
            view!.SetModel(actor.Renderer!.Object);
            actor.PlayLoopAction("move");
        }
        // Level 1 has the plain base health: with hp 100 and level_hp 20, level 3 gives 100 + 20 *
        // 2 = 140.
        MaxHp = Hp = Info.hp + Info.level_hp * (level - 1);
        Movement.MoveSpeed = Info.move_speed * 0.01f;
        if (!IsTrap)
            Game.Current.Register(this);
    }

    protected override void OnUpdate()
    {
        if (Time.Delta <= 0 || IsDead)
            return;
        var way = Game.Current.CurPlayer.Position - Position;
        // Normalizing a zero vector would give NaN, so a monster exactly on the hero gets zero
        // velocity instead.
        if (!FollowPlayer)
            SetVelocity_(Movement.TargetVelocity);
        else
            SetVelocity(way == Vector2.Zero ? way : Vector2.Normalize(way) * Movement.MoveSpeed);
        view?.LookAt(way);
    }

    public void Knockback(Vector2 direction, float force, float duration) { }

    public override void Dead()
    {
        if (IsDead)
            return;
        // In a boss raid, nothing in Die happens here; the raid decides what follows.
        if (Game.Current is Game_BossRaid raid)
            raid.HandleBossDead(this);
        else
            Die();
    }

    /// <summary>The death itself, with all that follows it.</summary>
    internal void Die()
    {
        base.Dead();
        Game.Current.UnRegister(this);
        Game.Current.Stage.AddKillCount();
        // A drop_key of 0 means no drop.
        if (Info.drop_key != 0 && Game.Current.EnableBossRewardSystem && BossType != EBossType.FinalBoss)
            Game.Current.DropIngameObject(Info.drop_key, Position);
        UiEvents.Raise(UiEvent.Ingame_MonsterDead);
        Remove();
    }

    /// <summary>Gone without a death: no reward, no kill.</summary>
    public void RemoveDirectly()
    {
        Game.Current.UnRegister(this);
        Remove();
    }

    public override void Remove()
    {
        if (IsRemoved)
            return;
        base.Remove();
        ResourceManager.Destroy(Object);
    }
}
