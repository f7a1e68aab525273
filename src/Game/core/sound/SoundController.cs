using Bramwick.Sounds;
using Emberwatch.Engine;

namespace HVT;

/// <summary>Plays the sounds of the sound table by their keys.</summary>
public sealed class SoundController
{
    private static SoundController? _instance;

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
            SoundManager.Instance.PlaySfx(clip, volume, info.delay / 1000f);
    }
}
