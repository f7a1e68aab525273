namespace Benchmarks;

/// <summary>Names this assembly: the game's own entry point is called Program too.</summary>
public static class Marker;
