namespace HVT;

/// <summary>Receives analytics events.</summary>
public interface ISimpleTrackingController
{
    void SendEvent(string eventName, Dictionary<string, string>? eventValues);
}

/// <summary>Discards all events.</summary>
public sealed class TrackingController_None : ISimpleTrackingController
{
    public void SendEvent(string eventName, Dictionary<string, string>? eventValues) { }
}

/// <summary>Writes events to the log, for developers.</summary>
public sealed class TrackingController_Log : ISimpleTrackingController
{
    public void SendEvent(string eventName, Dictionary<string, string>? eventValues) =>
        Log.Info("Tracking", $"{eventName} {string.Join(", ", (eventValues ?? []).Select(static it => $"{it.Key} {it.Value}"))}".TrimEnd());
}

/// <summary>Passes analytics events to a controller, which only logs them (debug builds) or discards them.</summary>
public sealed class TrackingEventManager : Singleton<TrackingEventManager>
{
    public ISimpleTrackingController controller = new TrackingController_None();

    public void Init()
    {
#if DEBUG
        controller = new TrackingController_Log();
#endif
    }

    public void SendTrackingEventDefault(AFDefaultEventType eventType, Dictionary<string, string>? eventValues = null)
    {
        if (eventType != AFDefaultEventType.af_none)
            controller.SendEvent(eventType.ToString(), eventValues);
    }

    public void SendTrackingEventNRU(NRUEventTrackingType eventType)
    {
        if (eventType != NRUEventTrackingType.NRU_None)
            controller.SendEvent(eventType.ToString(), null);
    }

    public void SendTrackingEventStage(StageEventTrackingType eventType, int stage, string stageType, int damage, int maxHp) => controller.SendEvent(
        eventType == StageEventTrackingType.stage_xx_1start ? eventType.ToString().Replace("xx", stage.ToString("000"), StringComparison.Ordinal) : eventType.ToString(),
        new() { ["stage"] = stage.ToString(), ["type"] = stageType, ["damage"] = damage.ToString(), ["maxHp"] = maxHp.ToString() });

    public void SendTrackingEventIngame(IngameTrackingType trackingType, string key, int gem) => controller.SendEvent(
        trackingType.ToString().Replace("xx", key, StringComparison.Ordinal), gem >= 1 ? new() { ["gem"] = gem.ToString() } : null);

    public void SendTrackingEventOutgame(OutgameTrackingType trackingType, string key, int gem) =>
        controller.SendEvent(trackingType.ToString(), new() { ["key"] = key, ["gem"] = gem.ToString() });

    public void SendTackingEventLevelUp(int level) =>
        controller.SendEvent(nameof(AFDefaultEventType.af_level_achieved), new() { ["af_level"] = level.ToString() });

    public void SendTrackingEventIAP(StoreProduct product) => controller.SendEvent(nameof(AFDefaultEventType.af_purchase), new()
    {
        ["af_currency"] = product.IsoCurrencyCode,
        ["af_revenue"] = product.LocalizedPrice.ToString("#.##"),
        ["af_quantity"] = "1",
    });

    /// <summary>Does nothing, because purchases in the shop aren't tracked.</summary>
    public void SendTrackingEventShop(ShopTrackingType trackingType, string keyNumber, long gemAmount, long goldAmount) { }

    /// <summary>Does nothing, because video ads aren't tracked.</summary>
    public void SendTrackingEventVideoAd(VideoAdTrackingType trackingType, string adType, string errorcode) { }
}
