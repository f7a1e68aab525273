namespace HVT;

/// <summary>A day in a daily login reward calendar. Its reward is locked, can be claimed today, or was claimed.</summary>
public abstract class AttendanceSlotBase : Component
{
    public SceneObject objNormal = null!, objCanReceive = null!, objReceived = null!;
    public Button btn = null!;
    public Text textDay_normal = null!, textDay_canReceive = null!;

    public event Action<AttendanceSlotBase>? onClick;

    /// <summary>Day in the calendar, from 1 to 7.</summary>
    public int Day { get; private set; }

    protected override void OnCreate() => btn.AddClickHandler(() => onClick?.Invoke(this));

    public abstract void SetRewards(List<ItemData> rewards);

    public void SetDay(AttendSystemCache calendar, int day)
    {
        Day = day;
        var isToday = calendar.CanAttendDay(day);
        objNormal.SetActive(!isToday);
        objCanReceive.SetActive(isToday);
        objReceived.SetActive(calendar.IsReceivedReward(day));
        textDay_normal.Value = textDay_canReceive.Value = LocalizationManager.Format("outgame_event_attendance_day", day);
        SetRewards(calendar.GetRewards(day));
    }
}

public sealed class AttendanceSlot_normal : AttendanceSlotBase
{
    public ItemSlotBase rewardSlot_normal = null!, rewardSlot_CanReceive = null!;

    public ItemData Reward { get; private set; }

    public override void SetRewards(List<ItemData> rewards)
    {
        Reward = rewards[0];
        rewardSlot_normal.Setup(Reward);
        rewardSlot_CanReceive.Setup(Reward);
    }
}

/// <summary>A day in a daily login reward calendar, with several rewards.</summary>
public sealed class AttendanceSlot_manyRewards : AttendanceSlotBase
{
    public SizeSetter<ItemSlotBase> rewardSlots_normal = null!, rewardSlots_CanReceive = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        rewardSlots_normal.DestroyAllChildren();
        rewardSlots_CanReceive.DestroyAllChildren();
    }

    public override void SetRewards(List<ItemData> rewards)
    {
        rewardSlots_normal.Fill(rewards);
        rewardSlots_CanReceive.Fill(rewards);
    }
}
