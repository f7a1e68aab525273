namespace Benchmarks;

/// <summary>Identifies this assembly. <c>Program</c> would be ambiguous: the game has a class of that name, too.</summary>
public static class Marker;
