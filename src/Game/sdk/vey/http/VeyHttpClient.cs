using System.Diagnostics;
using System.Text;

namespace Vey.Engine.Http;

/// <summary>Sends an HTTP request. Request and response are logged together when it has completed.</summary>
public sealed class VeyHttpClient
{
    private readonly HttpRequest request;
    private readonly StringBuilder log = new("[Http]\n");

    internal VeyHttpClient(HttpRequest request)
    {
        this.request = request;
        AppendLog(VeyLogger.Level.Info, $"[Request] - {request.Method}\n- Url: {SecretMask.MaskUrl(request.Url)}\n");
        if (request.Body.Length == 0 || VeyLogger.LogLevel < VeyLogger.Level.Debug)
            return;
        var body = Encoding.UTF8.GetString(request.Body);
        AppendLog(VeyLogger.Level.Debug, request.ContentType == "application/json" ? $"- Body: {SecretMask.MaskJson(body)}\n" : $"- Params: {SecretMask.MaskForm(body)}\n");
    }

    public VeyHttpClient SetHeaders(IReadOnlyDictionary<string, object?> headers)
    {
        request.Headers["Accept-Language"] = VeyHttpUtil.Locale;
        request.Headers["x-platform"] = VeyUtil.Platform;
        request.Headers["x-app-version"] = VeyUtil.AppVer;
        foreach (var (name, value) in headers)
            if (value.ToParamValue() is { Length: > 0 } text)
                request.Headers[name] = text;
        AppendLog(VeyLogger.Level.Debug, $"- Headers: {SecretMask.MaskJson(VeyJsonExtension.Write(headers))}\n");
        return this;
    }

    /// <param name="timeout">Seconds; 0 for the default.</param>
    public VeyHttpClient Timeout(int timeout)
    {
        request.Timeout = timeout;
        return this;
    }

    /// <summary>
    /// Sends the request. Exceptions that aren't a <see cref="VeyException"/> are wrapped in a
    /// <see cref="VeyNetworkException"/>.
    /// </summary>
    public Task<VeyHttp.Response> CallMonoAsync() => SendAsync(
        static error => error as VeyException ?? new VeyNetworkException(error),
        static time => (VeyLogger.Level.Debug, $"- Elapsed: {time}"));

    /// <summary>Sends the request. Wraps every exception in a <see cref="VeyNetworkException"/>.</summary>
    public Task<VeyHttp.Response> CallTaskAsync() => SendAsync(
        static error => new VeyNetworkException(error),
        static time => (VeyLogger.Level.Info, $"- Elapsed: {time} ms"));

    private async Task<VeyHttp.Response> SendAsync(Func<Exception, VeyException> wrap, Func<string, (VeyLogger.Level, string)> formatElapsed)
    {
        var watch = Stopwatch.StartNew();
        try
        {
            await request.SendAsync();
            return HandleResponse();
        }
        catch (Exception error)
        {
            AppendLog(VeyLogger.Level.Warn, $"- Error: {error.GetType().Name} / {error.Message}\n");
            var wrapped = wrap(error);
            if (wrapped == error)
                throw;
            throw wrapped;
        }
        finally
        {
            var (level, text) = formatElapsed(watch.Elapsed.TotalMilliseconds.ToString());
            AppendLog(level, text);
            VeyLogger.Info(log.ToString());
        }
    }

    private VeyHttp.Response HandleResponse()
    {
        AppendLog(VeyLogger.Level.Info, $"[Response]\n- Code: {request.ResponseCode}\n");
        switch (request.Result)
        {
            case HttpResult.ProtocolError:
                throw new VeyHttpException(request);
            case not HttpResult.Success:
                throw new VeyNetworkException(request);
        }
        var text = request.Text;
        if (VeyLogger.LogLevel >= VeyLogger.Level.Debug)
        {
            AppendLog(VeyLogger.Level.Debug, $"- Headers: {SecretMask.MaskJson(request.ResponseHeaders.ToJson())}\n");
            AppendLog(VeyLogger.Level.Debug, text.Length > 0 ? $"- Text: {SecretMask.MaskJson(text)}\n" : "- Body: 0\n");
        }
        return new VeyHttp.Response { ResponseCode = request.ResponseCode, Headers = request.ResponseHeaders, Text = text, Data = text.Length > 0 ? null : request.Data };
    }

    private void AppendLog(VeyLogger.Level level, string line)
    {
        if (VeyLogger.LogLevel >= level)
            log.Append(line);
    }
}
