namespace HVT;

/// <summary>How a rewarded advert ended.</summary>
public enum VideoAdResultType
{
    Success = 0,
    FailedNoAvailableAds = 1,
    FailedNetworkError = 2,
    FailedLimitCap = 3,
    FailedUserCancel = 4,
    FailedEtc = 9999,
}

/// <summary>Somebody who has adverts to show.</summary>
public interface ISimpleAdController
{
    Action<object?>? onRewardSuccess { get; set; }

    Action<object?>? onRewardFail { get; set; }

    void Init();

    void ShowRewardedAd();
}

/// <summary>Nothing to show, and the reward all the same.</summary>
public sealed class DummyAdController : ISimpleAdController
{
    public Action<object?>? onRewardSuccess { get; set; }

    public Action<object?>? onRewardFail { get; set; }

    public void Init() { }

    public void ShowRewardedAd() => onRewardSuccess?.Invoke(null);
}

/// <summary>Shows one advert at a time.</summary>
public sealed class AdsManager : Singleton<AdsManager>
{
    private readonly ISimpleAdController adController;
    private Action<VideoAdResultType>? curCallBack;

    public AdsManager() : this(new DummyAdController()) { }

    public AdsManager(ISimpleAdController controller)
    {
        adController = controller;
        adController.onRewardSuccess += _ => curCallBack?.Invoke(VideoAdResultType.Success);
        adController.onRewardFail += _ => curCallBack?.Invoke(VideoAdResultType.FailedNoAvailableAds);
        adController.Init();
    }

    public void RequestAds(Action<VideoAdResultType> callback)
    {
        curCallBack = callback;
        adController.ShowRewardedAd();
    }
}
