using Bramwick.Sounds;

namespace HVT;

/// <summary>Plays short animated clips as video ads, in rotation. Closing a clip early forfeits the reward.</summary>
public sealed class FilmAdController : ISimpleAdController
{
    private const float Seconds = 13;
    private const int NoFilm = 0;

    /// <summary>Template of each clip, and the texture pages to preload for it.</summary>
    private static readonly (string Template, string[] Pages)[] s_films =
    [
        ("UI/Film/Fox", ["film_fox", "scene_lobby_plain"]),
        ("UI/Film/Dream", ["film_dream", "scene_lobby_cave"]),
        ("UI/Film/Soup", ["film_soup", "scene_lobby_volcano"]),
    ];

    private int _next;

    /// <summary>For testing: if set, every request fails with this error code.</summary>
    public string Failure { get; set; } = GameConfig.Text("EMBERWATCH_ADVERT_FAILURE", "");

    public Action<object?>? onRewardSuccess { get; set; }

    public Action<object?>? onRewardFail { get; set; }

    public void Init() { }

    public void ShowRewardedAd()
    {
        if (Failure.Length > 0)
            Fail(int.Parse(Failure, System.Globalization.CultureInfo.InvariantCulture));
        else
            Show().Forget();
    }

    /// <summary>Plays a clip and reports the outcome, even after an error: the caller blocks input until then.</summary>
    private async Task Show()
    {
        var scene = CTS.Token;
        bool? watched = null;
        try
        {
            watched = await IsWatched(scene);
        }
        finally
        {
            if (scene.IsCancellationRequested)
                SoundManager.Instance.AllResume(); // no callback after a scene change, so resume the sounds here
            else if (watched == true)
                onRewardSuccess?.Invoke(null);
            else
                Fail(watched is null ? NoFilm : MediationErrorMessageConverter.ClosedEarly);
        }
    }

    private async Task<bool> IsWatched(CancellationToken scene)
    {
        var (template, pages) = s_films[_next++ % s_films.Length];
        Renderer.LoadAhead(pages);
        var film = Template.Create(template, UiManager.StaticRoot.popup);
        film.MoveToLast();
        var left = false;
        Template.Create("UI/Film/LeaveAdvert", film).GetInChildren<ButtonBase>()!.SetListener(() => left = true);
        var end = Time.RealNow + Seconds;
        try
        {
            await Async.Until(() => left || !film.Alive() || Time.RealNow >= end, scene);
        }
        finally
        {
            if (film.Alive())
                film.DestroyNow(); // at once: the caller resumes all sounds next, including the clip's
        }
        return Time.RealNow >= end;
    }

    private void Fail(int code) => onRewardFail?.Invoke(new Dictionary<string, object?> { ["errorCode"] = code });
}
