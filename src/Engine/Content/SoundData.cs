namespace Emberwatch.Engine;

/// <summary>The order in which the clips of a sound are played.</summary>
public enum ClipOrder : byte
{
    /// <summary>Plays the clips in random order, but never the same one twice in a row.</summary>
    Random = 0,

    /// <summary>Plays the clips in order, then repeats the last one. After a pause, starts with the first clip again.</summary>
    Ascending = 1,

    /// <summary>Plays the clips forwards, then backwards to the first one, and so on. Used for melodies.</summary>
    PingPong = 2,
}

/// <summary>A compressed sound. It is decoded at its first use.</summary>
public sealed class SoundData
{
    // Seconds. Longer sounds are streamed, that is, decoded while they play.
    private const int MaxDecodedSeconds = 10;

    private readonly byte[] _encodedSound;
    private readonly Lazy<short[]> _samples;

    internal SoundData(string name, byte[] encodedSound, bool loops, IReadOnlyList<string> clips, ClipOrder order)
    {
        Name = name;
        _encodedSound = encodedSound;
        IsLooping = loops;
        Clips = clips;
        ClipOrder = order;
        (Channels, SampleRate, SamplesPerChannel) = Qoa.ReadHeader(encodedSound);
        _samples = new Lazy<short[]>(Decode);
    }

    public string Name { get; }
    public int Channels { get; }
    public int SampleRate { get; }

    public int SamplesPerChannel { get; }

    public float Duration => (float)SamplesPerChannel / SampleRate;

    public bool IsLooping { get; }

    /// <summary>Names of all clips that can play for this sound, itself included, such as "Sounds/whip" and "Sounds/whip_2".</summary>
    public IReadOnlyList<string> Clips { get; }

    public ClipOrder ClipOrder { get; }

    /// <summary>Whether to stream the sound with <see cref="OpenReader"/> instead of reading all <see cref="Samples"/>.</summary>
    public bool IsStreamed => SamplesPerChannel > MaxDecodedSeconds * AudioPlayer.SampleRate;

    /// <summary>
    /// All samples, with interleaved channels. For long sounds (<see cref="IsStreamed"/>), use <see cref="OpenReader"/> instead.
    /// </summary>
    public short[] Samples => _samples.Value;

    /// <summary>Decodes the sound now instead of when it is first played.</summary>
    public void Preload()
    {
        if (!IsStreamed)
            _ = _samples.Value;
    }

    public SoundReader OpenReader() => new(Name, _encodedSound, IsLooping);

    private short[] Decode()
    {
        try
        {
            return Qoa.Decode(_encodedSound);
        }
        catch (Exception error)
        {
            Assets.WarnOnce($"{Name} can't be decoded and stays silent: {error.Message}");
            return new short[SamplesPerChannel * Channels];
        }
    }
}
