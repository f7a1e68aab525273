namespace HVT;

/// <summary>Heroes who are sent away and come back with something.</summary>
public sealed class PlayerCamp_Expedition
{
    public void Init() { }
}
