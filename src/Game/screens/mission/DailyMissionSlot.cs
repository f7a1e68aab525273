namespace HVT;

/// <summary>A mission with its progress and mission points.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class DailyMissionSlot : Component
{
    public Text textRewardAmount = null!, textDesc = null!, textValue = null!;
    public Slider sliderValue = null!;
    public Button btnReceive = null!, btnMove = null!;
    public SceneObject objCompleted = null!, fullBar = null!;
    public Image img_point = null!;

    public MissionInfo Property { get; private set; } = null!;

    protected override void OnCreate()
    {
        btnReceive.AddClickHandler(() => UiManager.Get<Canvas_DailyMission>().OnClick_Receive(this));
        btnMove.AddClickHandler(() => UiManager.Get<Canvas_DailyMission>().OnClick_Move(this));
    }

    public void SetMission(MissionInfo row)
    {
        Property = row;
        var points = row.GetRewards()[0];
        img_point.Sprite = SpriteAtlasManager.Get(Table.Currency[points.key].resource_icon);
        textRewardAmount.Value = points.amount.ToString();
        textDesc.Value = LocalizationManager.Format(row.mission_desc, row.param1);
        // Null if the mission is completed, or if its reward is being claimed: its quest is removed first.
        var condition = Player.DailyMission.IsCompleted(row) ? null : Player.DailyMission.GetMissionOrNull(row)?.Conditions[0];
        var (value, target) = condition is null ? (row.param1, row.param1) : (condition.CurrentValue, condition.TargetValue);
        textValue.Value = $"{value}/{target}";
        (sliderValue.Max, sliderValue.Value) = (target, value);
        fullBar.SetActive(condition is null or { IsSatisfyCondition: true });
        objCompleted.SetActive(condition is null);
        btnReceive.Object.SetActive(condition is { IsSatisfyCondition: true });
        btnMove.Object.SetActive(condition is { IsSatisfyCondition: false });
    }
}

/// <summary>A reward box that unlocks at a number of mission points.</summary>
public sealed class DailyMissionReward : Component
{
    public SceneObject objReceived = null!, objNotReceived = null!, objReward = null!;
    public Text textValue = null!;
    public Button btnReceive = null!;
    public SceneObject[] objAlert = [];
    public SizeSetter<ItemSlotBase> rewardSlots = null!;

    public MissionInfo Info { get; private set; } = null!;

    protected override void OnCreate()
    {
        rewardSlots.DestroyAllChildren();
        btnReceive.AddClickHandler(() => UiManager.Get<Canvas_DailyMission>().OnClick_RewardSlot(this));
    }

    public void SetMission(MissionInfo row)
    {
        Info = row;
        textValue.Value = row.param1.ToString();
        var isReceived = Player.DailyMission.IsCompleted(row);
        objReceived.SetActive(isReceived);
        objNotReceived.SetActive(!isReceived);
        var canReceive = !isReceived && Player.DailyMission.GetMissionOrNull(row)?.IsAllConditionCompleted() == true;
        foreach (var alert in objAlert)
            alert.SetActive(canReceive);
        rewardSlots.Fill(row.GetRewards());
        Layout.RebuildNow(objReward);
    }
}
