using Newtonsoft.Json;
using Vey.Engine.Platform;

namespace Vey.Engine.Tarn.Service;

/// <summary>Maintenance schedule that the platform service publishes for all of its apps.</summary>
public sealed class TarnRoutineResult : VeyBaseResult
{
    /// <summary>"N" if there is no maintenance.</summary>
    [JsonProperty("routine")] public string? Routine { get; set; }
    [JsonProperty("appids")] public int[]? AppIds { get; set; }

    /// <summary>
    /// "all" if the maintenance affects all apps of the platform. Otherwise, it only affects those in <see cref="AppIds"/>.
    /// </summary>
    [JsonProperty("type")] public string? Type { get; set; }

    /// <summary>
    /// "N" if the apps in <see cref="AppIds"/> show the general maintenance notice. Otherwise, each of them requests its own
    /// notice.
    /// </summary>
    [JsonProperty("tarnLive")] public string? TarnLive { get; set; }
}

public sealed class TarnInspectionDetailResult : VeyBaseResult
{
    [JsonProperty("inspection")] public string? Inspection { get; set; }
    [JsonProperty("kill_app")] public string? KillApp { get; set; }
    [JsonProperty("title")] public string? Title { get; set; }
    [JsonProperty("body")] public string? Body { get; set; }
    [JsonProperty("startDt")] public string? StartDt { get; set; }
    [JsonProperty("endDt")] public string? EndDt { get; set; }

    /// <summary>"N" if the game can't be played during the maintenance.</summary>
    [JsonProperty("evasion")] public string? Evasion { get; set; }
}

public sealed class TarnInspectionResult : VeyBaseResult
{
    public bool Inspection { get; init; }
    public bool KillApp { get; init; }
    public string? Title { get; init; }
    public string? Body { get; init; }
    public string? StartDt { get; init; }
    public string? EndDt { get; init; }
    public string? Evasion { get; init; }

    internal static TarnInspectionResult From(TarnInspectionDetailResult notice) => new()
    {
        Inspection = true,
        KillApp = notice.Evasion == "N",
        Title = notice.Title,
        Body = notice.Body,
        StartDt = notice.StartDt,
        EndDt = notice.EndDt,
        Evasion = notice.Evasion,
    };
}

public static class TarnInspectionService
{
    public static async Task<TarnInspectionResult> CheckAsync()
    {
        var schedule = await TarnHttp.Get(TarnConstants.Domain.Static, "/routine/routine_aos").CallAsync<TarnRoutineResult>();
        if (schedule.Routine == "N")
            return new TarnInspectionResult();
        var isListed = schedule.AppIds?.Contains(TarnSettings.AppId) ?? false;
        if (schedule.Type == "all" || (isListed && schedule.TarnLive == "N"))
            return TarnInspectionResult.From(await TarnHttp.Get(TarnConstants.Domain.Static, "/routine/detail").CallAsync<TarnInspectionDetailResult>());
        return isListed ? await GetAppMaintenanceNoticeAsync() : new TarnInspectionResult();
    }

    /// <summary>
    /// Requests the maintenance notice for this app. An error response means that the platform itself is under maintenance.
    /// </summary>
    private static async Task<TarnInspectionResult> GetAppMaintenanceNoticeAsync()
    {
        var form = new OrderedDictionary<string, object?> { ["udid"] = TarnAuthService.Data.Udid, ["os"] = TarnPlatform.Instance.GetPlatformCd() };
        try
        {
            return TarnInspectionResult.From(await TarnHttp.Post(TarnConstants.Domain.Api, $"/api/routine/{TarnSettings.AppId}", form).CallAsync<TarnInspectionDetailResult>());
        }
        catch (TarnApiException)
        {
            return new TarnInspectionResult { Inspection = true, KillApp = true };
        }
    }
}
