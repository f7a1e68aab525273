using TarnRequest = Vey.Engine.Tarn.Service.TarnHttp;

namespace Vey.Engine.Tarn;

/// <summary>Sends custom requests to the platform's API.</summary>
public sealed class TarnHttp
{
    private static string Api => TarnConstants.Domain.Api;

    public Task<T> Get<T>(string path, IDictionary<string, object?>? form = null) => TarnRequest.Get(Api, path, form).CallAsync<T>();

    public Task<T> Post<T>(string path, IDictionary<string, object?>? form = null) => TarnRequest.Post(Api, path, form).CallAsync<T>();

    public Task<T> PostJson<T>(string path, string json) => TarnRequest.PostJson(Api, path, json).CallAsync<T>();

    public Task<T> Put<T>(string path, string json) => TarnRequest.Put(Api, path, json).CallAsync<T>();

    public Task<T> Patch<T>(string path, string json) => TarnRequest.Patch(Api, path, json).CallAsync<T>();

    public Task<T> Delete<T>(string path) => TarnRequest.Delete(Api, path).CallAsync<T>();
}
