namespace HVT;

public sealed class BossSeasonInfo : TableInfo<int>
{
    public int key_number;
    public string season_id = ""; // id of the season in the server's ranking
    public DateTime start_date; // the start and end dates are inclusive
    public DateTime end_date;
    public string group_id = ""; // key of the league group, see BossRankGroupInfo
    public string resource = "";
    public string title = "";
    public int boss_key;
    public int boss_key_lv6;
    public int play_reward;
    public int rank_reward;
    public int boss_shop;
    public string group_default = ""; // league for players without a previous season
    public int group_up; // upper limit of rank / number of players, in 1/10000: players above it are relegated
    public int group_down; // lower limit of rank / number of players, in 1/10000: players below it are promoted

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
