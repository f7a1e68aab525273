namespace HVT;

/// <summary>Dungeons that open on some days of the week.</summary>
public sealed class PlayerEventDungeon
{
    public void Init() { }

    public void UpdateAlert() { }
}
