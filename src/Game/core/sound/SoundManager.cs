namespace Bramwick.Sounds;

/// <summary>
/// Plays music and sound effects, from a persistent object. The first source in each list is shared by all sounds with
/// default settings. Sounds with their own volume, delay or loop get a separate source.
/// </summary>
public sealed class SoundManager : Component
{
    private static SoundManager? _instance;

    private readonly List<AudioPlaySource> bgmSourceList = [];
    private readonly List<AudioPlaySource> sfxSourceList = [];

    // Pooled sources. Looping sources are destroyed instead, because callers keep references to them.
    private readonly Stack<AudioPlaySource> _sourcePool = new();

    private const float DuckedVolume = 0.4f;

    private float _duckSecondsLeft; // remaining real seconds for which the music is quieter
    private float _duckFactor = 1; // current volume factor of the music

    public float bgmVolume = 1f;
    public float sfxVolume = 1f;
    public bool bgmOnOff;
    public bool sfxOnOff;

    public static SoundManager Instance
    {
        get
        {
            if (!_instance.IsAlive())
            {
                _instance = new SceneObject("SoundManager").Add<SoundManager>();
                Scenes.Persist(_instance.Object);
            }
            return _instance;
        }
    }

    public IReadOnlyList<AudioPlaySource> MusicSources => bgmSourceList;

    public IReadOnlyList<AudioPlaySource> EffectSources => sfxSourceList;

    private float EffectiveBgmVolume => bgmOnOff ? bgmVolume * _duckFactor : 0f;

    private float EffectiveSfxVolume => sfxOnOff ? sfxVolume : 0f;

    protected override void OnCreate()
    {
        AddSource(bgmSourceList, 1f).source.Loop = true;
        AddSource(sfxSourceList, 1f);
        OnSettingChanged();
    }

    protected override void OnDestroy()
    {
        AllStop();
        bgmSourceList.Clear();
        sfxSourceList.Clear();
        _sourcePool.Clear();
    }

    /// <summary>Lowers the volume of the music for some real seconds, so that an important sound can be heard.</summary>
    public void DuckMusic(float seconds) => _duckSecondsLeft = Math.Max(_duckSecondsLeft, seconds);

    protected override void OnUpdate()
    {
        _duckSecondsLeft = Math.Max(0, _duckSecondsLeft - Time.RealDelta);
        var duckFactor = _duckSecondsLeft > 0 ? Math.Max(DuckedVolume, _duckFactor - 6 * Time.RealDelta) : Math.Min(1, _duckFactor + 0.8f * Time.RealDelta);
        if (duckFactor != _duckFactor)
        {
            _duckFactor = duckFactor;
            foreach (var music in bgmSourceList)
                music.SetVolume(EffectiveBgmVolume);
        }
        ReleaseFinished(bgmSourceList);
        ReleaseFinished(sfxSourceList);
    }

    /// <summary>Replaces the current music. If this clip is already playing, it continues.</summary>
    public AudioPlaySource? PlayBGM(SoundData? clip, float volume = 1f, float delay = 0f, bool loop = true)
    {
        if (bgmSourceList.Count > 1 && bgmSourceList[1].source.Clip == clip)
            return bgmSourceList[0];
        StopBgmAll();
        return Play(bgmSourceList, clip, delay, loop, volume, EffectiveBgmVolume);
    }

    public AudioPlaySource? PlaySfx(SoundData? clip, float volume = 1f, float delay = 0f, bool loop = false) =>
        Play(sfxSourceList, clip, delay, loop, volume, EffectiveSfxVolume);

    public void StopBGM(AudioSource source) => Stop(bgmSourceList, source);

    public void StopSfx(AudioSource source) => Stop(sfxSourceList, source);

    public void StopBgmAll() => StopAll(bgmSourceList);

    public void StopSfxAll() => StopAll(sfxSourceList);

    public void AllStop()
    {
        StopBgmAll();
        StopSfxAll();
    }

