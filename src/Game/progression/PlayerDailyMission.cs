namespace HVT;

/// <summary>Missions of the day and of the week.</summary>
public sealed class PlayerDailyMission
{
    public void Init() { }

    public void UpdateAlert() { }
}
