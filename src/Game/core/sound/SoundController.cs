using Bramwick.Sounds;

namespace HVT;

/// <summary>Plays sounds by their key in the sound table.</summary>
public sealed class SoundController
{
    private static SoundController? _instance;

    // Cached, so that the path isn't built again each time: large battles play hundreds of sounds per second.
    private readonly Dictionary<SoundInfo, SoundData?> _clipCache = [];

    public static SoundController Instance => _instance ??= new SoundController();

    /// <summary>Loads a sound in advance. Useful for large files.</summary>
    public void Preload(int key)
    {
        if (Table.Sound.TryGetValue(key, out var info) && !string.IsNullOrEmpty(info.res))
            LoadClip(info);
    }

    public void PlaySoundByKey(int key)
    {
        if (key == 0)
            return;
        var info = Table.Sound[key];
        if (string.IsNullOrEmpty(info.res) || info.volume == 0)
            return;
        if (LoadClip(info) is not { } clip)
            return;
        if (info.category != ESoundCategory.none && !SoundCategoryController.Instance.TryAddCategory(info.category, clip.Duration))
            return;
        var volume = info.volume / 100f;
        if (info.category == ESoundCategory.bgm)
            SoundManager.Instance.PlayBGM(clip, volume);
        else
            SoundManager.Instance.PlaySfx(clip, volume, info.delay / 1000f);
    }

    private SoundData? LoadClip(SoundInfo info)
    {
        if (!_clipCache.TryGetValue(info, out var clip))
            _clipCache.Add(info, clip = ResourceManager.LoadAsset<SoundData>("Sounds/" + info.res));
        return clip;
    }
}
