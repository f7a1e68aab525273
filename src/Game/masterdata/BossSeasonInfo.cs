namespace HVT;

/// <summary>A season of the boss raid.</summary>
public sealed class BossSeasonInfo : TableInfo<int>
{
    public int key_number;
    public string season_id = ""; // the season's name in the ranking
    public DateTime start_date; // both bounds belong to the season
    public DateTime end_date;
    public string group_id = ""; // list of grades
    public string resource = "";
    public string title = "";
    public int boss_key;
    public int boss_key_lv6;
    public int play_reward;
    public int rank_reward;
    public int boss_shop;
    public string group_default = ""; // grade of a player without a previous one
    public int group_up; // share of the ranking, ten-thousandths
    public int group_down;

    public override int Key => key_number;

    public string Title_Localized => LocalizationManager.GetLocalizedString(title);

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("title", title);
        Assert(start_date < end_date, GetLogText("start_date", start_date, "start_date must be earlier than end_date"));
        CheckKeyExist(Table.Monster.ContainsKey(boss_key), "boss_key", boss_key);
        CheckKeyExist(Table.BossPlayReward.ContainsKey(play_reward), "play_reward", play_reward);
        CheckKeyExist(Table.BossRankReward.ContainsKey(rank_reward), "rank_reward", rank_reward);
        CheckKeyExist(Table.BossRankGroup.ContainsKey(group_id), "group_id", group_id);
    }
}
