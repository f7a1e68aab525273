namespace Qel.Network;

/// <summary>A call to the game server as its caller sees it. It succeeded exactly when <see cref="Response"/> is there.</summary>
public interface IApiRequest<out TReq, out TRes> where TReq : class where TRes : class
{
    /// <summary>The call has ended, however it ended.</summary>
    bool IsDone { get; }
    string? RequestId { get; }
    TReq Request { get; }
    TRes? Response { get; }

    /// <summary>The last failure. It stays after a later attempt succeeded, so it says nothing about the outcome.</summary>
    IApiError? Error { get; }
    bool RequiredGameAuthToken { get; }
    bool RequiredMasterVersion { get; }
    bool EnableResponseCache { get; }
    bool EnableRequestSignature { get; }
}

public sealed class ApiRequest<TReq, TRes> : IApiRequest<TReq, TRes> where TReq : class where TRes : class
{
    public bool IsDone { get; set; }

    /// <summary>Sent so that the server recognises a repeat. Null or empty: the client makes one for the call.</summary>
    public string? RequestId { get; set; }
    public required TReq Request { get; set; }
    public TRes? Response { get; set; }
    public IApiError? Error { get; set; }
    public bool RequiredGameAuthToken { get; set; }
    public bool RequiredMasterVersion { get; set; }
    public bool EnableResponseCache { get; set; }
    public bool EnableRequestSignature { get; set; }
}
