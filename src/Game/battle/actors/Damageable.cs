namespace HVT;

/// <summary>Anything that can take damage. The game mode, the skills and the UI listen to its events.</summary>
public abstract class Damageable : GameObjectBase
{
    /// <summary>The side that the object belongs to. Set by the template, and never changed.</summary>
    public Alignment alignment = HVT.Alignment.Neutral;

    public int MaxHp { get; set; }

    public virtual int Hp { get; set; }

    /// <summary>Whether the object has died or was removed from the battle.</summary>
    public bool IsDead { get; protected set; }

    public bool IsRemoved { get; protected set; }

    public Alignment Alignment => alignment;

    public float HpRate => (float)Hp / MaxHp;

    public event Action<Damageable, int>? onDamaged;
    public event Action<Damageable>? onHeal;
    public event Action<Damageable>? onHpChanged;
    public event Action<Damageable>? onDead;
    public event Action<Damageable>? onRemoved;

    public virtual void TakeDamage(int damage)
    {
        if (IsDead)
            return;
        Hp = Math.Max(0, Hp - damage);
        onDamaged?.Invoke(this, damage);
        onHpChanged?.Invoke(this);
        if (Hp == 0)
            Dead();
    }

    public virtual void Heal(int amount)
    {
        if (IsDead)
            return;
        Hp = (int)Math.Min(MaxHp, (long)Hp + amount);
        onHeal?.Invoke(this);
        onHpChanged?.Invoke(this);
    }

    /// <summary>Heals a fraction of the maximum health.</summary>
    public virtual void HealFraction(float fraction) => Heal((int)(fraction * MaxHp));

    public virtual void Dead()
    {
        IsDead = true;
        Hp = 0;
        onDead?.Invoke(this);
    }

    /// <summary>Removes the object from the battle without killing it.</summary>
    public virtual void Remove()
    {
        IsDead = true;
        IsRemoved = true;
        onRemoved?.Invoke(this);
    }

    public virtual void Revive(int hp)
    {
        IsDead = false;
        Hp = hp;
        onHpChanged?.Invoke(this);
    }

    /// <param name="maintainHpRate">Keeps the health percentage, but at least 1 hit point.</param>
    public virtual void SetMaxHp(int maxHp, bool maintainHpRate)
    {
        if (IsDead)
            return;
        if (maintainHpRate && maxHp != MaxHp && MaxHp > 0 && Hp > 0)
            Hp = Math.Max(1, (int)((float)Hp / MaxHp * maxHp));
        MaxHp = maxHp;
        onHpChanged?.Invoke(this);
    }

    /// <summary>Makes a pooled object usable again after it has died or was removed.</summary>
    public void InitDamageable()
    {
        IsDead = false;
        IsRemoved = false;
    }
}
