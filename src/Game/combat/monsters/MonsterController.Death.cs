using System.Numerics;

namespace HVT;

/// <summary>Death and removal: death skill, death animation, drops, and return to the object pool.</summary>
public partial class MonsterController
{
    private const float CorpseTime = 2; // seconds that a dead monster stays visible

    /// <summary>Seconds until a removed monster returns to its pool. Until then, its projectiles still have an owner.</summary>
    private const float ReuseDelay = 4;

    /// <summary>Seconds for which a killed monster is knocked back. Only its model moves, not its object.</summary>
    private const float DeathKnockbackTime = 0.34f;

    private float _earliestReuseTime;
    private bool _wasSummoned;
    private float _deathAnimationTime = -1; // seconds since the death animation started; negative until then
    private Vector2 _deathKnockbackOffset; // offset of the model at the end of the knockback

    public override void Dead()
    {
        if (IsDead)
            return; // already dead: the monster's death skill can hit the monster itself
        Game.Current.OnHealthDepleted(this);
    }

    /// <summary>Kills the monster. Called by <see cref="Game.OnHealthDepleted"/>, which can also revive it instead.</summary>
    internal void Die()
    {
        var wasSummoned = SpawnedByMonster; // read it now: below, the link between the monster and its summoner is removed
        base.Dead();
        Game.Current.UnRegister(this);
        _currentMove.SecondsLeft = 0; // cancel a rush attack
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
        (_wasSummoned, _deathAnimationTime) = (wasSummoned, -1);
        m_deadSkill?.Activate();
        UpdateDeath(0);
    }

    private void UpdateDeath(float step)
    {
        if (_deathAnimationTime >= 0)
        {
            _deathAnimationTime += step;
            if (_deathAnimationTime - step < DeathKnockbackTime && view!.Model.IsAlive())
            {
                var remainingFraction = 1 - Math.Min(1, _deathAnimationTime / DeathKnockbackTime);
                view.Model.LocalPosition = new Vector2(0, -Radius) + _deathKnockbackOffset * (1 - remainingFraction * remainingFraction);
            }
            if (_deathAnimationTime > CorpseTime)
                Remove();
            return;
        }
        SetVelocity(Vector2.Zero);
        if (m_deadSkill is { IsActivating: true })
            return;
        m_deadSkill?.Destroy();
        m_deadSkill = null;
        StartDeathAnimation();
    }

    private void StartDeathAnimation()
    {
        _deathAnimationTime = 0;
        _deathKnockbackOffset = Util.NormalizeOrZero(Position - Player.Position) * Info.type switch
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
        if (Info.type == EMonsterType.Normal && !_wasSummoned)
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
        ReleaseSkillsAndAttack();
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
        ResourceManager.DestroyAfterTime(Object, Math.Max(ReuseDelay, _earliestReuseTime - Time.Now));
    }

    /// <summary>Keeps a dead monster out of the object pool for this time: its damage areas still need their owner.</summary>
    internal void DelayReuse(float seconds) => _earliestReuseTime = Math.Max(_earliestReuseTime, Time.Now + seconds);
}
