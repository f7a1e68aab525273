namespace Bramwick.Sounds;

public enum ESoundType
{
    SFX = 0,
    BGM = 1,
}

/// <summary>Playback settings from the template.</summary>
public sealed class SoundPlayData
{
    public float volume = 1f;
    public float pitch = 1f; // ignored, although templates set it
    public bool loop;
    public float delay; // seconds
    public ESoundType soundType;
}

/// <summary>Plays a sound when its object is enabled.</summary>
public abstract class SoundPlayer : Component
{
    public bool playOnEnable = true;
    public SoundPlayData playData = new();

    private AudioPlaySource? curLoopingSource;

    public abstract void Play();

    /// <summary>Logs an error if no clip is assigned. Currently unused.</summary>
    public virtual void Validate() { }

    public void Play(SoundData? clip)
    {
        var manager = SoundManager.Instance;
        Log.Info("Sound Player", $"Play{playData.soundType} : {clip?.Name}, delay : {playData.delay}, volume : {playData.volume}\npath:{GetGameObjectFullPath()}");
        if (playData.soundType == ESoundType.BGM)
        {
            manager.PlayBGM(clip, playData.volume, playData.delay);
            return;
        }
        var source = manager.PlaySfx(clip, playData.volume, playData.delay, playData.loop);
        if (playData.loop)
            curLoopingSource = source;
    }

    public void StopLoopingSound()
    {
        if (curLoopingSource is { } playSource && playSource.source.IsAlive())
            SoundManager.Instance.StopSfx(playSource.source);
        curLoopingSource = null;
    }

    public string GetGameObjectFullPath() => Object.GetFullPath();

    protected override void OnEnable()
    {
        if (playOnEnable)
            SoundPlayerHelper.EnqueueSound(this);
    }

    protected override void OnDisable()
    {
        if (playOnEnable)
            SoundPlayerHelper.RemoveSound(this);
        StopLoopingSound();
    }
}

public sealed class SoundPlayer_clip : SoundPlayer
{
    public SoundData? clip;

    public override void Play() => Play(clip);

    public override void Validate()
    {
        if (clip is null)
            Log.Error("Sound Player", "clip이 비어있습니다.\npath: " + GetGameObjectFullPath());
    }
}

/// <summary>Currently unused.</summary>
public sealed class SoundPlayer_randomClip : SoundPlayer
{
    public List<SoundData?> clips = [];

    public override void Play()
    {
        if (clips.Count > 0)
            Play(GetRandomClip());
    }

    public override void Validate()
    {
        if (clips.Count == 0 || clips.Contains(null))
            Log.Error("Sound Player", "clip이 비어있습니다.\npath: " + GetGameObjectFullPath());
    }

    private SoundData? GetRandomClip() => clips[GlobalRandom.Range(0, clips.Count)];
}

/// <summary>Plays a sound by its key in the sound table.</summary>
public sealed class SoundPlayer_key : SoundPlayer
{
    public int soundKey;

    public override void Play() => SoundController.Instance.PlaySoundByKey(soundKey);
}
