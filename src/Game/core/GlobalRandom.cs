namespace Bramwick.Core;

/// <summary>The dice of the game, shared by all its rules. Main thread only; with a seed, a run can be played again.</summary>
public static class GlobalRandom
{
    private static Random s_random = new();

    /// <summary>0 up to 1, 1 excluded.</summary>
    public static float Value => s_random.NextSingle();

    public static void Seed(int seed) => s_random = new Random(seed);

    /// <summary>From min up to max, max excluded; an empty range gives min.</summary>
    public static int Range(int min, int max) => max > min ? s_random.Next(min, max) : min;

    public static float Range(float min, float max) => min + (max - min) * s_random.NextSingle();
}
