namespace Emberwatch.Engine;

/// <summary>Streams a sound: decodes it in small pieces, so that it starts immediately and needs little memory.</summary>
public sealed class SoundReader
{
    private readonly string _name;
    private readonly byte[] _file;
    private readonly bool _loops;
    private readonly short[] _frame;
    private int _at = Qoa.FileHeader;
    private int _start;
    private int _end;

    internal SoundReader(string name, byte[] file, bool loops)
    {
        (_name, _file, _loops) = (name, file, loops);
        (Channels, Rate, _) = Qoa.Header(file);
        _frame = new short[Qoa.FrameLength * Channels];
    }

    public int Channels { get; }
    public int Rate { get; }

    /// <summary>
    /// Fills the buffer with the next samples, channels interleaved. Returns the number of samples read, which is less than
    /// requested only at the end of a sound that doesn't loop.
    /// </summary>
    public int Read(Span<short> samples)
    {
        var done = 0;
        while (done < samples.Length)
        {
            if (_start == _end && !NextFrame())
                break;
            var count = Math.Min(_end - _start, samples.Length - done);
            _frame.AsSpan(_start, count).CopyTo(samples[done..]);
            _start += count;
            done += count;
        }

        return done;
    }

    public void Rewind() => (_at, _start, _end) = (Qoa.FileHeader, 0, 0);

    private bool NextFrame()
    {
        if (_at >= _file.Length)
        {
            if (!_loops)
                return false;
            _at = Qoa.FileHeader;
        }

        try
        {
            var (bytes, length) = Qoa.DecodeFrame(_file.AsSpan(_at), _frame, Channels);
            _at += bytes;
            (_start, _end) = (0, length * Channels);
            return true;
        }
        catch (Exception error)
        {
            // This may run on the audio thread: leave logging to the main thread.
            MainThread.Post(() => Assets.Report($"{_name} ends early: {error.Message}"));
            return false;
        }
    }
}
