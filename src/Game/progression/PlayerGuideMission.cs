namespace HVT;

/// <summary>Missions that lead a newcomer through the game, one at a time.</summary>
public sealed class PlayerGuideMission
{
    public void Init() { }
}
