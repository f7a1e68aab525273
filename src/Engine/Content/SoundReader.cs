namespace Emberwatch.Engine;

/// <summary>Decodes a sound piece by piece, so that a long one starts at once and needs little room.</summary>
public sealed class SoundReader
{
    private readonly string name;
    private readonly byte[] file;
    private readonly bool loops;
    private readonly short[] frame;
    private int at = Qoa.FileHeader;
    private int start;
    private int end;

    internal SoundReader(string name, byte[] file, bool loops)
    {
        (this.name, this.file, this.loops) = (name, file, loops);
        (Channels, Rate, _) = Qoa.Header(file);
        frame = new short[Qoa.FrameLength * Channels];
    }

    public int Channels { get; }
    public int Rate { get; }

    /// <summary>
    /// Fills the buffer with the samples that come next, channels interleaved. Returns how many it got: less than asked
    /// only at the end of a sound that does not loop.
    /// </summary>
    public int Read(Span<short> samples)
    {
        var done = 0;
        while (done < samples.Length)
        {
            if (start == end && !NextFrame()) break;
            var count = Math.Min(end - start, samples.Length - done);
            frame.AsSpan(start, count).CopyTo(samples[done..]);
            start += count;
            done += count;
        }

        return done;
    }

    public void Rewind() => (at, start, end) = (Qoa.FileHeader, 0, 0);

    private bool NextFrame()
    {
        if (at >= file.Length)
        {
            if (!loops) return false;
            at = Qoa.FileHeader;
        }

        try
        {
            var (bytes, length) = Qoa.DecodeFrame(file.AsSpan(at), frame, Channels);
            at += bytes;
            (start, end) = (0, length * Channels);
            return true;
        }
        catch (Exception error)
        {
            // The device's own thread may be asking.
            MainThread.Post(() => Assets.Report($"{name} ends early: {error.Message}"));
            return false;
        }
    }
}
