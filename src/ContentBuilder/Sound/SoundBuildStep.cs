using System.Text.RegularExpressions;
using Emberwatch.Engine;
using Emberwatch.Synth;

namespace Emberwatch.ContentBuilder;

/// <summary>Build steps that render sounds. Each step depends on a sound recipe (JSON) and the instruments that it uses.</summary>
internal static partial class SoundBuildStep
{
    public static IEnumerable<BuildStep> CreateSteps(string audio, string version)
    {
        var library = new Lazy<SoundLibrary>(() => new SoundLibrary(audio));
        foreach (var folder in (string[])["music", "sfx"])
        {
            foreach (var file in Directory.GetFiles(Path.Combine(audio, folder), "*.json").Order(StringComparer.Ordinal))
            {
                var instruments = InstrumentPattern().Matches(File.ReadAllText(file)).Select(match => Path.Combine(audio, "instruments", match.Groups[1].Value + ".json")).Distinct();
                var name = Path.GetFileNameWithoutExtension(file);
                yield return new BuildStep("sound-" + name, version, [file, .. instruments.Where(File.Exists)], output => RenderClips(file, name, library.Value, output)) { IsExclusive = folder == "music" };
            }
        }
    }

    private static void RenderClips(string file, string name, SoundLibrary library, BuildStepOutput output)
    {
        var clips = library.GetClipNames(name);
        var paths = clips.Select(clip => "Sounds/" + clip).ToArray();
        var order = library.IsPingPongPitchSequence(name) ? ClipOrder.PingPong : library.IsPitchSequence(name) ? ClipOrder.Ascending : ClipOrder.Random;
        try
        {
            for (var i = 0; i < clips.Count; i++)
            {
                var clip = library.Render(clips[i]);
                output.Add(paths[i], paths[i] + ".qoa", Encode(clip));
                output.Index.Sounds.Add((paths[i], paths, order, clip.IsLoop));
            }
        }
        catch (RecipeException error)
        {
            throw new ContentException(file, error.Message);
        }
    }

    private static byte[] Encode(Clip clip)
    {
        static short Round(float value) => (short)Math.Clamp(MathF.Round(value * short.MaxValue), short.MinValue, short.MaxValue);
        var channels = clip.Left.SequenceEqual(clip.Right) ? 1 : 2;
        var samples = new short[clip.SampleCount * channels];
        for (var i = 0; i < clip.SampleCount; i++)
        {
            samples[i * channels] = Round(clip.Left[i]);
            if (channels == 2)
                samples[i * 2 + 1] = Round(clip.Right[i]);
        }

        return Qoa.Encode(samples, channels, Clip.SampleRate);
    }

    [GeneratedRegex("\"plays\"\\s*:\\s*\"([^\"]+)\"")]
    private static partial Regex InstrumentPattern();
}
