using Bramwick.Quest;

namespace HVT;

/// <summary>
/// The daily or weekly missions. Normal missions give mission points, which unlock reward boxes. A reward box is a mission, too:
/// its condition is a number of mission points.
/// </summary>
public sealed class MissionSystem
{
    /// <summary>The number of missions that fit into <see cref="missionNumber"/>.</summary>
    private const int MaxMissions = 31;

    private readonly DailyMissionData _savedData = Player.DbContext.Mission.Entity;

    public MissionSystem(List<MissionInfo> rows, EMissionPlace place)
    {
        missions = rows.Take(MaxMissions).ToList();
        this.place = place;
        MissionPointMax = GetRewardMissions().Select(static box => box.param1).DefaultIfEmpty().Max();
    }

    public List<MissionInfo> missions { get; }

    public EMissionPlace place { get; }

    public int MissionPointMax { get; }

    /// <summary>The player's mission points, up to the number required for the last reward box.</summary>
    public int MissionPoint => (int)Math.Min(Player.Currency.Get(PointKey), MissionPointMax);

    /// <summary>
    /// Bit mask of the claimed missions: bit n is set if the mission at index n of <see cref="missions"/> is claimed.
    /// </summary>
    public int missionNumber => (int)lastMissionNumber;

    /// <summary><see cref="missionNumber"/> as stored in the save.</summary>
    public long lastMissionNumber
    {
        get => IsDaily ? _savedData.daily_lastMissionNumber : _savedData.weekly_lastMissionNumber;
        private set
        {
            if (IsDaily)
                _savedData.daily_lastMissionNumber = value;
            else
                _savedData.weekly_lastMissionNumber = value;
        }
    }

    /// <summary>When a reward was last claimed, or the missions were last reset.</summary>
    public DateTime lastMissionDate
    {
        get => IsDaily ? _savedData.daily_lastMissionDate : _savedData.weekly_lastMissionDate;
        private set
        {
            if (IsDaily)
                _savedData.daily_lastMissionDate = value;
            else
                _savedData.weekly_lastMissionDate = value;
        }
    }

    /// <summary>Key of the currency that holds the mission points.</summary>
    public int PointKey => IsDaily ? CurrencyKey.DailyMissionPoint : CurrencyKey.WeeklyMissionPoint;

    private bool IsDaily => place == EMissionPlace.daily;

    private static QuestManager Quests => QuestManager.Instance!;

    /// <summary>Starts the quests of all unclaimed missions with their saved progress.</summary>
    public void Initialize()
    {
        foreach (var row in missions)
            if (!IsCompleted(row))
                StartQuest(row, Player.DailyMission.GetQuestValue(row.key_number));
        UpdateMissionPoint();
    }

    /// <summary>The bit that stands for the mission in <see cref="missionNumber"/>.</summary>
    public int ParseToEnum(MissionInfo row) => 1 << missions.IndexOf(row);

    /// <summary>Whether the reward of the mission was claimed.</summary>
    public bool IsCompleted(MissionInfo row) => (missionNumber & ParseToEnum(row)) != 0;

    /// <summary>Marks the reward of the mission as claimed.</summary>
    public void Complete(MissionInfo row)
    {
        lastMissionNumber |= (uint)ParseToEnum(row);
        lastMissionDate = ServerTime.UtcNow;
        UpdateMissionPoint();
    }

    public void UpdateMissionPoint() =>
        QuestProgress.Set(IsDaily ? EQuestConditionType.mission_point_daily : EQuestConditionType.mission_point_weekly, MissionPoint);

    /// <summary>Resets the mission points and all missions for a new day or week.</summary>
    public void Clear(DateTime now)
    {
        Player.Currency.Set(PointKey, 0);
        (lastMissionNumber, lastMissionDate) = (0, now);
        foreach (var row in missions)
        {
            Player.DbContext.Quests.Remove(row.key_number);
            if (Quests.GetQuestOrNull(row.key_number) is { } oldQuest)
                Quests.Remove(oldQuest);
            StartQuest(row, 0);
        }
        UpdateMissionPoint();
    }

    /// <summary>Whether the player can claim the reward of a mission.</summary>
    public bool HasMissionToComplete() => missions.Exists(static row => Quests.GetQuestOrNull(row.key_number)?.IsAllConditionCompleted() == true);

    public bool IsAllMissionRewardReceived() => GetRewardMissions().TrueForAll(IsCompleted);

    public bool IsAllCompleted() => missions.TrueForAll(IsCompleted);

    /// <summary>The reward boxes for mission points.</summary>
    public List<MissionInfo> GetRewardMissions() => missions.FindAll(static row => row.parent > 0);

    public List<MissionInfo> GetNormalMissions() => missions.FindAll(static row => row.parent == 0);

    private static void StartQuest(MissionInfo row, long progress)
    {
        if (Quests.CreateQuestOrNull(row.key_number) is not { } quest)
            return;
        if (progress > 0)
            quest.Conditions[0].SetValue(progress, false);
        Quests.AcceptQuest(quest);
    }
}
