using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.AspNetCore.Http;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Server.Content;

/// <summary>The master files that the game downloads, and the list that names them.</summary>
internal sealed class MasterFiles
{
    /// <summary>The address holds a hash of the content: the game fetches a file again only when its address is new.</summary>
    public const string Route = "/master/{hash}/{name}";

    private readonly Lazy<List<MasterFile>> _files = new(static () =>
    [
        .. ContentFiles.MasterNames.Select(static name => new MasterFile(name, ContentFiles.Master(name))),
        new MasterFile("shop", Shelf()),
    ]);

    public sealed record MasterFile(string Type, byte[] Bytes)
    {
        public string Name => Type + ".json";

        public string Hash { get; } = Convert.ToHexStringLower(SHA256.HashData(Bytes))[..16];
    }

    /// <summary>Set when the server listens.</summary>
    public string BaseAddress { get; set; } = "";

    /// <summary>Answers a download.</summary>
    public async Task Send(HttpContext context)
    {
        var asked = context.Request.RouteValues;
        if (_files.Value.Find(file => file.Hash == asked["hash"] as string && file.Name == asked["name"] as string) is not { } file)
        {
            context.Response.StatusCode = StatusCodes.Status404NotFound;
            return;
        }
        context.Response.ContentType = "application/json";
        context.Response.ContentLength = file.Bytes.Length;
        await context.Response.Body.WriteAsync(file.Bytes);
    }

    public MasterTag Tag()
    {
        var tag = new MasterTag { Version = string.Concat(_files.Value.Select(static file => file.Hash[..4])) };
        foreach (var file in _files.Value)
            tag.MasterTagPacks.Add(new MasterTagPack
            {
                Type = file.Type,
                FileName = file.Name,
                // Exactly what will be served: the game downloads again until its copy has this size.
                FileSize = file.Bytes.Length,
                // The files are plain; the game asks for some text here.
                CryptoKey = file.Hash,
                DownloadUrl = $"{BaseAddress}/master/{file.Hash}/{file.Name}",
            });
        return tag;
    }

    /// <summary>One place on the shelf for each item of the store. Built node by node: a serializer's first object takes a tenth of a second, at every start.</summary>
    private static byte[] Shelf()
    {
        using var goods = JsonDocument.Parse(ContentFiles.Master("shop_item"));
        var shelf = new JsonArray();
        foreach (var item in goods.RootElement.GetProperty("shop_item").EnumerateArray())
        {
            var id = item.GetProperty("id").GetString();
            shelf.Add(new JsonObject
            {
                ["id"] = "shop_" + id,
                ["name"] = id,
                ["order"] = (shelf.Count + 1).ToString(CultureInfo.InvariantCulture),
                ["thumbnail_asset_id"] = id,
                ["shop_type"] = "1",
                ["shop_item_id"] = id,
                ["limit"] = "0",
                ["start_date"] = "2025-01-01 00:00:00",
                ["end_time"] = "2099-12-31 23:59:59",
                ["type"] = "cash",
            });
        }
        return Encoding.UTF8.GetBytes(new JsonObject { ["shop"] = shelf }.ToJsonString());
    }
}
