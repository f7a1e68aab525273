using System.Net.NetworkInformation;
using System.Security.Cryptography;
using System.Text;
using Google.Protobuf;
using Grpc.Core;

namespace Qel.Network;

public abstract partial class ApiBase<T>
{
    private readonly byte[]? _requestHashKeyBytes = null;
    private string? _appVersion;
    private string? _platform;
    private string? _deviceInfo;
    private string? _osInfo;

    protected virtual string AuthTokenHeaderKey => "x-auth-token";
    protected virtual string MasterVersionHeaderKey => "x-master-version";
    protected virtual string RequestIdHeaderKey => "x-app-request-id";
    protected virtual string AppVersionHeaderKey => "x-app-version";
    protected virtual string PlatformHeaderKey => "x-platform";
    protected virtual string DeviceHeaderKey => "x-device";
    protected virtual string OsVersionHeaderKey => "x-os-version";
    protected virtual string ServerTimeHeaderKey => "x-server-time";
    protected virtual string CachedHeaderKey => "x-cached";
    protected virtual string ServerErrorCodeKey => "x-error-code";
    protected virtual string ServerErrorActionKey => "x-error-action";
    protected virtual string ServerErrorMessageKey => "x-error-message-bin";
    protected virtual string RequestSigunatureKey => "x-app-request-signature";
    protected virtual string RequestTimestampKey => "x-app-request-timestamp";
    protected virtual string SystemLanguageHeaderName => "x-system-language";
    protected virtual string AppIDHeaderName => "x-appid";
    protected virtual string CountryCodeKey => "x-country-code";

    protected virtual Metadata CreateHeader<TReq, TRes>(ApiRequest<TReq, TRes> apiRequest, string serviceName, string methodName)
        where TReq : class, IMessage where TRes : class, IMessage, new()
    {
        var header = new Metadata();
        if (!string.IsNullOrEmpty(_authToken))
            Add(AuthTokenHeaderKey, _authToken);
        if (!string.IsNullOrEmpty(_masterVersion))
            Add(MasterVersionHeaderKey, _masterVersion);
        if (apiRequest.EnableResponseCache)
            Add(RequestIdHeaderKey, string.IsNullOrEmpty(apiRequest.RequestId) ? CreateRequestId() : apiRequest.RequestId);
        if (apiRequest.EnableRequestSignature)
        {
            var timestamp = GetUnixTimestamp();
            Add(RequestSigunatureKey, CreateRequestSignature(apiRequest.Request.ToByteArray(), timestamp, _requestHashKeyBytes ?? []));
            Add(RequestTimestampKey, timestamp);
        }
        Add(AppVersionHeaderKey, GetAppVersion());
        Add(PlatformHeaderKey, GetPlatformString());
        Add(DeviceHeaderKey, GetDeviceInfo());
        Add(OsVersionHeaderKey, GetOSInfo());
        Add(SystemLanguageHeaderName, GetSystemLanguage());
        Add(AppIDHeaderName, QelHelper.serverRequestAppId);
        Add(CountryCodeKey, QelHelper.tarnLoginInfo?.tarn_RegNation is { Length: > 0 } country ? country : "KR");
        foreach (var (key, value) in CreateCustomHeader(serviceName, methodName) ?? [])
            Add(key, value);
        return header;

        void Add(string key, string? value) => header.Add(key, Transport.ToPrintableAscii(value));
    }

    /// <summary>Override this to add headers to each call.</summary>
    protected virtual Dictionary<string, string>? CreateCustomHeader(string serviceName, string methodName) => null;

    protected virtual string CreateRequestId() => DateTime.Now.Ticks.ToString();

    protected virtual string GetUnixTimestamp() => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds().ToString();

    protected virtual string CreateRequestSignature(byte[] request, string timestamp, byte[] key) =>
        Convert.ToBase64String(HMACSHA256.HashData(key, (byte[])[.. Encoding.UTF8.GetBytes(timestamp + ":"), .. request]));

    protected virtual string GetAppVersion() => _appVersion ??= DeviceProfile.Current.AppVersion;

    protected virtual string GetPlatformString() => _platform ??= DeviceProfile.Current.Platform;

    protected virtual string GetDeviceInfo() => _deviceInfo ??= DeviceProfile.Current.Model;

    protected virtual string GetOSInfo() => _osInfo ??= DeviceProfile.Current.OsVersion;

    protected virtual string GetSystemLanguage()
    {
        var culture = DeviceProfile.Current.Culture;
        return culture.TwoLetterISOLanguageName switch
        {
            "ko" => "kr",
            "ja" => "jp",
            "zh" when EngineLocalizationController.IsTraditionalChinese(culture) => "tw",
            _ => "en",
        };
    }

    /// <summary>Server time as Unix milliseconds; 0 if the response has none.</summary>
    protected virtual long GetServerTime(Metadata? responseHeader)
    {
        foreach (var entry in responseHeader ?? [])
            if (entry.Key == ServerTimeHeaderKey && long.TryParse(entry.Value, out var time))
                return time;
        return 0;
    }

    /// <summary>Whether the server answered a retry with its cached response.</summary>
    protected virtual bool IsResponseCache(Metadata? responseHeader)
    {
        foreach (var entry in responseHeader ?? [])
            if (entry.Key == CachedHeaderKey && bool.TryParse(entry.Value, out var cached))
                return cached;
        return false;
    }

    protected virtual IApiError? CreateApiError(Status status, Metadata? responseHeader)
    {
        if (status.StatusCode == StatusCode.OK)
            return null;
        var error = new ApiError
        {
            IsNetworkNotReachable = !IsNetworkReachable(),
            IsTimeout = status.StatusCode == StatusCode.DeadlineExceeded,
            IsCancel = status.StatusCode == StatusCode.Cancelled,
        };
        string? code = null, action = null, message = null;
        foreach (var entry in responseHeader ?? [])
        {
            if (entry.Key == ServerErrorCodeKey)
                code = entry.Value;
            else if (entry.Key == ServerErrorActionKey)
                action = entry.Value;
            else if (entry.Key == ServerErrorMessageKey)
                message = Encoding.UTF8.GetString(entry.ValueBytes);
            else
                continue;
            error.IsServerError = true;
        }
        (error.Code, error.Action, error.Message, error.StatusDetail) = string.IsNullOrEmpty(code)
            ? (status.StatusCode.ToString(), null, status.Detail, null)
            : (code, action, message, status.Detail);
        return error;
    }

    // True even without a network if the server runs on this machine.
    private bool IsNetworkReachable() => Transport.IsLoopback(_channelTarget) || NetworkInterface.GetIsNetworkAvailable();
}
