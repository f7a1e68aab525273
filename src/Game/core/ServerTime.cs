namespace Bramwick.Core;

/// <summary>The clock of the game's rules. It follows the device.</summary>
public static class ServerTime
{
    public static DateTime UtcNow => DateTime.UtcNow;

    public static DateTime Now => DateTime.Now;

    public static DateTime Today => Now.Date;

    public static DateTime UtcToday => UtcNow.Date;
}
