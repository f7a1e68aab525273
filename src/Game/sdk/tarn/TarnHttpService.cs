using Newtonsoft.Json;
using Vey.Engine.Device;
using Vey.Engine.Http;

namespace Vey.Engine.Tarn.Service;

/// <summary>A request to the platform service.</summary>
public sealed class TarnHttp
{
    private readonly VeyHttpClient httpClient;
    private readonly Dictionary<string, string> customHeaders = [];

    private TarnHttp(VeyHttpClient client) => httpClient = client;

    internal static TimeSpan Timeout { get; set; } = TimeSpan.FromSeconds(10);

    public static string? UserAgent { get; set; }

    public static TarnHttp Get(string baseUrl, string path, IDictionary<string, object?>? form = null) => new(VeyHttp.Get(baseUrl + path, form));

    public static TarnHttp Post(string baseUrl, string path, IDictionary<string, object?>? form = null) => new(VeyHttp.Post(baseUrl + path, form));

    public static TarnHttp PostJson(string baseUrl, string path, string json) => new(VeyHttp.PostJson(baseUrl + path, json));

    public static TarnHttp Put(string baseUrl, string path, string json) => new(VeyHttp.Put(baseUrl + path, json));

    public static TarnHttp Patch(string baseUrl, string path, string json) => new(VeyHttp.Patch(baseUrl + path, json));

    public static TarnHttp Delete(string baseUrl, string path) => new(VeyHttp.Delete(baseUrl + path, null));

    public TarnHttp SetPackageInfo(PackageInfo packageInfo) => SetHeader("Package-Name", packageInfo.Name).SetHeader("Package-Version", packageInfo.Version);

    public TarnHttp SetHeader(string name, string text)
    {
        customHeaders[name] = text;
        return this;
    }

    public async Task<T> CallAsync<T>()
    {
        var headers = GetDefaultHeaders();
        foreach (var (name, text) in customHeaders)
            headers[name] = text;
        try
        {
            var reply = await httpClient.SetHeaders(headers).CallMonoAsync().WithTimeout(Timeout);
            return HandleApiResult<T>(reply.ResponseCode, reply.Text);
        }
        catch (VeyHttpException error) when (error.Text.Length > 0)
        {
            return HandleApiResult<T>(error.ResponseCode, error.Text);
        }
    }

    public static Dictionary<string, object?> GetDefaultHeaders()
    {
        var headers = new Dictionary<string, object?>();
        if (Data.AccessToken is { Length: > 0 } token)
            headers["access_token"] = token;
        headers["User-Agent"] = UserAgent ??= MakeUserAgent();
        return headers;
    }

    public static string MakeUserAgent()
    {
        var device = DeviceProfile.Current;
        return $"Tarn/{TarnSettings.Version} {device.Platform}/{VeyDevice.OSVersion} ({device.Model}) {device.PackageId}/{VeyUtil.AppVer} ({device.EngineVersion})";
    }

    public static T HandleApiResult<T>(long status, string body)
    {
        var reply = TarnApiResponse.FromJson(body);
        if (reply.ResultCode != TarnApiResponse.Success)
            throw HandleApiError(status, reply);
        return reply.Value is { } value ? value.ToObject<T>()! : throw new JsonSerializationException("The platform's reply has no value.");
    }

    public static TarnApiException HandleApiError(long status, TarnApiResponse reply) => new(status, reply);

    public static class Data
    {
        private const string Key = "tarn_access_token";

        /// <summary>Authenticates the player's requests to the platform service.</summary>
        public static string? AccessToken
        {
            get => VeyDataCacheManager.GetString(Key);
            set
            {
                if (string.IsNullOrEmpty(value))
                    VeyDataCacheManager.Delete(Key);
                else
                    VeyDataCacheManager.PutSecret(Key, value);
            }
        }
    }
}
