namespace Bramwick.Core;

/// <summary>The clock of the game's rules. It follows the device.</summary>
public static class ServerTime
{
    /// <summary>Tests and developers put one of their own here.</summary>
    public static TimeProvider Clock { get; set; } = TimeProvider.System;

    public static DateTime UtcNow => Clock.GetUtcNow().UtcDateTime;

    public static DateTime Now => UtcNow.ToLocalTime();

    public static DateTime Today => Now.Date;

    public static DateTime UtcToday => UtcNow.Date;
}
