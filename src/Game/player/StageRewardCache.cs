namespace HVT;

/// <summary>A reward for clearing a stage. The rewards have to be claimed in order.</summary>
public sealed class StageRewardCache(StageRewardInfo info, GameContentDbContext db)
{
    private readonly GameContentDbContext _db = db;

    public enum EStageRewardResponse
    {
        Success = 0,
        Fail_Locked = 1,
        Fail_Received = 2,
        Fail_Order = 3,
    }

    public StageRewardInfo Info { get; } = info;

    public int Key => Info.key_number;

    private StageData SavedData => _db.Stage.Entity;

    public bool WasReceiveReward() => SavedData.receivedStageRewardOrder >= Info.order;

    public bool IsUnlocked() => Player.Stage.IsStageCleared(Info.stage_key);

    public List<ItemData> GetRewards() => ItemInfo.GetRewards(Info.reward);

    public async Task<EStageRewardResponse> SendRequest_ReceiveStageRewards()
    {
        if (WasReceiveReward())
            return EStageRewardResponse.Fail_Received;
        if (!IsUnlocked())
            return EStageRewardResponse.Fail_Locked;
        if (Info.order != SavedData.receivedStageRewardOrder + 1)
            return EStageRewardResponse.Fail_Order;
        Player.Add(GetRewards());
        SavedData.receivedStageRewardOrder = Info.order;
        await _db.SaveChanges(false);
        TrackingEventManager.Instance.SendTrackingEventOutgame(OutgameTrackingType.outgame_stage_reward_xx, Key.ToString(), 0);
        Player.Stage.UpdateAlert();
        return EStageRewardResponse.Success;
    }
}
