using System.Globalization;
using System.Text.Json.Nodes;

namespace Emberwatch.Server.Platform;

/// <summary>The apps that a maintenance affects.</summary>
public enum MaintenanceOf
{
    EveryApp,
    ThisApp,

    /// <summary>Like <see cref="ThisApp"/>, but makes the client request a separate notice for this app.</summary>
    ThisAppAlone,
    OtherApps,
}

/// <param name="MayPlay">Whether players can continue during the maintenance.</param>
public sealed record MaintenanceNotice(MaintenanceOf Of, bool MayPlay, string Title, string Body, string Start, string End);

/// <summary>Maintenance announcements, which clients check before the login.</summary>
internal sealed class Maintenance(ServerOptions options)
{
    public JsonNode Schedule(Visit visit)
    {
        if (options.Notice?.Invoke() is not { } notice)
            return new JsonObject { ["routine"] = "N" };
        var app = int.Parse(options.AppId, CultureInfo.InvariantCulture);
        return new JsonObject
        {
            ["routine"] = "Y",
            ["type"] = notice.Of == MaintenanceOf.EveryApp ? "all" : "app",
            ["appids"] = new JsonArray(notice.Of == MaintenanceOf.OtherApps ? app + 1 : app),
            ["tarnLive"] = notice.Of == MaintenanceOf.ThisAppAlone ? "Y" : "N",
        };
    }

    public JsonNode Notice(Visit visit) => options.Notice?.Invoke() is not { } notice ? throw new Refused("1404", "There is no maintenance.") : new JsonObject
    {
        ["inspection"] = "Y",
        ["kill_app"] = notice.MayPlay ? "N" : "Y",
        ["title"] = notice.Title,
        ["body"] = notice.Body,
        ["startDt"] = notice.Start,
        ["endDt"] = notice.End,
        ["evasion"] = notice.MayPlay ? "Y" : "N",
    };
}
