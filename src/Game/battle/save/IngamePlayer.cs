namespace HVT;

/// <summary>Where the unfinished run is found from everywhere.</summary>
public static class IngamePlayer
{
    /// <summary>Null when there is no unfinished run.</summary>
    public static IngameDbContext? DbContext { get; set; }

    public static IngameData Data { get; } = new();

    /// <summary>The records of the run that is being played.</summary>
    internal static IngameDbContext Run => DbContext ?? throw new InvalidOperationException("No run has been started or loaded.");
}
