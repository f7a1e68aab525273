using System.Collections.Frozen;

namespace Emberwatch.Server.Calls;

/// <summary>
/// What the protocol files declare about each method, by its path. Copied here, because reading the files' descriptors
/// would cost the first call of every start half a second; a test holds the two together.
/// </summary>
internal static class MethodRules
{
    private static readonly FrozenSet<string> s_withoutToken = Set(
        "Auth/Create", "Auth/Login", "Health/Check", "Health/Watch", "Master/Get", "Migration/Execute", "Migration/MigrateApple",
        "Migration/MigrateGoogle", "Migration/MigratePassword", "System/Check", "System/GetMetadata", "System/GetServerTime");

    private static readonly FrozenSet<string> s_inMaintenance = Set("Health/Check", "System/Check", "System/GetServerTime");

    private static readonly FrozenSet<string> s_anyApp = Set("Health/Check", "System/GetServerTime");

    private static readonly FrozenSet<string> s_kept = Set(
        "Gift/Receive", "Shop/RegisterPurchaseTransaction", "Shop/CancelPurchaseTransaction", "Shop/Consume", "Shop/Purchase",
        // Not declared, but what moved must not move twice, and the client sends its id with these too.
        "Data/Save", "Data/UpdateMoney", "Data/UpdateFreeMoney");

    private static readonly FrozenSet<string> s_withoutPlayers = Set(
        "Health/Check", "Master/Get", "System/Check", "System/GetMetadata", "System/GetServerTime");

    public static bool NeedsToken(string path) => !s_withoutToken.Contains(path);

    public static bool ServedInMaintenance(string path) => s_inMaintenance.Contains(path);

    /// <summary>Apps too old for everything else are still served.</summary>
    public static bool ServesAnyApp(string path) => s_anyApp.Contains(path);

    /// <summary>The reply is kept, and given again to a repeat.</summary>
    public static bool KeepsReply(string path) => s_kept.Contains(path);

    public static bool UsesDatabase(string path) => !s_withoutPlayers.Contains(path);

    private static FrozenSet<string> Set(params string[] methods) => methods.Select(static method => "/api." + method).ToFrozenSet();
}
