namespace HVT;

/// <summary>
/// Base class of the boss raid's screens. When a new season starts, all of them close, and the main screen opens again.
/// </summary>
public abstract class BossRaidView : UiView
{
    private PlayerChallenge_BossRaid _raid = null!;

    protected override void OnEnable()
    {
        _raid = Player.Challenge_BossRaid;
        _raid.seasonChaned += BossRaidSeasonChanged;
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _raid.seasonChaned -= BossRaidSeasonChanged;
    }

    /// <summary>The remaining time of the season as text. Never negative.</summary>
    protected static string FormatSeasonTimeLeft(TimeSpan left) => LocalizationManager.Format(
        "outgame_challenge_bossraid_season_left", UiStringConverter.TimeToString(left < TimeSpan.Zero ? TimeSpan.Zero : left, false));

    /// <summary>Loads the ranking. If that fails, returns false and keeps the previous data.</summary>
    /// <param name="isQuiet">Whether to hide errors from the player.</param>
    protected static async Task<bool> LoadRanking(bool isQuiet)
    {
        try
        {
            await Player.Challenge_BossRaid.SendRequest_LoadRankData(false, isQuiet);
            return true;
        }
        catch (RankingException error)
        {
            Log.Warning("BossRaid", error.Message);
            return false;
        }
    }

    public static void ShowNewSeasonToast() => ToastMessageUtil.DoMessageByKey("toast_popup_bossraid_season_changed");

    public void BossRaidSeasonChanged()
    {
        ShowNewSeasonToast();
        var raid = UiManager.Get<Canvas_Challenge_BossRaid>();
        UiManager.Pop(raid, false);
        if (Player.Challenge_BossRaid.CurrentSeasonCache is not null)
            UiManager.Add(raid);
    }
}
