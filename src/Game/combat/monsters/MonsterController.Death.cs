using System.Numerics;

namespace HVT;

/// <summary>Death and removal: death skill, death animation, drops, and return to the object pool.</summary>
public partial class MonsterController
{
    private const float Lying = 2; // seconds that a dead monster stays visible

    /// <summary>Seconds until the pool can reuse a removed monster. Until then, its projectiles still have an owner.</summary>
    private const float Rest = 4;

    /// <summary>Seconds in which a killed monster is thrown back. Only the visual moves, not the object.</summary>
    private const float Flight = 0.34f;

    private float _namedUntil;
    private bool _spawned;
    private float _fallen = -1; // seconds since the death animation started; negative until then
    private Vector2 _thrown; // total offset of the visual when it is thrown back

    public override void Dead()
    {
        if (IsDead)
            return; // the monster's death skill can hit the monster itself
        Game.Current.OnFelled(this);
    }

    /// <summary>Kills the monster. Called by <see cref="Game.OnFelled"/>, which can also revive it instead.</summary>
    internal void Die()
    {
        var summoned = SpawnedByMonster; // read it now, because the linker is removed below
        base.Dead();
        Game.Current.UnRegister(this);
        _slide.Left = 0; // cancel a charge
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

    /// <summary>Removes the monster without a kill: it drops nothing and isn't counted.</summary>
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
        // Release the object last, because the listeners notified above still use it.
        Object.SetActive(false);
        ResourceManager.DestroyAfterTime(Object, Math.Max(Rest, _namedUntil - Time.Now));
    }

    /// <summary>Delays the reuse of this object, so that its damage areas don't lose their owner.</summary>
    internal void KeepNameFor(float seconds) => _namedUntil = Math.Max(_namedUntil, Time.Now + seconds);
}
