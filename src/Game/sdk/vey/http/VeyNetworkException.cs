namespace Vey.Engine.Http;

public class VeyNetworkException : VeyException
{
    internal VeyNetworkException(HttpRequest request) : base($"{request.ResponseCode}, {request.Error}") =>
        (Request, Result, ResponseCode, Error) = (request, request.Result, request.ResponseCode, request.Error);

    internal VeyNetworkException(Exception cause) : base(cause) { }

    public HttpRequest? Request { get; }

    public HttpResult Result { get; }

    /// <summary>HTTP status; 0 if there was no response.</summary>
    public long ResponseCode { get; }

    public string? Error { get; }
}

/// <summary>Thrown if the server responds with an error status.</summary>
public sealed class VeyHttpException : VeyNetworkException
{
    internal VeyHttpException(HttpRequest request) : base(request)
    {
        Text = request.Text;
        Body = Text.Length > 0 ? request.Data : null;
    }

    public string Text { get; }

    /// <summary>The response body as bytes; null if it is empty.</summary>
    public byte[]? Body { get; }
}
