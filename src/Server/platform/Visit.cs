using System.Globalization;
using Emberwatch.Server.Persistence;
using Microsoft.AspNetCore.Http;

namespace Emberwatch.Server.Platform;

/// <summary>One call to the outside services, with the database's transaction open.</summary>
/// <param name="Now">Unix milliseconds.</param>
internal sealed record Visit(HttpRequest Request, IReadOnlyDictionary<string, string> Fields, Database Db, long Now)
{
    /// <summary>A field of the form or the query, empty when it is absent.</summary>
    public string this[string name] => Fields.GetValueOrDefault(name, "");

    public string AccessToken => Request.Headers["access_token"].ToString();

    public long Number(string name) => long.TryParse(this[name], CultureInfo.InvariantCulture, out var number) ? number : 0;
}
