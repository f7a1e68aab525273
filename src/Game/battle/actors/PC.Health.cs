using System.Numerics;

namespace HVT;

/// <summary>Damage, healing, death and revival of the hero.</summary>
public sealed partial class PC
{
    public const string GLOBAL_HIT_EFFECT_PATH = "Effect/Monster_Skills/fx_hit_normal_00";

    private const string HeavyHitEffect = "Effect/Monster_Skills/fx_hit_heavy_00";
    private const string HealEffect = "Effect/Player_Skills_new/Fx_heal_00";
    private const string RevivedEffect = "Effect/Common/fx_revived";

    private const int HitLayer = 2;
    private const float LowHealth = 0.2f;
    private const float NearDeath = 0.25f; // fraction of the maximum health; some stats only have an effect below it
    private const float HeavyBlow = 0.1f; // fraction of the maximum health
    private const float Wince = 0.45f; // seconds
    private const float Untouched = 2.5f; // real seconds of invulnerability after a revival

    private static readonly Color s_hurt = Color.Parse("#ff7a6a");

    private float _pain; // seconds left
    private float _untouched; // seconds left
    private bool _under25;
    private bool _lowHealthShown;

    /// <summary>Stored in the party member's saved data, so it is kept when heroes are switched or the run is resumed.</summary>
    public override int Hp
    {
        get => Cache.Data.hp;
        set => Cache.Data.hp = value;
    }

    private void UpdateHealth()
    {
        UpdatePain();
        UpdateUntouched();

        var low = HpRate < LowHealth;
        if (low != _lowHealthShown)
        {
            _lowHealthShown = low;
            IngameManager.Instance.Screens?.ShowLowHealth(low);
        }
        var under25 = HpRate < NearDeath;
        if (under25 != _under25)
        {
            _under25 = under25;
            RefreshStat(EStat.MoveSpeed);
        }
    }

    /// <summary>Cheat for developers: the hero takes no damage.</summary>
    public bool Invincible { get; set; }

    public override void TakeDamage(int damage)
    {
        if (IsDead || Invincible || _untouched > 0)
            return;
        var heavy = damage > HeavyBlow * MaxHp;
        if (GameSettings.Vibration)
            Vibration.Vibrate(heavy ? 130 : 80);
        base.TakeDamage(damage);
        Effects.Play(GLOBAL_HIT_EFFECT_PATH, Position);
        if (heavy)
            Effects.Play(HeavyHitEffect, Position);
        // A crowd hits many times per second. Don't restart the reaction for each hit.
        if (!heavy && _pain > 0)
            return;
        _pain = Wince;
        BattleSound.HeroHurt.Play();
        if (!IsDead)
            _anim?.Play("chr1_hit", HitLayer);
    }

    private void UpdatePain()
    {
        if (_pain <= 0)
            return;
        _pain = Math.Max(0, _pain - Time.Delta);
        if (_body.Alive())
            _body.Color = Color.Lerp(Color.White, s_hurt, Math.Max(0, 2 * _pain / Wince - 1));
    }

    /// <summary>Makes the hero flicker while he is invulnerable.</summary>
    private void UpdateUntouched()
    {
        if (_untouched <= 0)
            return;
        if (Time.Delta > 0)
            _untouched = Math.Max(0, _untouched - Time.RealDelta);
        if (_body.Alive())
            _body.Color = Color.White.Fade(1 - 0.3f * Math.Min(1, _untouched) * (1 - MathF.Cos(_untouched * 20)));
    }

    /// <summary>Adds the hero's healing bonuses, one of which only applies at low health.</summary>
    public override void HealShare(float share) =>
        base.HealShare(share * (1 + Status.GetValue(EStat.IncHeal) + (HpRate < NearDeath ? Status.GetValue(EStat.IncHealUnder25) : 0)));

    /// <summary>Heals the hero and shows an effect. Used for potions.</summary>
    public void Treat(float share)
    {
        HealShare(share);
        if (Effects.PlayOn(HealEffect, Object) is { } effect)
            ResourceManager.DestroyAfterTime(effect, 3);
    }

    /// <summary>Restores the saved health. Call this after all bonuses to the maximum health have been applied.</summary>
    public void Restore(int hp)
    {
        Hp = Math.Min(hp, MaxHp);
        SetMaxHp(MaxHp, maintainHpRate: false); // raises onHpChanged
    }

    public override void Dead()
    {
        _anim?.Stop(HitLayer); // the hit animation would hide the face of the death animation
        SetState(EPlayerState.Dead);
        SetVelocity(Vector2.Zero);
        PauseAllSkills();
        BattleSound.HeroDown.Play();
        base.Dead();
    }

    public void Spare() => _untouched = Untouched;

    public override void Revive(int hp)
    {
        base.Revive(hp);
        SetState(EPlayerState.Idle);
        ResumeAllSkills();
        Spare();
        Object.Get<Magnetic>()?.LetLeave();
        Game.Current.MakeRoom();
        Effects.PlayOn(RevivedEffect, Object);
        BattleSound.Revive.Play();
    }
}
