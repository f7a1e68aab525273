namespace Emberwatch.Engine;

/// <summary>A sound that is being played. Short sounds are decoded at once, long ones are streamed.</summary>
internal sealed class Voice
{
    private const int PieceLength = 4096;

    private short[] _samples = [];
    private short[]? _piece;
    private SoundReader? _reader;
    private int _channels;
    private int _frames; // frames in _samples
    private int _unread;
    private bool _canReadOn;
    private double _at; // frame index in _samples
    private double _played;
    private float _loudness;

    public AudioSource? Owner;
    public SoundData? Sound;

    /// <summary>Whether this is the source's own clip, not a one-shot.</summary>
    public bool IsMain;

    public bool Paused;
    public bool Loop;

    /// <summary>Volume of this sound alone. <see cref="Gain"/> includes the volume of the source.</summary>
    public float OwnGain;
    public float Gain;
    public float Pitch;

    /// <summary>Seconds until the sound starts.</summary>
    public double Delay;

    /// <summary>Whether the voice is fading out before it stops. Stopping immediately would cause a click.</summary>
    public bool Ending;

    public double Started;

    public bool Playing => Owner is not null && !Ending;

    public void Begin(SoundData sound)
    {
        (Sound, _channels, _at, _played, Paused, Ending) = (sound, sound.Channels, 0, 0, false, false);
        _loudness = -1;
        _reader = sound.IsLong ? sound.Open() : null;
        if (_reader is null)
        {
            (_samples, _frames) = (sound.Samples, sound.Frames);
            return;
        }
        _samples = _piece ??= new short[PieceLength * 2];
        (_frames, _unread) = (0, sound.Frames);
        ReadOn();
    }

    public void Free() => (Owner, Sound, _samples, _reader) = (null, null, [], null);

    /// <summary>Adds the sound to the buffer. Returns false when it has ended.</summary>
    public bool Mix(Span<float> stereo)
    {
        if (Delay > 0)
        {
            var left = (int)Math.Round(Delay * AudioPlayer.Rate);
            var silent = Math.Min(stereo.Length / 2, left);
            Delay = (left - silent) / (double)AudioPlayer.Rate;
            stereo = stereo[(silent * 2)..];
            if (Ending || stereo.Length == 0)
                return !Ending;
        }
        _canReadOn = _reader is not null && (_unread > 0 || Loop);
        // Change the volume gradually over the length of the buffer, to avoid clicks.
        var target = Ending || Paused ? 0 : Gain;
        if (_loudness < 0)
            _loudness = target;
        var change = (target - _loudness) * 2 / stereo.Length;
        var step = (double)Pitch * Sound!.Rate / AudioPlayer.Rate;
        if (_loudness == 0 && target == 0)
            return !Ending && (Paused || Skip(stereo.Length / 2 / (double)AudioPlayer.Rate));
        for (var i = 0; i < stereo.Length; i += 2)
        {
            if (_at >= (_canReadOn ? _frames - 1 : _frames) && !ReadOn()) // interpolation also needs the next frame, so decode it in time
                return false;
            var frame = (int)_at;
            var share = (float)(_at - frame);
            var now = frame * _channels;
            var next = frame + 1 < _frames ? now + _channels : Loop ? 0 : now;
            var right = _channels - 1;
            _loudness += change;
            stereo[i] += (_samples[now] + (_samples[next] - _samples[now]) * share) * _loudness;
            stereo[i + 1] += (_samples[now + right] + (_samples[next + right] - _samples[now + right]) * share) * _loudness;
            _at += step;
        }
        _played += stereo.Length / 2 * step;
        _loudness = target;
        return !Ending;
    }

    /// <summary>Advances the sound without mixing it. Returns false when it has ended.</summary>
    public bool Skip(double seconds)
    {
        if (Ending)
            return false;
        if (Paused)
            return true;
        if (Delay > 0)
        {
            Delay -= seconds;
            return true;
        }
        _played += seconds * Pitch * Sound!.Rate;
        if (_reader is null)
            _at = Loop ? _played % _frames : _played;
        return Loop || _played < Sound.Frames;
    }

    /// <summary>Decodes the next frames, or starts the loop again. Returns false at the end of the sound.</summary>
    private bool ReadOn()
    {
        if (_reader is null)
        {
            if (!Loop)
                return false;
            _at -= _frames;
            return true;
        }
        if (_unread == 0 && !Loop)
            return false;
        var kept = Math.Min(_frames, 1);
        if (kept > 0)
            Array.Copy(_samples, (_frames - 1) * _channels, _samples, 0, _channels);
        _at -= _frames - kept;
        var room = _samples.Length / 2 - kept;
        if (_unread == 0)
        {
            _reader.Rewind();
            _unread = Sound!.Frames;
        }
        var read = _reader.Read(_samples.AsSpan(kept * _channels, Math.Min(room, _unread) * _channels)) / _channels;
        _unread = read > 0 ? _unread - read : 0;
        _frames = kept + read;
        _canReadOn = _unread > 0 || Loop;
        return read > 0;
    }
}
