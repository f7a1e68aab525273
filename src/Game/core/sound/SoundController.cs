using Bramwick.Sounds;

namespace HVT;

/// <summary>Plays the sounds of the sound table by their keys.</summary>
public sealed class SoundController
{
    private static SoundController? _instance;

    // A crowd asks hundreds of times a second: no path is put together twice.
    private readonly Dictionary<SoundInfo, SoundData?> _clips = [];

    public static SoundController Instance => _instance ??= new SoundController();

    /// <summary>Reads a sound that will be heard later, from a file that is large.</summary>
    public void Prepare(int key)
    {
        if (Table.Sound.TryGetValue(key, out var info) && !string.IsNullOrEmpty(info.res))
            Find(info);
    }

    public void PlaySoundByKey(int key)
    {
        if (key == 0)
            return;
        var info = Table.Sound[key];
        if (string.IsNullOrEmpty(info.res) || info.volume == 0)
            return;
        if (Find(info) is not { } clip)
            return;
        if (info.category != ESoundCategory.none && !SoundCategoryController.Instance.TryAddCategory(info.category, clip.Seconds))
            return;
        var volume = info.volume / 100f;
        if (info.category == ESoundCategory.bgm)
            SoundManager.Instance.PlayBGM(clip, volume);
        else
            SoundManager.Instance.PlaySfx(clip, volume, info.delay / 1000f);
    }

    private SoundData? Find(SoundInfo info)
    {
        if (!_clips.TryGetValue(info, out var clip))
            _clips.Add(info, clip = ResourceManager.LoadAsset<SoundData>("Sounds/" + info.res));
        return clip;
    }
}
