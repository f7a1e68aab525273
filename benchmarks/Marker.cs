namespace Benchmarks;

/// <summary>
/// Gives access to this assembly: <c>typeof(Marker).Assembly</c>. <c>typeof(Program)</c> would be ambiguous, because the game
/// also has a class <c>Program</c>.
/// </summary>
public static class Marker;
