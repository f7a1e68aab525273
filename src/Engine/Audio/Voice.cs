namespace Emberwatch.Engine;

/// <summary>A sound that is being played. Short sounds are decoded completely before they start, long ones are streamed.</summary>
internal sealed class Voice
{
    private const int BufferFrameCount = 4096;

    private short[] _samples = [];
    private short[]? _streamBuffer;
    private SoundReader? _reader;
    private int _channels;
    private int _frameCount; // number of audio frames in _samples; a frame has one sample per channel
    private int _remainingFrames;
    private bool _canReadMore;
    private double _position; // playback position in _samples, in audio frames
    private double _playedFrames;
    private float _currentGain;

    public AudioSource? Owner;
    public SoundData? Sound;

    /// <summary>Whether this voice plays <see cref="AudioSource.Clip"/> and not a one-shot.</summary>
    public bool IsMain;

    public bool IsPaused;
    public bool IsLooping;

    /// <summary>
    /// Volume of this sound before <see cref="AudioSource.Volume"/> is applied. <see cref="Gain"/> is the product of both.
    /// </summary>
    public float SoundGain;
    public float Gain;
    public float Pitch;

    /// <summary>Seconds until the sound starts.</summary>
    public double Delay;

    /// <summary>Whether the voice is fading out before it stops. Stopping immediately would cause a click.</summary>
    public bool IsFadingOut;

    public double StartTime;

    public bool IsPlaying => Owner is not null && !IsFadingOut;

    public void Start(SoundData sound)
    {
        (Sound, _channels, _position, _playedFrames, IsPaused, IsFadingOut) = (sound, sound.Channels, 0, 0, false, false);
        _currentGain = -1;
        _reader = sound.IsStreamed ? sound.OpenReader() : null;
        if (_reader is null)
        {
            (_samples, _frameCount) = (sound.Samples, sound.SamplesPerChannel);
            return;
        }
        _samples = _streamBuffer ??= new short[BufferFrameCount * 2];
        (_frameCount, _remainingFrames) = (0, sound.SamplesPerChannel);
        ReadMore();
    }

    public void Free() => (Owner, Sound, _samples, _reader) = (null, null, [], null);

    /// <summary>Mixes the sound into the buffer. Returns false when the sound has ended.</summary>
    public bool Mix(Span<float> stereo)
    {
        if (Delay > 0)
        {
            var left = (int)Math.Round(Delay * AudioPlayer.SampleRate);
            var silentFrames = Math.Min(stereo.Length / 2, left);
            Delay = (left - silentFrames) / (double)AudioPlayer.SampleRate;
            stereo = stereo[(silentFrames * 2)..];
            if (IsFadingOut || stereo.Length == 0)
                return !IsFadingOut;
        }
        _canReadMore = _reader is not null && (_remainingFrames > 0 || IsLooping);
        // Change the volume gradually over the length of the buffer, to avoid clicks.
        var target = IsFadingOut || IsPaused ? 0 : Gain;
        if (_currentGain < 0)
            _currentGain = target;
        var gainStep = (target - _currentGain) * 2 / stereo.Length;
        var step = (double)Pitch * Sound!.SampleRate / AudioPlayer.SampleRate;
        if (_currentGain == 0 && target == 0)
            return !IsFadingOut && (IsPaused || Skip(stereo.Length / 2 / (double)AudioPlayer.SampleRate));
        for (var i = 0; i < stereo.Length; i += 2)
        {
            // Decode more when the last frame is reached, not after it: interpolation needs the next frame, too.
            if (_position >= (_canReadMore ? _frameCount - 1 : _frameCount) && !ReadMore())
                return false;
            var frame = (int)_position;
            var fraction = (float)(_position - frame);
            var now = frame * _channels;
            var next = frame + 1 < _frameCount ? now + _channels : IsLooping ? 0 : now;
            var right = _channels - 1;
            _currentGain += gainStep;
            stereo[i] += (_samples[now] + (_samples[next] - _samples[now]) * fraction) * _currentGain;
            stereo[i + 1] += (_samples[now + right] + (_samples[next + right] - _samples[now + right]) * fraction) * _currentGain;
            _position += step;
        }
        _playedFrames += stereo.Length / 2 * step;
        _currentGain = target;
        return !IsFadingOut;
    }

    /// <summary>Advances the sound without mixing it. Returns false when the sound has ended.</summary>
    public bool Skip(double seconds)
    {
        if (IsFadingOut)
            return false;
        if (IsPaused)
            return true;
        if (Delay > 0)
        {
            Delay -= seconds;
            return true;
        }
        _playedFrames += seconds * Pitch * Sound!.SampleRate;
        if (_reader is null)
            _position = IsLooping ? _playedFrames % _frameCount : _playedFrames;
        return IsLooping || _playedFrames < Sound.SamplesPerChannel;
    }

    /// <summary>Decodes the next audio frames, or restarts the loop. Returns false at the end of the sound.</summary>
    private bool ReadMore()
    {
        if (_reader is null)
        {
            if (!IsLooping)
                return false;
            _position -= _frameCount;
            return true;
        }
        if (_remainingFrames == 0 && !IsLooping)
            return false;
        var keptFrames = Math.Min(_frameCount, 1);
        if (keptFrames > 0)
            Array.Copy(_samples, (_frameCount - 1) * _channels, _samples, 0, _channels);
        _position -= _frameCount - keptFrames;
        var freeFrames = _samples.Length / 2 - keptFrames;
        if (_remainingFrames == 0)
        {
            _reader.Rewind();
            _remainingFrames = Sound!.SamplesPerChannel;
        }
        var readFrames = _reader.Read(_samples.AsSpan(keptFrames * _channels, Math.Min(freeFrames, _remainingFrames) * _channels)) / _channels;
        _remainingFrames = readFrames > 0 ? _remainingFrames - readFrames : 0;
        _frameCount = keptFrames + readFrames;
        _canReadMore = _remainingFrames > 0 || IsLooping;
        return readFrames > 0;
    }
}
