namespace HVT;

/// <summary>Outcome of a rewarded video ad.</summary>
public enum VideoAdResultType
{
    Success = 0,
    FailedNoAvailableAds = 1,
    FailedNetworkError = 2,
    FailedLimitCap = 3,
    FailedUserCancel = 4,
    FailedEtc = 9999,
}

/// <summary>A provider of rewarded video ads.</summary>
public interface ISimpleAdController
{
    Action<object?>? onRewardSuccess { get; set; }

    /// <summary>
    /// Called if the ad fails. Receives a dictionary with "errorCode" and "message", or null if no ad was available.
    /// </summary>
    Action<object?>? onRewardFail { get; set; }

    void Init();

    void ShowRewardedAd();
}

/// <summary>Converts an ad provider's error message to a <see cref="VideoAdResultType"/>.</summary>
public interface IAdMessageConverter
{
    VideoAdResultType ConvertMessage(object? message, out int errorCode);
}

public sealed class MediationErrorMessageConverter : IAdMessageConverter
{
    public const int ClosedEarlyCode = 3000;

    public VideoAdResultType ConvertMessage(object? message, out int errorCode)
    {
        errorCode = message is IReadOnlyDictionary<string, object?> errorInfo && errorInfo.GetValueOrDefault("errorCode") is { } code
            ? Convert.ToInt32(code)
            : 0;
        return errorCode switch
        {
            -5001 or 204 => VideoAdResultType.FailedLimitCap,
            -1009 or -1001 or -1000 => VideoAdResultType.FailedNetworkError,
            -1 => VideoAdResultType.FailedEtc,
            ClosedEarlyCode => VideoAdResultType.FailedUserCancel,
            _ => VideoAdResultType.FailedNoAvailableAds,
        };
    }
}

/// <summary>Grants the reward without showing an ad.</summary>
public sealed class DummyAdController : ISimpleAdController
{
    public Action<object?>? onRewardSuccess { get; set; }

    public Action<object?>? onRewardFail { get; set; }

    public void Init() { }

    public void ShowRewardedAd() => onRewardSuccess?.Invoke(null);
}

public sealed class AdsManager(ISimpleAdController adController) : Singleton<AdsManager>
{
    private readonly IAdMessageConverter adMessageConverter = new MediationErrorMessageConverter();
    private Action<VideoAdResultType>? curCallBack;
    private bool isInitialized;

    public AdsManager() : this(CreateController()) { }

    /// <summary>Factory for the ad provider. The default one grants rewards without showing ads.</summary>
    public static Func<ISimpleAdController> CreateController { get; set; } = static () => new DummyAdController();

    /// <summary>Error code of the last failed ad.</summary>
    public string ErrorCode { get; private set; } = "";

    public void Init()
    {
        if (isInitialized)
            return;
        isInitialized = true;
        adController.onRewardSuccess += _ => curCallBack?.Invoke(VideoAdResultType.Success);
        adController.onRewardFail += message =>
        {
            var result = adMessageConverter.ConvertMessage(message, out var code);
            ErrorCode = code.ToString();
            curCallBack?.Invoke(result);
        };
        adController.Init();
    }

    /// <param name="callback">Receives the outcome. If several requests overlap, only the last callback is called.</param>
    public void RequestAds(Action<VideoAdResultType> callback)
    {
        Init();
        curCallBack = callback;
        adController.ShowRewardedAd();
    }
}
