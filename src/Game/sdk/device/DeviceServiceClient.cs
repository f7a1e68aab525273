using System.Text;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace HVT;

/// <summary>Thrown if a device service rejects a request or can't be reached.</summary>
/// <param name="code">Error code of the service; 0 if it sent none.</param>
public sealed class DeviceServiceException(int code, string message) : Exception(message)
{
    public int Code { get; } = code;
}

/// <summary>Client for the services of a phone's operating system: sign-in and store. Requests are never logged.</summary>
internal static class DeviceServiceClient
{
    private const int TimeoutSeconds = 30;

    public static Task<JToken> PostAsync(string path, params (string Name, string? Value)[] fields) =>
        PostToAsync(PlatformSettings.Current.GetHost("DEVICE"), path, fields);

    public static async Task<JToken> PostToAsync(string host, string path, params (string Name, string? Value)[] fields)
    {
        var form = string.Join('&', fields.Where(static field => field.Value is not null)
            .Select(static field => $"{Uri.EscapeDataString(field.Name)}={Uri.EscapeDataString(field.Value!)}"));
        var request = new HttpRequest("POST", host + path)
        {
            ContentType = "application/x-www-form-urlencoded",
            Body = Encoding.UTF8.GetBytes(form),
            Timeout = TimeoutSeconds,
        };
        await request.SendAsync();
        if (request.Result is not (HttpResult.Success or HttpResult.ProtocolError))
            throw new DeviceServiceException(0, request.Error ?? "");
        JObject reply;
        try
        {
            reply = JObject.Parse(request.Text);
        }
        catch (JsonException)
        {
            throw new DeviceServiceException(0, request.Error ?? "The response is not valid JSON.");
        }
        if (reply.Value<string>("result_code") is not "000" and var code)
            throw new DeviceServiceException(int.TryParse(code, out var number) ? number : 0, reply.Value<string>("error_message") ?? request.Error ?? "");
        return reply["value"] ?? throw new DeviceServiceException(0, "The response has no value.");
    }
}
