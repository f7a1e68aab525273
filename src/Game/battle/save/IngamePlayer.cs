namespace HVT;

/// <summary>Global access to the saved run.</summary>
public static class IngamePlayer
{
    /// <summary>The unfinished run, or null if there is none.</summary>
    public static IngameDbContext? DbContext { get; set; }

    public static IngameData Data { get; } = new();

    /// <summary>The records of the current run. Throws if there is none.</summary>
    internal static IngameDbContext CurrentRun => DbContext ?? throw new InvalidOperationException("No run has been started or loaded.");
}
