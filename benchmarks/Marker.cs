namespace Benchmarks;

/// <summary>
/// Gives access to this assembly: <c>typeof(Marker).Assembly</c>. <c>Program</c> would be ambiguous, because the game has a class
/// of that name, too.
/// </summary>
public static class Marker;
