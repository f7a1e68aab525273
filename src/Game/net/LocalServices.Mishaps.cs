using System.Collections.Concurrent;
using Emberwatch.Server.Platform;

namespace HVT;

/// <summary>Simulates failures and maintenance of the platform's services, for testing.</summary>
public static partial class LocalServices
{
    private const string Every = "*";

    private static readonly ConcurrentDictionary<string, Trouble> s_mishaps = [];
    private static MaintenanceNotice? s_notice;

    /// <param name="path">Request path, such as "/store/buy", or "*" for all.</param>
    /// <param name="how">refuse, fail, hang, break or lose (the response). Any other value ends the failure.</param>
    public static void Disturb(string path, string how)
    {
        if (how switch
        {
            "refuse" => Trouble.Refuse("9998", "Refused."),
            "fail" => Trouble.Answer(500, ""),
            "hang" => Trouble.Silence,
            "break" => Trouble.Break,
            "lose" => Trouble.LostAnswer,
            _ => null,
        } is { } trouble)
            s_mishaps[path] = trouble;
        else
            s_mishaps.TryRemove(path, out _);
    }

    /// <param name="whom">Name of a <see cref="MaintenanceOf"/> in any case. Any other value ends the maintenance.</param>
    /// <param name="mayPlay">1 if the game can be played during the maintenance.</param>
    public static void Announce(string whom, int mayPlay) => s_notice = Enum.TryParse<MaintenanceOf>(whom, ignoreCase: true, out var of)
        ? new MaintenanceNotice(of, mayPlay == 1, "", "", "", "")
        : null;

    private static Trouble? Mishap(string path) => s_mishaps.GetValueOrDefault(path) ?? s_mishaps.GetValueOrDefault(Every);
}
