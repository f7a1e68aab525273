namespace HVT;

/// <summary>The growth pass: rewards for the account's levels.</summary>
public sealed class PlayerEventGrowth
{
    public void Init() { }

    public void UpdateAlert() { }
}
