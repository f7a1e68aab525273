using System.Collections.Frozen;

namespace Emberwatch.Server.Calls;

/// <summary>
/// Options that the .proto files declare for each method, by method path. Duplicated here because reading the descriptors would
/// delay the first call by half a second. A test keeps both in sync.
/// </summary>
internal static class MethodRules
{
    private static readonly FrozenSet<string> s_methodsWithoutToken = Set(
        "Auth/Create", "Auth/Login", "Health/Check", "Health/Watch", "Master/Get", "Migration/Execute", "Migration/MigrateApple",
        "Migration/MigrateGoogle", "Migration/MigratePassword", "System/Check", "System/GetMetadata", "System/GetServerTime");

    private static readonly FrozenSet<string> s_methodsAllowedInMaintenance = Set("Health/Check", "System/Check", "System/GetServerTime");

    private static readonly FrozenSet<string> s_methodsWithoutVersionCheck = Set("Health/Check", "System/GetServerTime");

    private static readonly FrozenSet<string> s_storedResponseMethods = Set(
        "Gift/Receive", "Shop/RegisterPurchaseTransaction", "Shop/CancelPurchaseTransaction", "Shop/Consume", "Shop/Purchase",
        // The .proto files don't enable the response cache for these methods, but a retry must not apply their changes twice.
        "Data/Save", "Data/UpdateMoney", "Data/UpdateFreeMoney");

    private static readonly FrozenSet<string> s_methodsWithoutDatabase = Set(
        "Health/Check", "Master/Get", "System/Check", "System/GetMetadata", "System/GetServerTime");

    public static bool NeedsToken(string path) => !s_methodsWithoutToken.Contains(path);

    public static bool IsAllowedInMaintenance(string path) => s_methodsAllowedInMaintenance.Contains(path);

    public static bool AllowsOutdatedApps(string path) => s_methodsWithoutVersionCheck.Contains(path);

    /// <summary>Whether the response is stored, to answer retries.</summary>
    public static bool StoresResponse(string path) => s_storedResponseMethods.Contains(path);

    public static bool UsesDatabase(string path) => !s_methodsWithoutDatabase.Contains(path);

    private static FrozenSet<string> Set(params string[] methods) => methods.Select(static method => "/api." + method).ToFrozenSet();
}
