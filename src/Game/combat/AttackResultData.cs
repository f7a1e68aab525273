namespace HVT;

/// <summary>What one hit did.</summary>
public struct AttackResultData
{
    public Damageable? attacker;
    public Damageable defencer;
    public int realDamage; // no more than the defender had left
    public bool crit;
    public object? source;
}
