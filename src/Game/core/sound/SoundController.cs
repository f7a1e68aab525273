using Bramwick.Sounds;
using Emberwatch.Engine;

namespace HVT;

/// <summary>Plays the sounds of the sound table by their keys.</summary>
public sealed class SoundController
{
    private static SoundController? _instance;

    private readonly Dictionary<SoundData, int> _steps = [];

    public static SoundController Instance => _instance ??= new SoundController();

    public void PlaySoundByKey(int key)
    {
        if (key == 0)
            return;
        var info = Table.Sound[key];
        if (string.IsNullOrEmpty(info.res) || info.volume == 0)
            return;
        if (ResourceManager.LoadAsset<SoundData>("Sounds/" + info.res) is not { } clip)
            return;
        if (info.category != ESoundCategory.none && !SoundCategoryController.Instance.TryAddCategory(info.category, clip.Seconds))
            return;
        var volume = info.volume / 100f;
        if (info.category == ESoundCategory.bgm)
            SoundManager.Instance.PlayBGM(clip, volume);
        else
            SoundManager.Instance.PlaySfx(Vary(clip), volume, info.delay / 1000f);
    }

    /// <summary>Sounds that are heard often exist in several recordings, or as a scale to climb.</summary>
    private SoundData? Vary(SoundData clip)
    {
        if (clip.Clips.Count < 2)
            return clip;
        var index = GlobalRandom.Range(0, clip.Clips.Count);
        if (clip.IsScale)
        {
            index = _steps.GetValueOrDefault(clip);
            _steps[clip] = (index + 1) % clip.Clips.Count;
        }
        return ResourceManager.LoadAsset<SoundData>(clip.Clips[index]);
    }
}
