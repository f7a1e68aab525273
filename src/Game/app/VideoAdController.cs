using Bramwick.Sounds;

namespace HVT;

/// <summary>Plays short animated clips as video ads, in rotation. Closing a clip early forfeits the reward.</summary>
public sealed class VideoAdController : ISimpleAdController
{
    private const float ClipDuration = 13;
    private const int NoAdAvailableCode = 0;

    /// <summary>Template of each clip, and the texture atlas pages to preload for it.</summary>
    private static readonly (string Template, string[] Pages)[] s_clips =
    [
        ("UI/Film/Fox", ["film_fox", "scene_lobby_plain"]),
        ("UI/Film/Dream", ["film_dream", "scene_lobby_cave"]),
        ("UI/Film/Soup", ["film_soup", "scene_lobby_volcano"]),
    ];

    private int _nextClipIndex;

    /// <summary>For testing: if set, every request fails with this error code.</summary>
    public string SimulatedErrorCode { get; set; } = GameConfig.GetEnvironmentVariable("EMBERWATCH_ADVERT_FAILURE", "");

    public Action<object?>? onRewardSuccess { get; set; }

    public Action<object?>? onRewardFail { get; set; }

    public void Init() { }

    public void ShowRewardedAd()
    {
        if (SimulatedErrorCode.Length > 0)
            ReportFailure(int.Parse(SimulatedErrorCode));
        else
            Show().Forget();
    }

    /// <summary>Plays a clip and reports the outcome, even after an error: the caller blocks input until then.</summary>
    private async Task Show()
    {
        var scene = CTS.Token;
        bool? wasWatched = null;
        try
        {
            wasWatched = await PlayClipAsync(scene);
        }
        finally
        {
            if (scene.IsCancellationRequested)
                SoundManager.Instance.AllResume(); // the callbacks that normally resume the sounds aren't called
            else if (wasWatched == true)
                onRewardSuccess?.Invoke(null);
            else
                ReportFailure(wasWatched is null ? NoAdAvailableCode : MediationErrorMessageConverter.ClosedEarlyCode);
        }
    }

    private async Task<bool> PlayClipAsync(CancellationToken scene)
    {
        var (template, pages) = s_clips[_nextClipIndex++ % s_clips.Length];
        Renderer.PreloadPages(pages);
        var clip = Template.Create(template, UiManager.StaticRoot.popup);
        clip.SetAsLastSibling();
        var left = false;
        Template.Create("UI/Film/LeaveAdvert", clip).GetInChildren<ButtonBase>()!.SetListener(() => left = true);
        var end = Time.RealNow + ClipDuration;
        try
        {
            await Async.Until(() => left || !clip.IsAlive() || Time.RealNow >= end, scene);
        }
        finally
        {
            if (clip.IsAlive())
                clip.DestroyNow(); // destroy the clip immediately: the caller resumes all sounds next, including the clip's
        }
        // The player may still be tapping when the clip ends: don't let that click a button.
        if (!left)
            Pointer.BlockClicks(IngameUiController.WindowClickBlockTime);
        return Time.RealNow >= end;
    }

    private void ReportFailure(int code) => onRewardFail?.Invoke(new Dictionary<string, object?> { ["errorCode"] = code });
}
