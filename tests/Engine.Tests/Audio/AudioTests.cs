namespace Emberwatch.Engine.Tests.Audio;

/// <summary>
/// Runs without an audio device: the tests either pull samples from the mixer themselves or let sounds play silently.
/// </summary>
public sealed class AudioTests
{
    private readonly AudioSource _source;

    public AudioTests()
    {
        HeadlessHost.Reset();
        Mix(4000); // lets the sounds of earlier tests fade out
        _source = new SceneObject("radio").Add<AudioSource>();
    }

    // The second length is streamed: long sounds are decoded while they play.
    [Theory]
    [InlineData(1000)]
    [InlineData(11 * AudioPlayer.SampleRate)]
    public void A_loop_continues_without_a_gap(int frames)
    {
        var sound = CreateTone(frames);
        (_source.Clip, _source.Loop) = (sound, true);
        _source.Play();
        var heard = Mix(frames * 2 + 500);
        for (var i = 0; i < heard.Length; i++)
            Assert.True(MathF.Abs(heard[i] - sound.Samples[i / 2 % frames] / 32768f) < 1e-5f, $"frame {i / 2}");
        Assert.True(_source.IsPlaying);
    }

    [Theory]
    [InlineData(1000)]
    [InlineData(11 * AudioPlayer.SampleRate)]
    public void A_sound_stops_at_its_end(int frames)
    {
        _source.Clip = CreateTone(frames);
        _source.Play();
        Assert.Contains(Mix(frames)[^200..], it => it != 0);
        Assert.All(Mix(1000)[10..], it => Assert.Equal(0, it));
        Assert.False(_source.IsPlaying);
    }

    [Fact]
    public void Pitch_delay_and_volume_apply_to_the_playing_sound()
    {
        _source.Clip = CreateTone(4000);
        _source.Pitch = 2;
        _source.Play(delay: 1000f / AudioPlayer.SampleRate);
        var heard = Mix(1100);
        Assert.All(heard[..2000], it => Assert.Equal(0, it));
        Assert.Equal(_source.Clip.Samples[100] / 32768f, heard[2100], 3);
        _source.Volume = 0.5f;
        Mix(100); // volume changes are smoothed
        Assert.Equal(_source.Clip.Samples[600] / 65536f, Mix(200)[200], 3);
        Mix(1700);
        Assert.False(_source.IsPlaying);
    }

    [Fact]
    public void Without_an_audio_device_sounds_end_in_real_time_and_can_be_paused()
    {
        _source.Clip = CreateTone(AudioPlayer.SampleRate);
        Time.Scale = 0;
        _source.Play();
        HeadlessHost.RunFor(0.9f);
        Assert.True(_source.IsPlaying);
        _source.Pause();
        Assert.False(_source.IsPlaying);
        HeadlessHost.RunFor(1);
        _source.Resume();
        Assert.True(_source.IsPlaying);
        HeadlessHost.RunFor(0.2f);
        Assert.False(_source.IsPlaying);
    }

    [Fact]
    public void One_shots_overlap_but_the_same_sound_uses_few_voices()
    {
        var (hit, other) = (CreateTone(AudioPlayer.SampleRate, "hit"), CreateTone(AudioPlayer.SampleRate, "other"));
        for (var i = 0; i < 40; i++)
        {
            _source.PlayOneShot(hit);
            _source.PlayOneShot(hit);
            HeadlessHost.RunFrames(3);
        }
        _source.PlayOneShot(other);
        HeadlessHost.RunFrames(1);
        Assert.Equal(4 + 1, Mix(10 * SamplesPerPeriod).Average() * 32768 / DcOffset, 1);
        _source.Object.SetActive(false);
        Assert.False(_source.IsPlaying);
        Mix(100);
        Assert.All(Mix(100), it => Assert.Equal(0, it));
    }

    [Fact]
    public void A_minimized_game_fades_its_sound_out_and_in()
    {
        (_source.Clip, _source.Loop) = (CreateTone(10 * SamplesPerPeriod), true);
        _source.Play();
        Mix(100);
        List<float> heard = [.. Mix(1000)];
        AudioPlayer.IsWindowMinimized = true;
        heard.AddRange(Mix(1024));
        Assert.Equal(0, heard[^1]);
        AudioPlayer.IsWindowMinimized = false;
        heard.AddRange(Mix(AudioPlayer.SampleRate));
        Assert.Equal((4000 + DcOffset) / 32768f, heard[^(2 * SamplesPerPeriod)..].Max(), 3);
        for (var i = 2; i < heard.Count; i++)
            Assert.InRange(heard[i] - heard[i - 2], -0.02f, 0.02f);
    }

    private const int SamplesPerPeriod = 126;

    // DC offset of the test tone, so that the average of the mix tells how many voices play.
    private const int DcOffset = 500;

    private static SoundData CreateTone(int frames, string name = "tone")
    {
        var samples = new short[frames];
        for (var i = 0; i < frames; i++)
            samples[i] = (short)(MathF.Sin(i * MathF.Tau / SamplesPerPeriod) * 4000 + DcOffset);
        return new SoundData(name, Qoa.Encode(samples, 1, AudioPlayer.SampleRate), true, [name], ClipOrder.Random);
    }

    /// <summary>Mixes in blocks, as an audio device requests them.</summary>
    private static float[] Mix(int frames)
    {
        var all = new float[frames * 2];
        for (var at = 0; at < all.Length; at += 1024)
            AudioPlayer.Mix(all.AsSpan(at, Math.Min(1024, all.Length - at)));
        return all;
    }
}
