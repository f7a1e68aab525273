namespace Emberwatch.Engine;

/// <summary>Which clip of a sound comes next.</summary>
public enum ClipOrder : byte
{
    /// <summary>Any but the last one: they differ only a little.</summary>
    Any = 0,

    /// <summary>Step by step, and the last one for as long as the run goes on.</summary>
    Rising = 1,

    /// <summary>Step by step, back and forth: a tune.</summary>
    Turning = 2,
}

/// <summary>A sound as it is stored: compressed, decoded when asked.</summary>
public sealed class SoundData
{
    // What is longer than this many seconds is decoded while it plays.
    private const int LongSound = 10;

    private readonly byte[] _file;
    private readonly Lazy<short[]> _samples;

    internal SoundData(string name, byte[] file, bool loops, IReadOnlyList<string> clips, ClipOrder order)
    {
        Name = name;
        _file = file;
        Loops = loops;
        Clips = clips;
        Order = order;
        (Channels, Rate, Frames) = Qoa.Header(file);
        _samples = new Lazy<short[]>(Decode);
    }

    public string Name { get; }
    public int Channels { get; }
    public int Rate { get; }

    /// <summary>Samples for each channel.</summary>
    public int Frames { get; }

    public float Seconds => (float)Frames / Rate;

    /// <summary>Plays on from its end to its start without a seam.</summary>
    public bool Loops { get; }

    /// <summary>All clips of this sound, this one included: "Sounds/whip", "Sounds/whip_2", "Sounds/whip_3".</summary>
    public IReadOnlyList<string> Clips { get; }

    public ClipOrder Order { get; }

    /// <summary>Better decoded in pieces, with <see cref="Open"/>.</summary>
    public bool IsLong => Frames > LongSound * AudioPlayer.Rate;

    /// <summary>All samples, channels interleaved. Right for what is not <see cref="IsLong"/>.</summary>
    public short[] Samples => _samples.Value;

    /// <summary>Decodes now what would else be decoded when it is first heard.</summary>
    public void Prepare()
    {
        if (!IsLong)
            _ = _samples.Value;
    }

    public SoundReader Open() => new(Name, _file, Loops);

    private short[] Decode()
    {
        try
        {
            return Qoa.Decode(_file);
        }
        catch (Exception error)
        {
            Assets.Report($"{Name} stays silent: {error.Message}");
            return new short[Frames * Channels];
        }
    }
}
