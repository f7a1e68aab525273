namespace Emberwatch.Engine;

/// <summary>A sound as it is stored: compressed, decoded when asked.</summary>
public sealed class SoundData
{
    private readonly byte[] _file;
    private readonly Lazy<short[]> _samples;

    internal SoundData(string name, byte[] file, bool loops, IReadOnlyList<string> clips, bool steps)
    {
        Name = name;
        _file = file;
        Loops = loops;
        Clips = clips;
        IsScale = steps;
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

    /// <summary>The clips are one sound on rising pitches, to be played in turn; otherwise take any of them.</summary>
    public bool IsScale { get; }

    /// <summary>All samples, channels interleaved. Right for effects; decode music in pieces with <see cref="Open"/>.</summary>
    public short[] Samples => _samples.Value;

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
