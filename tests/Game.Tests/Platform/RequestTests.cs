using Emberwatch.Engine;
using Vey.Engine;
using Vey.Engine.Http;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>URLs and bodies of requests to the platform, as the log shows them. No server is running.</summary>
public sealed class RequestTests
{
    private const string ClosedPortUrl = "https://127.0.0.1:1";

    [Theory]
    [InlineData("GET", "/a/{id}", "id=5", "/a/5?", "")]
    [InlineData("GET", "/a/{id}", "id=5,q=x y", "/a/5?q=x%20y", "")]
    [InlineData("GET", "/s?x=1", "y=true", "/s?x=1&y=true", "")]
    [InlineData("GET", "/a/{id}", "", "/a/{id}", "")]
    [InlineData("GET", "/a/{id}/{id}", "id=../b?c", "/a/..%2Fb%3Fc/..%2Fb%3Fc?", "")]
    [InlineData("GET", "/a", "access_token=abc,code=1,codec=2", "/a?access_token=*****&code=*****&codec=2", "")]
    [InlineData("POST", "/a", "", "/a", "dummy=dummy")]
    [InlineData("POST", "/a/{id}", "id=5,a=1 2,b=&", "/a/5", "a=1+2&b=%26")]
    [InlineData("POST", "/a", "provider_jwt=x.y,receipt=z,app_id=1002", "/a", "provider_jwt=*****&receipt=*****&app_id=1002")]
    public void Fields_are_sent_in_the_URL_or_body_and_secrets_are_masked_in_the_log(string method, string path, string fields, string url, string body)
    {
        HeadlessHost.Reset();
        var form = new OrderedDictionary<string, object?>();
        foreach (var field in fields.Split(',', StringSplitOptions.RemoveEmptyEntries))
            form[field.Split('=')[0]] = field.Split('=')[1];
        var log = "";
        var before = VeyLogger.LogLevel;
        (VeyLogger.LogLevel, VeyLogger.Write) = (VeyLogger.Level.Any, (_, text) => log += text);
        try
        {
            var call = method == "GET" ? VeyHttp.Get(ClosedPortUrl + path, form) : VeyHttp.Post(ClosedPortUrl + path, form);
            Assert.Equal(0, Assert.Throws<VeyNetworkException>(() => HeadlessHost.RunUntilCompleted(call.CallMonoAsync())).ResponseCode);
        }
        finally
        {
            (VeyLogger.LogLevel, VeyLogger.Write) = (before, null);
        }
        Assert.Contains($"- Url: {ClosedPortUrl}{url}\n", log);
        Assert.Contains(method == "GET" ? "" : $"- Params: {body}\n", log);
    }
}
