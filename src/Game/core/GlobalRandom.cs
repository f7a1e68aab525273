namespace Bramwick.Core;

/// <summary>Random number generator of the game logic, for the main thread only. With a seed, results are reproducible.</summary>
public static class GlobalRandom
{
    private static Random s_random = new();

    /// <summary>Returns a random number from 0 (inclusive) to 1 (exclusive).</summary>
    public static float Value => s_random.NextSingle();

    public static void Seed(int seed) => s_random = new Random(seed);

    /// <summary>Returns a random number from min (inclusive) to max (exclusive), or min if the range is empty.</summary>
    public static int Range(int min, int max) => max > min ? s_random.Next(min, max) : min;

    public static float Range(float min, float max) => min + (max - min) * s_random.NextSingle();
}
