namespace Bramwick.Core;

/// <summary>The current time for all game logic. Despite the name, it is the device's clock.</summary>
public static class ServerTime
{
    /// <summary>Source of the current time. Tests and developer tools replace it.</summary>
    public static TimeProvider Clock { get; set; } = TimeProvider.System;

    public static DateTime UtcNow => Clock.GetUtcNow().UtcDateTime;

    public static DateTime Now => UtcNow.ToLocalTime();

    public static DateTime Today => Now.Date;

    public static DateTime UtcToday => UtcNow.Date;
}
