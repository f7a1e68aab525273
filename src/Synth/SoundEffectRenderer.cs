using Emberwatch.Synth.Effects;
using Emberwatch.Synth.Music;
using Emberwatch.Synth.Sources;

namespace Emberwatch.Synth;

internal static class SoundEffectRenderer
{
    public static Clip Render(SoundEffect effect, int variant, Func<string, Instrument> findInstrument)
    {
        var random = new SeededRandom(variant + 1);
        var shift = effect.Steps.Length > 0 ? effect.Steps[variant] : variant == 0 ? 0 : effect.Vary * random.NextSigned();
        var seed = 1000 * variant;

        var dry = new Clip(0);
        NoteRenderer.Render(new Instrument { About = "", Layers = effect.Layers }, new Note(0, 0, 69) { Velocity = 1, Transposition = shift }, dry, seed);
        foreach (var phrase in effect.Phrases)
            dry.Add(RenderPhrase(phrase, findInstrument(phrase.Plays), shift, seed));
        foreach (var filter in effect.Filters)
            dry.Apply(new StereoFilter(filter));

        if (effect.Room is { } room)
        {
            dry.EnsureSampleCount(dry.SampleCount + Clip.ToSamples(room.Decay));
            var wet = dry.Copy();
            wet.Apply(new Reverb(room, wet));
            wet.Scale(Decibels.ToGain(room.Gain));
            dry.Add(wet);
        }
        Mastering.Apply(dry, effect.Loudness, effect.Peak, loudness => loudness.MaxMomentaryLoudness);
        dry.Trim();
        return dry;
    }

    private static Clip RenderPhrase(MusicPhrase phrase, Instrument instrument, double shift, int seed)
    {
        var clip = new Clip(0);
        var (symbols, bars) = Notation.Parse([phrase.Notes]);
        var bar = phrase.Over / bars;
        foreach (var symbol in symbols)
            foreach (var name in symbol.Text.Split('+'))
            {
                var pitch = name is "x" or "X" or "o" ? 69 : Pitch.Parse(name);
                var note = new Note(phrase.At + symbol.Start * bar, symbol.Length * bar, pitch) { Velocity = symbol.Velocity, Transposition = shift };
                NoteRenderer.Render(instrument, note, clip, seed++);
            }
        clip.Pan(phrase.Pan, phrase.Gain);
        return clip;
    }
}
