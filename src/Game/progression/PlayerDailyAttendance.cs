namespace HVT;

/// <summary>The two boards on which a daily visit pays.</summary>
public sealed class PlayerDailyAttendance
{
    public void Init() { }

    public void UpdateAlert() { }
}
