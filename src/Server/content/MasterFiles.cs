using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Server.Content;

/// <summary>The master files that the game downloads, and the manifest that lists them.</summary>
internal sealed class MasterFiles
{
    /// <summary>The URL contains a hash of the content: the game downloads a file again only if its URL has changed.</summary>
    public const string Route = "/master/{hash}/{name}";

    private readonly Lazy<List<MasterFile>> _files = new(static () =>
    [
        .. ContentFiles.MasterFileNames.Select(static name => new MasterFile(name, ContentFiles.ReadMasterFile(name))),
        new MasterFile("shop", CreateShopFile()),
    ]);

    public sealed record MasterFile(string Type, byte[] Bytes)
    {
        public string Name => Type + ".json";

        public string Hash { get; } = Convert.ToHexStringLower(SHA256.HashData(Bytes))[..16];
    }

    public async Task HandleDownload(HttpContext context)
    {
        var routeValues = context.Request.RouteValues;
        if (_files.Value.Find(file => file.Hash == routeValues["hash"] as string && file.Name == routeValues["name"] as string) is not { } file)
        {
            context.Response.StatusCode = StatusCodes.Status404NotFound;
            return;
        }
        context.Response.ContentType = "application/json";
        context.Response.ContentLength = file.Bytes.Length;
        await context.Response.Body.WriteAsync(file.Bytes);
    }

    /// <param name="host">Host and port by which the client has reached the server.</param>
    public MasterTag CreateManifest(string host)
    {
        var tag = new MasterTag { Version = string.Concat(_files.Value.Select(static file => file.Hash[..4])) };
        foreach (var file in _files.Value)
            tag.MasterTagPacks.Add(new MasterTagPack
            {
                Type = file.Type,
                FileName = file.Name,
                // Must be exact: the game repeats the download until the file has this size.
                FileSize = file.Bytes.Length,
                // The files aren't encrypted, but the game requires a key.
                CryptoKey = file.Hash,
                DownloadUrl = $"https://{host}/master/{file.Hash}/{file.Name}",
            });
        return tag;
    }

    /// <summary>
    /// Creates the master file "shop", with an entry for each store item.
    /// Doesn't use a serializer: its first use would delay the start by 0.1 s.
    /// </summary>
    private static byte[] CreateShopFile()
    {
        using var itemsJson = JsonDocument.Parse(ContentFiles.ReadMasterFile("shop_item"));
        var entries = new JsonArray();
        foreach (var item in itemsJson.RootElement.GetProperty("shop_item").EnumerateArray())
        {
            var id = item.GetProperty("id").GetString();
            entries.Add(new JsonObject
            {
                ["id"] = "shop_" + id,
                ["name"] = id,
                ["order"] = (entries.Count + 1).ToString(CultureInfo.InvariantCulture),
                ["thumbnail_asset_id"] = id,
                ["shop_type"] = "1",
                ["shop_item_id"] = id,
                ["limit"] = "0",
                ["start_date"] = "2025-01-01 00:00:00",
                ["end_time"] = "2099-12-31 23:59:59",
                ["type"] = "cash",
            });
        }
        return Encoding.UTF8.GetBytes(new JsonObject { ["shop"] = entries }.ToJsonString());
    }
}
