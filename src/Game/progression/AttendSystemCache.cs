namespace HVT;

/// <summary>
/// A calendar with seven daily login rewards, which are claimed in order. A missed day doesn't skip a reward.
/// </summary>
public sealed class AttendSystemCache(EAttendType type, DailyAttendanceData data, EUnlockContent unlockType, eAlertType alertType)
{
    public const int MAX_ATTEND_DAY = 7;

    public EAttendType AttendType { get; } = type;
    public DailyAttendanceData data { get; } = data;
    public EUnlockContent unlockType { get; } = unlockType;
    public eAlertType alertType { get; } = alertType;

    private bool IsLoop => AttendType == EAttendType.loop;

    private bool HasAttendedToday => Player.Time.IsSameDayWithServerTime(data.lastRewardDate);

    public bool CanAttendToday() => !HasAttendedToday && !IsAttendFinished();

    public bool CanAttendDay(int day) =>
        CanAttendToday() && (day == data.lastOrder + 1 || (IsLoop && day == 1 && data.lastOrder == MAX_ATTEND_DAY));

    /// <summary>
    /// Whether the reward for a day of the calendar was claimed. A repeating calendar is reset on the day after the last reward.
    /// </summary>
    public bool IsReceivedReward(int day) => data.lastOrder >= day && (!IsLoop || data.lastOrder < MAX_ATTEND_DAY || HasAttendedToday);

    public bool IsAttendFinished() => !IsLoop && data.lastOrder >= MAX_ATTEND_DAY;

    public List<ItemData> GetRewards(int day) => GetRow(day).GetRewards();

    public DateTime GetRefreshTime() => PlayerTime.GetNextStartOfDay(ServerTime.UtcNow, 1);

    /// <summary>Claims and returns the login reward for a day of the calendar. Returns null if it can't be claimed today.</summary>
    public async Task<List<ItemData>?> SendRequest_Attend(int day)
    {
        if (IsReceivedReward(day))
            return Player.FailWithNull(EPlayerError._AlreadyReceived);
        if (!CanAttendDay(day))
            return Player.FailWithNull(EPlayerError._CannotRewardToday);
        var row = GetRow(day);
        var rewards = row.GetRewards();
        Player.Add(rewards);
        (data.lastOrder, data.lastRewardDate) = (day, ServerTime.UtcNow);
        UpdateAlert();
        await Player.DbContext.SaveChanges(false);
        TrackingEventManager.Instance.SendTrackingEventOutgame(
            IsLoop ? OutgameTrackingType.outgame_attend_xx : OutgameTrackingType.outgame_attend_special_xx, row.key_number.ToString(), 0);
        return rewards;
    }

    public void UpdateAlert() => AlertManager.SetAlert(alertType, Player.Unlock.IsContentsUnlocked(unlockType) && CanAttendToday());

    private AttendInfo GetRow(int day) => Table.Attend.Values.First(row => row.type == AttendType && row.day == day);
}
