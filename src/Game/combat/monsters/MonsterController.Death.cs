using System.Numerics;

namespace HVT;

/// <summary>How it ends: its last skill, its fall, what it leaves behind, and its way back into the pool.</summary>
public partial class MonsterController
{
    private const float Lying = 2; // seconds until it is taken away

    /// <summary>Seconds that its object rests before it serves another creature: as long as its shots may fly. Grounds may burn longer.</summary>
    private const float Rest = 4;

    /// <summary>Seconds in which the last blow carries it away from the hero. Only its picture flies: what it leaves lies where it fell.</summary>
    private const float Flight = 0.34f;

    private float _namedUntil;
    private bool _spawned;
    private float _fallen = -1; // seconds ago, below 0 while its last skill runs
    private Vector2 _thrown; // as far as it flies

    public override void Dead()
    {
        if (IsDead)
            return; // its death may strike itself
        Game.Current.OnFelled(this);
    }

    /// <summary>The death itself, with all that follows it.</summary>
    internal void Die()
    {
        var summoned = SpawnedByMonster; // the link is gone when it counts
        base.Dead();
        Game.Current.UnRegister(this);
        _slide.Left = 0; // who falls in the middle of a charge lies there
        if (m_linker is { } linker)
        {
            linker.OnDie(this);
            linker.UnregisterMonster(this);
        }
        Effects.Play("Effect/Etc/deadEff", Position);
        if (Info.type == EMonsterType.Boss)
            Effects.Play("Effect/Monster_Skills/fx_mon_death_00", Position);
        else if (Info.type == EMonsterType.Elite)
            Effects.Play("Effect/Monster_Skills/fx_mon_death_01", Position);
        DestroySkills();
        (_spawned, _fallen) = (summoned, -1);
        m_deadSkill?.Activate();
        UpdateDeath(0);
    }

    private void UpdateDeath(float step)
    {
        if (_fallen >= 0)
        {
            _fallen += step;
            if (_fallen - step < Flight && view!.Model.Alive())
            {
                var left = 1 - Math.Min(1, _fallen / Flight);
                view.Model.LocalPosition = new Vector2(0, -Radius) + _thrown * (1 - left * left);
            }
            if (_fallen > Lying)
                Remove();
            return;
        }
        SetVelocity(Vector2.Zero);
        if (m_deadSkill is { IsActivating: true })
            return;
        m_deadSkill?.Destroy();
        m_deadSkill = null;
        Fall();
    }

    private void Fall()
    {
        _fallen = 0;
        _thrown = Util.Toward(Position - Player.Position) * Info.type switch
        {
            EMonsterType.Normal => 1.1f,
            EMonsterType.Elite => 0.5f,
            _ => 0,
        };
        view!.SetColliderEnable(false);
        Actor.PlayAction("die");
        SoundController.Instance.PlaySoundByKey(Info.die_sound);
        Game.Current.Stage.AddKillCount();
        DropRewards();
        if (Info.type == EMonsterType.Normal && !_spawned)
            Game.Current.AddRuinKillCount();
        UiEvents.Raise(UiEvent.Ingame_MonsterDead);
    }

    public void DropRewards()
    {
        if (Info.drop_key != 0 && Game.Current.EnableBossRewardSystem && BossType != EBossType.FinalBoss)
            Game.Current.DropIngameObject(Info.drop_key, Position);
    }

    /// <summary>Gone without a death: no reward, no kill.</summary>
    public void RemoveDirectly()
    {
        Game.Current.UnRegister(this);
        ReleaseSkills();
        Remove();
    }

    public override void Remove()
    {
        if (IsRemoved)
            return;
        Actor.DestroyRenderer();
        if (m_linker is { } linker)
        {
            linker.OnRemoved(this);
            linker.UnregisterMonster(this);
        }
        for (var i = Object.Children.Count - 1; i >= 0; i--)
            if (i < Object.Children.Count && Object.Children[i].TryGet<IDestroyable>(out var left))
                left.Destroy();
        base.Remove();
        // Last, or somebody could be given this very object while it still says goodbye.
        Object.SetActive(false);
        ResourceManager.DestroyAfterTime(Object, Math.Max(Rest, _namedUntil - Time.Now));
    }

    /// <summary>Whatever hurts in its name ends when the name goes to another creature.</summary>
    internal void KeepNameFor(float seconds) => _namedUntil = Math.Max(_namedUntil, Time.Now + seconds);
}
