namespace Qel.Network;

/// <summary>A call to the game server. It was successful if <see cref="Response"/> is set.</summary>
public interface IApiRequest<out TReq, out TRes> where TReq : class where TRes : class
{
    /// <summary>Whether the call has ended, successfully or not.</summary>
    bool IsDone { get; }
    string? RequestId { get; }
    TReq Request { get; }
    TRes? Response { get; }

    /// <summary>The last error. It remains after a successful retry, so check <see cref="Response"/> instead.</summary>
    IApiError? Error { get; }
    bool RequiredGameAuthToken { get; }
    bool RequiredMasterVersion { get; }
    bool EnableResponseCache { get; }
    bool EnableRequestSignature { get; }
}

public sealed class ApiRequest<TReq, TRes> : IApiRequest<TReq, TRes> where TReq : class where TRes : class
{
    public bool IsDone { get; set; }

    /// <summary>Lets the server recognize retries. Generated if null or empty.</summary>
    public string? RequestId { get; set; }
    public required TReq Request { get; set; }
    public TRes? Response { get; set; }
    public IApiError? Error { get; set; }
    public bool RequiredGameAuthToken { get; set; }
    public bool RequiredMasterVersion { get; set; }
    public bool EnableResponseCache { get; set; }
    public bool EnableRequestSignature { get; set; }
}
