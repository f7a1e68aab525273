namespace Emberwatch.Synth.Sources;

/// <summary>Random number generator (xorshift) with the same results on every machine.</summary>
internal struct SeededRandom(int seed)
{
    private uint _state = (uint)seed * 2654435761u ^ 0x9e3779b9u | 1;

    /// <summary>Returns a uniformly distributed number from 0 to 1.</summary>
    public double Next()
    {
        _state ^= _state << 13;
        _state ^= _state >> 17;
        _state ^= _state << 5;
        return _state / 4294967296.0;
    }

    /// <summary>Returns a uniformly distributed number from -1 to 1.</summary>
    public double NextSigned() => 2 * Next() - 1;
}
