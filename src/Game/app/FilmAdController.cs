using Bramwick.Sounds;

namespace HVT;

/// <summary>Little films of the valley, in turn, in the place of adverts. Whoever leaves early gives up the reward.</summary>
public sealed class FilmAdController : ISimpleAdController
{
    private const float Seconds = 13;
    private const int NoFilm = 0;

    /// <summary>Each film with the pages that it is drawn from.</summary>
    private static readonly (string Template, string[] Pages)[] s_films =
    [
        ("UI/Film/Fox", ["film_fox", "scene_lobby_plain"]),
        ("UI/Film/Dream", ["film_dream", "scene_lobby_cave"]),
        ("UI/Film/Soup", ["film_soup", "scene_lobby_volcano"]),
    ];

    private int _next;

    /// <summary>For trying out what happens when there is none: the number of a failure that every request meets.</summary>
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

    /// <summary>
    /// Whoever asked waits under a cover, so he is answered also when no film can be shown. With the scene he is gone,
    /// and the film with him.
    /// </summary>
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
                SoundManager.Instance.AllResume(); // they were silent for the film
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
                film.DestroyNow(); // its sound begins again otherwise
        }
        return Time.RealNow >= end;
    }

    private void Fail(int code) => onRewardFail?.Invoke(new Dictionary<string, object?> { ["errorCode"] = code });
}
