using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder.Tests.Formats;

public class SoundFormatTests
{
    /// <summary>Lengths around the boundaries of slices (20 samples) and frames (5120 samples).</summary>
    [Theory, InlineData(1, 1), InlineData(20, 2), InlineData(5119, 2), InlineData(5121, 1), InlineData(12345, 2)]
    public void An_encoded_sound_keeps_its_length_and_is_decoded_with_little_noise(int frames, int channels)
    {
        var samples = CreateSamples(frames, channels);
        var file = Qoa.Encode(samples, channels, 44100);
        Assert.Equal((channels, 44100, frames), Qoa.ReadHeader(file));

        var back = Qoa.Decode(file);
        Assert.Equal(samples.Length, back.Length);
        var noise = Math.Sqrt(samples.Zip(back, (a, b) => (double)(a - b) * (a - b)).Average());
        Assert.True(noise < 180, $"The noise is {noise:0}: more than 32 dB below the tune was expected.");
    }

    [Fact]
    public void A_loop_read_in_blocks_continues_at_its_start_without_a_gap()
    {
        var file = Qoa.Encode(CreateSamples(7000, 2), 2, 44100);
        var whole = Qoa.Decode(file);
        var reader = new SoundReader("tone", file, loops: true);
        var heard = new short[whole.Length * 2 + 600];
        for (var at = 0; at < heard.Length; at += 700)
        {
            var piece = heard.AsSpan(at, Math.Min(700, heard.Length - at));
            Assert.Equal(piece.Length, reader.Read(piece));
        }

        Assert.Equal([.. whole, .. whole, .. whole[..600]], heard);
        Assert.Equal(whole.Length, new SoundReader("tone", file, loops: false).Read(new short[whole.Length * 2]));
    }

    private static short[] CreateSamples(int frames, int channels) =>
        [.. Enumerable.Range(0, frames * channels).Select(i => (short)(9000 * Math.Sin(i / channels * 0.05 * (1 + i % channels)) + 4000 * Math.Sin(i / channels * 0.31)))];
}
