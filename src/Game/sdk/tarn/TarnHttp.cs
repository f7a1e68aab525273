using Call = Vey.Engine.Tarn.Service.TarnHttp;

namespace Vey.Engine.Tarn;

/// <summary>Sends custom requests to the platform's API.</summary>
public sealed class TarnHttp
{
    private static string Api => TarnConstants.Domain.Api;

    public Task<T> Get<T>(string path, IDictionary<string, object?>? form = null) => Call.Get(Api, path, form).CallAsync<T>();

    public Task<T> Post<T>(string path, IDictionary<string, object?>? form = null) => Call.Post(Api, path, form).CallAsync<T>();

    public Task<T> PostJson<T>(string path, string json) => Call.PostJson(Api, path, json).CallAsync<T>();

    public Task<T> Put<T>(string path, string json) => Call.Put(Api, path, json).CallAsync<T>();

    public Task<T> Patch<T>(string path, string json) => Call.Patch(Api, path, json).CallAsync<T>();

    public Task<T> Delete<T>(string path) => Call.Delete(Api, path).CallAsync<T>();
}
