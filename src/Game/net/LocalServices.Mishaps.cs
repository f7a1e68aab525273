using System.Collections.Concurrent;
using Emberwatch.Server.Platform;

namespace HVT;

/// <summary>Lets the outside services go wrong while they run, to see what the player sees then.</summary>
public static partial class LocalServices
{
    private const string Every = "*";

    private static readonly ConcurrentDictionary<string, Trouble> s_mishaps = [];
    private static MaintenanceNotice? s_notice;

    /// <param name="path">"/store/buy", or "*" for all calls.</param>
    /// <param name="how">refuse, fail, hang, break or lose (the answer); any other word mends it.</param>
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

    /// <param name="whom">Everyapp, thisapp, thisappalone or otherapps; any other word ends it.</param>
    /// <param name="mayPlay">1: the game goes on meanwhile.</param>
    public static void Announce(string whom, int mayPlay) => s_notice = Enum.TryParse<MaintenanceOf>(whom, ignoreCase: true, out var of)
        ? new MaintenanceNotice(of, mayPlay == 1, "", "", "", "")
        : null;

    private static Trouble? Mishap(string path) => s_mishaps.GetValueOrDefault(path) ?? s_mishaps.GetValueOrDefault(Every);
}
