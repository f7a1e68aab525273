namespace Emberwatch.Engine;

/// <summary>Streams a sound: decodes it in small pieces, so that it starts immediately and needs little memory.</summary>
public sealed class SoundReader
{
    private readonly string _name;
    private readonly byte[] _encodedSound;
    private readonly bool _isLooping;
    private readonly short[] _decodedFrame;
    private int _filePosition = Qoa.FileHeaderSize;
    private int _sampleIndex;
    private int _sampleCount;

    internal SoundReader(string name, byte[] encodedSound, bool loops)
    {
        (_name, _encodedSound, _isLooping) = (name, encodedSound, loops);
        (Channels, SampleRate, _) = Qoa.ReadHeader(encodedSound);
        _decodedFrame = new short[Qoa.SamplesPerFrame * Channels];
    }

    public int Channels { get; }
    public int SampleRate { get; }

    /// <summary>
    /// Fills the buffer with the next samples, channels interleaved. Returns the number of samples read, which is less than
    /// requested only at the end of a sound that doesn't loop.
    /// </summary>
    public int Read(Span<short> samples)
    {
        var done = 0;
        while (done < samples.Length)
        {
            if (_sampleIndex == _sampleCount && !DecodeNextFrame())
                break;
            var count = Math.Min(_sampleCount - _sampleIndex, samples.Length - done);
            _decodedFrame.AsSpan(_sampleIndex, count).CopyTo(samples[done..]);
            _sampleIndex += count;
            done += count;
        }

        return done;
    }

    public void Rewind() => (_filePosition, _sampleIndex, _sampleCount) = (Qoa.FileHeaderSize, 0, 0);

    private bool DecodeNextFrame()
    {
        if (_filePosition >= _encodedSound.Length)
        {
            if (!_isLooping)
                return false;
            _filePosition = Qoa.FileHeaderSize;
        }

        try
        {
            var (bytes, length) = Qoa.DecodeFrame(_encodedSound.AsSpan(_filePosition), _decodedFrame, Channels);
            _filePosition += bytes;
            (_sampleIndex, _sampleCount) = (0, length * Channels);
            return true;
        }
        catch (Exception error)
        {
            // Log on the main thread. This code may run on the audio thread, which must not wait for the disk.
            MainThread.Post(() => Assets.WarnOnce($"{_name} ends early, because a frame can't be decoded: {error.Message}"));
            return false;
        }
    }
}
