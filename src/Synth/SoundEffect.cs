using Emberwatch.Synth.Effects;

namespace Emberwatch.Synth;

/// <summary>Sound recipe (JSON) of a sound effect.</summary>
internal sealed record SoundEffect
{
    public required string About { get; init; }

    /// <summary>Target loudness of the loudest moment, in LUFS.</summary>
    public double Loudness { get; init; } = -20;

    /// <summary>Max. peak level in decibels.</summary>
    public double Peak { get; init; } = -3;

    /// <summary>Number of slightly different clips, for sounds that are played often.</summary>
    public int Variants { get; init; } = 1;

    /// <summary>Max. pitch shift of the variants, in semitones.</summary>
    public double Vary { get; init; } = 0.6;

    /// <summary>
    /// Transpositions in semitones. If set, the sound has one clip for each transposition instead of random variants.
    /// </summary>
    public double[] Steps { get; init; } = [];

    /// <summary>
    /// Whether the clips of the <see cref="Steps"/> are played forward and backward in turn. If false, the last clip repeats.
    /// </summary>
    public bool Turns { get; init; }

    public Layer[] Layers { get; init; } = [];
    public MusicPhrase[] Phrases { get; init; } = [];
    public FilterSettings[] Filters { get; init; } = [];
    public ReverbSettings? Room { get; init; }

    public int ClipCount => Steps.Length > 0 ? Steps.Length : Variants;
}

/// <summary>A few notes that an instrument plays within a sound effect.</summary>
internal sealed record MusicPhrase
{
    /// <summary>Name of the instrument that plays the notes.</summary>
    public required string Plays { get; init; }

    /// <summary>Notes in text notation, such as "C5 E5 [G5 C6]", see <see cref="Music.Notation"/>.</summary>
    public required string Notes { get; init; }

    /// <summary>Total duration of the notes in seconds.</summary>
    public required double Over { get; init; }

    public double At { get; init; }
    public double Gain { get; init; }
    public double Pan { get; init; }
}