    public void PauseBGM() => Pause(bgmSourceList);

    public void ResumeBGM() => Resume(bgmSourceList);

    public void AllPause()
    {
        Pause(bgmSourceList);
        Pause(sfxSourceList);
    }

    public void AllResume()
    {
        Resume(bgmSourceList);
        Resume(sfxSourceList);
    }

    public void SetBGMVolume(float volume)
    {
        bgmVolume = volume;
        OnSettingChanged();
    }

    public void SetSFXVolume(float volume)
    {
        sfxVolume = volume;
        OnSettingChanged();
    }

    public void SetBgmOnOff(bool on)
    {
        bgmOnOff = on;
        OnSettingChanged();
    }

    public void SetSfxOnOff(bool on)
    {
        sfxOnOff = on;
        OnSettingChanged();
    }

    public void OnSettingChanged()
    {
        foreach (var source in bgmSourceList)
            source.SetVolume(EffectiveBgmVolume);
        foreach (var source in sfxSourceList)
            source.SetVolume(EffectiveSfxVolume);
    }

    private AudioPlaySource? Play(List<AudioPlaySource> list, SoundData? clip, float delay, bool loop, float volume, float global)
    {
        if (clip is null)
            return null;
        if (delay == 0f && !loop && volume == 1f)
        {
            var sharedSource = list[0];
            sharedSource.localVolume = 1f;
            sharedSource.SetVolume(global);
            sharedSource.PlayOneShot(clip);
            return sharedSource;
        }
        var separateSource = AddSource(list, volume);
        separateSource.SetVolume(global);
        separateSource.source.Loop = loop;
        separateSource.source.Clip = clip;
        separateSource.source.Play(delay);
        separateSource.SecondsLeft = clip.Duration + delay;
        return separateSource;
    }

    private AudioPlaySource AddSource(List<AudioPlaySource> list, float volume)
    {
        if (!_sourcePool.TryPop(out var source))
            source = new AudioPlaySource(Object.Add<AudioSource>(), volume);
        source.localVolume = volume;
        list.Add(source);
        return source;
    }

    /// <summary>
    /// Releases the sources whose sound has ended. <see cref="AudioPlaySource.SecondsLeft"/> alone isn't enough: at double game
    /// speed, it reaches 0 before the end of the sound.
    /// </summary>
    private void ReleaseFinished(List<AudioPlaySource> list)
    {
        for (var i = list.Count - 1; i > 0; i--)
            if (!list[i].source.Loop && (list[i].SecondsLeft -= Time.Delta) <= 0 && list[i].IsFinished)
                StopAt(list, i);
    }

    private void Stop(List<AudioPlaySource> list, AudioSource source)
    {
        var index = list.FindIndex(it => it.source == source);
        if (index >= 0)
            StopAt(list, index);
    }

    private void StopAll(List<AudioPlaySource> list)
    {
        for (var i = list.Count - 1; i >= 0; i--)
            StopAt(list, i);
    }

    private void StopAt(List<AudioPlaySource> list, int index)
    {
        var source = list[index];
        source.Stop();
        if (index == 0)
            return;
        list.RemoveAt(index);
        if (source.source.Loop)
            source.Destroy();
        else
            _sourcePool.Push(source);
    }

    private static void Pause(List<AudioPlaySource> list)
    {
        Log.Info("SoundManager", $"Pause : pAudioList.Count{list.Count}");
        for (var i = list.Count - 1; i >= 0; i--)
        {
            Log.Info("SoundManager", $"Pause i : {i}{list[i].Name}");
            list[i].Pause();
        }
    }

    private static void Resume(List<AudioPlaySource> list)
    {
        Log.Info("SoundManager", $"Resume : pAudioList.Count{list.Count}");
        for (var i = list.Count - 1; i >= 0; i--)
        {
            Log.Info("SoundManager", $"Resume i : {i}{list[i].Name}");
            list[i].UnPause();
        }
    }
}
