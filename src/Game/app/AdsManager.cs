using System.Globalization;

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

    /// <summary>Hears a table with "errorCode" and perhaps "message", or nothing when there was no advert.</summary>
    Action<object?>? onRewardFail { get; set; }

    void Init();

    void ShowRewardedAd();
}

/// <summary>Knows what the numbers of whoever shows adverts mean.</summary>
public interface IAdMessageConverter
{
    VideoAdResultType ConvertMessage(object? message, out int errorCode);
}

public sealed class MediationErrorMessageConverter : IAdMessageConverter
{
    /// <summary>The player closed the advert before its end.</summary>
    public const int ClosedEarly = 3000;

    public VideoAdResultType ConvertMessage(object? message, out int errorCode)
    {
        errorCode = message is IReadOnlyDictionary<string, object?> fields && fields.GetValueOrDefault("errorCode") is { } code
            ? Convert.ToInt32(code, CultureInfo.InvariantCulture)
            : 0;
        return errorCode switch
        {
            -5001 or 204 => VideoAdResultType.FailedLimitCap,
            -1009 or -1001 or -1000 => VideoAdResultType.FailedNetworkError,
            -1 => VideoAdResultType.FailedEtc,
            ClosedEarly => VideoAdResultType.FailedUserCancel,
            _ => VideoAdResultType.FailedNoAvailableAds,
        };
    }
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
public sealed class AdsManager(ISimpleAdController adController) : Singleton<AdsManager>
{
    private readonly IAdMessageConverter adMessageConverter = new MediationErrorMessageConverter();
    private Action<VideoAdResultType>? curCallBack;
    private bool isInitialized;

    public AdsManager() : this(CreateController()) { }

    /// <summary>Who shows adverts. Where nobody watches, nothing is shown.</summary>
    public static Func<ISimpleAdController> CreateController { get; set; } = static () => new DummyAdController();

    /// <summary>Number of the last failure.</summary>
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
            ErrorCode = code.ToString(CultureInfo.InvariantCulture);
            curCallBack?.Invoke(result);
        };
        adController.Init();
    }

    /// <param name="callback">A later request takes its place.</param>
    public void RequestAds(Action<VideoAdResultType> callback)
    {
        Init();
        curCallBack = callback;
        adController.ShowRewardedAd();
    }
}
