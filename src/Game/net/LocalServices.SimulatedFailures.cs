using System.Collections.Concurrent;
using Emberwatch.Server.Platform;

namespace HVT;

/// <summary>Simulates failures and maintenance of the platform service, for testing.</summary>
public static partial class LocalServices
{
    private const string AllPaths = "*";

    private static readonly ConcurrentDictionary<string, SimulatedFailure> s_simulatedFailures = [];
    private static MaintenanceNotice? s_simulatedMaintenance;

    /// <param name="path">Request path, such as "/store/buy", or "*" for all.</param>
    /// <param name="failure">"refuse" (error response), "fail" (HTTP status 500), "hang" (no response), "break" (connection closed)
    /// or "lose" (handled, but the response is lost). Any other value ends the failure.</param>
    public static void SimulateFailure(string path, string failure)
    {
        if (failure switch
        {
            "refuse" => SimulatedFailure.RespondWithError("9998", "Refused."),
            "fail" => SimulatedFailure.RespondWith(500, ""),
            "hang" => SimulatedFailure.NoResponse,
            "break" => SimulatedFailure.Disconnection,
            "lose" => SimulatedFailure.LostResponse,
            _ => null,
        } is { } simulatedFailure)
            s_simulatedFailures[path] = simulatedFailure;
        else
            s_simulatedFailures.TryRemove(path, out _);
    }

    /// <param name="scope">Name of a <see cref="MaintenanceScope"/> in any case. Any other value ends the maintenance.</param>
    /// <param name="isPlayable">1 if the game can be played during the maintenance.</param>
    public static void SimulateMaintenance(string scope, int isPlayable) => s_simulatedMaintenance = Enum.TryParse<MaintenanceScope>(scope, ignoreCase: true, out var parsedScope)
        ? new MaintenanceNotice(parsedScope, isPlayable == 1, "", "", "", "")
        : null;

    private static SimulatedFailure? FindSimulatedFailure(string path) => s_simulatedFailures.GetValueOrDefault(path) ?? s_simulatedFailures.GetValueOrDefault(AllPaths);
}
