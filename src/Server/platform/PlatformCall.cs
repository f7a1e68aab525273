using System.Globalization;
using Emberwatch.Server.Persistence;
using Microsoft.AspNetCore.Http;

namespace Emberwatch.Server.Platform;

/// <summary>A request to the platform service, with an open database transaction.</summary>
/// <param name="Now">Unix milliseconds.</param>
internal sealed record PlatformCall(HttpRequest Request, IReadOnlyDictionary<string, string> Parameters, Database Db, long Now)
{
    /// <summary>Returns a parameter of the form or query string; empty if missing.</summary>
    public string this[string name] => Parameters.GetValueOrDefault(name, "");

    public string AccessToken => Request.Headers["access_token"].ToString();

    public long GetNumber(string name) => long.TryParse(this[name], CultureInfo.InvariantCulture, out var number) ? number : 0;
}
