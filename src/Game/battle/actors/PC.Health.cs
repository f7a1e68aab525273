using System.Numerics;

namespace HVT;

/// <summary>Damage, healing, death and revival of the hero.</summary>
public sealed partial class PC
{
    public const string GLOBAL_HIT_EFFECT_PATH = "Effect/Monster_Skills/fx_hit_normal_00";

    private const string HeavyHitEffect = "Effect/Monster_Skills/fx_hit_heavy_00";
    private const string HealEffect = "Effect/Player_Skills_new/Fx_heal_00";
    private const string ReviveEffect = "Effect/Common/fx_revived";

    private const int HitAnimationLayer = 2;
    private const float LowHealthWarningThreshold = 0.2f;
    private const float LowHealthBonusThreshold = 0.25f; // fraction of the maximum health below which some stats take effect
    private const float HeavyHitThreshold = 0.1f; // min. damage of a heavy hit, as a fraction of the maximum health
    private const float HitReactionTime = 0.45f; // seconds
    private const float InvulnerabilityTime = 2.5f; // real seconds of invulnerability after a revival

    private static readonly Color s_hitTint = Color.Parse("#ff7a6a");

    private float _hitReactionTimeLeft; // seconds left
    private float _invulnerabilityTimeLeft; // seconds left
    private bool _under25;
    private bool _isLowHealthWarningVisible;

    /// <summary>
    /// Stored in the party member's saved data, so that it is kept when the player switches heroes or resumes the battle.
    /// </summary>
    public override int Hp
    {
        get => Cache.Data.hp;
        set => Cache.Data.hp = value;
    }

    private void UpdateHealthEffects()
    {
        UpdateHitTint();
        UpdateInvulnerability();

        var isLow = HpRate < LowHealthWarningThreshold;
        if (isLow != _isLowHealthWarningVisible)
        {
            _isLowHealthWarningVisible = isLow;
            IngameManager.Instance.Ui?.SetLowHealthWarningVisible(isLow);
        }
        var hasLowHealthBonus = HpRate < LowHealthBonusThreshold;
        if (hasLowHealthBonus != _under25)
        {
            _under25 = hasLowHealthBonus;
            RefreshStat(EStat.MoveSpeed);
        }
    }

    /// <summary>Cheat for developers: the hero takes no damage.</summary>
    public bool IsInvincible { get; set; }

    public override void TakeDamage(int damage)
    {
        if (IsDead || IsInvincible || _invulnerabilityTimeLeft > 0 || Game.Current is { IsGameEnd: true })
            return;
        var isHeavyHit = damage > HeavyHitThreshold * MaxHp;
        if (GameSettings.Vibration)
            Vibration.Vibrate(isHeavyHit ? 130 : 80);
        base.TakeDamage(damage);
        Effects.Play(GLOBAL_HIT_EFFECT_PATH, Position);
        if (isHeavyHit)
            Effects.Play(HeavyHitEffect, Position);
        // Ignore light hits while the hero still reacts to the previous one: a crowd hits many times per second.
        if (!isHeavyHit && _hitReactionTimeLeft > 0)
            return;
        _hitReactionTimeLeft = HitReactionTime;
        BattleSound.HeroHurt.Play();
        if (!IsDead)
            _anim?.Play("chr1_hit", HitAnimationLayer);
    }

    private void UpdateHitTint()
    {
        if (_hitReactionTimeLeft <= 0)
            return;
        _hitReactionTimeLeft = Math.Max(0, _hitReactionTimeLeft - Time.Delta);
        if (_rig.IsAlive())
            _rig.Color = Color.Lerp(Color.White, s_hitTint, Math.Max(0, 2 * _hitReactionTimeLeft / HitReactionTime - 1));
    }

    /// <summary>Makes the hero flicker while he is invulnerable.</summary>
    private void UpdateInvulnerability()
    {
        if (_invulnerabilityTimeLeft <= 0)
            return;
        if (Time.Delta > 0)
            _invulnerabilityTimeLeft = Math.Max(0, _invulnerabilityTimeLeft - Time.RealDelta);
        if (_rig.IsAlive())
            _rig.Color = Color.White.Fade(1 - 0.3f * Math.Min(1, _invulnerabilityTimeLeft) * (1 - MathF.Cos(_invulnerabilityTimeLeft * 20)));
    }

    /// <summary>Heals the hero, with his healing bonuses. One of them only applies at low health.</summary>
    public override void HealFraction(float fraction) =>
        base.HealFraction(fraction * (1 + Status.GetValue(EStat.IncHeal) + (HpRate < LowHealthBonusThreshold ? Status.GetValue(EStat.IncHealUnder25) : 0)));

    /// <summary>Heals a fraction of the maximum health and plays the healing effect.</summary>
    public void HealWithEffect(float fraction)
    {
        HealFraction(fraction);
        if (Effects.PlayAttached(HealEffect, Object) is { } effect)
            ResourceManager.DestroyAfterTime(effect, 3);
    }

    /// <summary>Restores the saved health. Call this after all bonuses to the maximum health have been applied.</summary>
    public void RestoreHp(int hp)
    {
        Hp = Math.Min(hp, MaxHp);
        SetMaxHp(MaxHp, maintainHpRate: false); // only to raise onHpChanged: the value stays the same
    }

    public override void Dead()
    {
        _anim?.Stop(HitAnimationLayer); // the facial expression of the hit animation would hide that of the death animation
        SetState(EPlayerState.Dead);
        SetVelocity(Vector2.Zero);
        PauseAllSkills();
        BattleSound.HeroDeath.Play();
        base.Dead();
    }

    public void GrantInvulnerability() => _invulnerabilityTimeLeft = InvulnerabilityTime;

    public override void Revive(int hp)
    {
        base.Revive(hp);
        SetState(EPlayerState.Idle);
        ResumeAllSkills();
        GrantInvulnerability();
        Object.Get<Magnetic>()?.StartGracePeriod();
        Game.Current.ClearSpaceAroundHero();
        Effects.PlayAttached(ReviveEffect, Object);
        BattleSound.Revive.Play();
    }
}
