using System.Collections.Concurrent;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Calls;

/// <summary>What the protocol files declare about a method, read once when it is first called.</summary>
internal sealed class MethodRules
{
    private static readonly ConcurrentDictionary<string, MethodRules> s_known = [];

    private MethodRules(MethodDescriptor method)
    {
        var options = method.GetOptions();
        var checks = options.GetExtension(NetworkOptionsExtensions.CheckOption) ?? new CheckOption();
        var errors = options.GetExtension(NetworkOptionsExtensions.ErrorOption)?.ErrorCodes ?? [];
        NeedsToken = !checks.DisableGameAuthToken;
        ServedInMaintenance = checks.DisableCheckMaintenance;
        ServesAnyApp = checks.DisableCheckAppVersion;
        // Money that moved must not move twice, whatever the files declare: the client sends its id with these calls too.
        KeepsReply = checks.EnableResponseCache || method.FullName is "api.Data.Save" or "api.Data.UpdateMoney" or "api.Data.UpdateFreeMoney";
        UsesDatabase = NeedsToken || method.Service.Name is "Auth" or "Migration";
        BadRequest = errors.Count > 0 ? errors[0] : ErrorCode.InvalidArgument;
        Reply = method.OutputType.Parser;
    }

    public bool NeedsToken { get; }

    public bool ServedInMaintenance { get; }

    public bool ServesAnyApp { get; }

    public bool KeepsReply { get; }

    public bool UsesDatabase { get; }

    /// <summary>The answer to a request that breaks the rules of its fields.</summary>
    public ErrorCode BadRequest { get; }

    public MessageParser Reply { get; }

    /// <param name="path">As gRPC names it: "/api.Data/Save".</param>
    public static MethodRules Of(string path) => s_known.GetOrAdd(path, static path =>
    {
        var parts = path.Split('/');
        return new MethodRules(Service(parts[1]).FindMethodByName(parts[2]));
    });

    private static ServiceDescriptor Service(string name) => name switch
    {
        "api.Auth" => Auth.Descriptor,
        "api.Data" => Data.Descriptor,
        "api.Gift" => Gift.Descriptor,
        "api.Health" => Health.Descriptor,
        "api.Master" => Master.Descriptor,
        "api.Migration" => Migration.Descriptor,
        "api.Rank" => Rank.Descriptor,
        "api.Shop" => Shop.Descriptor,
        "api.System" => Qels.Common.Proto.Api.System.Descriptor,
        _ => throw new ArgumentOutOfRangeException(nameof(name), name, "The protocol has no such service."),
    };
}
