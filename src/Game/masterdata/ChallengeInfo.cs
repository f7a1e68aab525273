namespace HVT;

/// <summary>A challenge on the challenge screen, such as the boss raid.</summary>
public sealed class ChallengeInfo : TableInfo<int>
{
    public int key_number;
    public int order;
    public int start_date; // Unix time in seconds; 0 = always open
    public int end_date;
    public string resource = "";
    public string title = "";
    public int entry_key; // key of the currency for the entry fee
    public string[] reward = []; // sprite names of the reward icons
    public string banner = ""; // "coming_soon" = announced, not playable yet
    public string function = "";

    public override int Key => key_number;

    public string Name_Localized => LocalizationManager.GetLocalizedString(title);
    public bool CommingSoon => banner == "coming_soon";

    /// <summary>Whether the challenge is open at this time. The start and end dates are inclusive.</summary>
    public bool IsTargetDate(DateTime time)
    {
        var now = Util.DateTimeToUnixTime(time);
        return start_date == 0 || (start_date <= now && now <= end_date);
    }

    public List<Sprite?> GetRewardIcons() => [.. reward.Select(SpriteAtlasManager.Get)];

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("title", title);
        CheckSpriteExist("resource", resource);
        foreach (var sprite in reward)
            CheckSpriteExist("reward", sprite);
    }
}
