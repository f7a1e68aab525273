using System.Globalization;
using System.Text.Json.Nodes;

namespace Emberwatch.Server.Platform;

/// <summary>The apps that a maintenance affects.</summary>
public enum MaintenanceScope
{
    EveryApp,
    ThisApp,

    /// <summary>This app, but the notice is at the app's own URL instead of the shared one.</summary>
    ThisAppAlone,
    OtherApps,
}

/// <param name="IsPlayable">Whether players can continue during the maintenance.</param>
public sealed record MaintenanceNotice(MaintenanceScope Scope, bool IsPlayable, string Title, string Body, string Start, string End);

/// <summary>Maintenance announcements, which clients check before the login.</summary>
internal sealed class Maintenance(ServerOptions options)
{
    public JsonNode GetSchedule(PlatformCall call)
    {
        if (options.GetMaintenance?.Invoke() is not { } notice)
            return new JsonObject { ["routine"] = "N" };
        var app = int.Parse(options.AppId, CultureInfo.InvariantCulture);
        return new JsonObject
        {
            ["routine"] = "Y",
            ["type"] = notice.Scope == MaintenanceScope.EveryApp ? "all" : "app",
            ["appids"] = new JsonArray(notice.Scope == MaintenanceScope.OtherApps ? app + 1 : app),
            ["tarnLive"] = notice.Scope == MaintenanceScope.ThisAppAlone ? "Y" : "N",
        };
    }

    public JsonNode GetNotice(PlatformCall call) => options.GetMaintenance?.Invoke() is not { } notice ? throw new PlatformCallException("1404", "There is no maintenance.") : new JsonObject
    {
        ["inspection"] = "Y",
        ["kill_app"] = notice.IsPlayable ? "N" : "Y",
        ["title"] = notice.Title,
        ["body"] = notice.Body,
        ["startDt"] = notice.Start,
        ["endDt"] = notice.End,
        ["evasion"] = notice.IsPlayable ? "Y" : "N",
    };
}
