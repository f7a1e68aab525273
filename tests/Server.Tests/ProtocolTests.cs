/*
 * Pins the wire contract between game and server from two sides. One theory serializes sample
 * messages and compares their bytes, so a renumbered or retyped field shows up as a changed tag or
 * value. Another test walks the method descriptors of nine gRPC services and checks that
 * MethodRules, which works from path strings, agrees with the CheckOption declared on each method.
 * The last test covers the reply of a service method that has no override.
 */
using Emberwatch.Server.Calls;
using Google.Protobuf;
using Grpc.Core;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Server.Tests;

/// <summary>
/// Field numbers and method options must never change, or different versions of game and server would not understand each other.
/// </summary>
public sealed class ProtocolTests
{
    /// <summary>
    /// Each row pairs a message with its expected bytes in hex. A tag is field number times 8 plus
    /// wire type: 60 is 96, so field 12 as a varint, followed by the value 01. Varints put the low
    /// seven bits first, so 300 becomes AC02, and -1 takes ten bytes. FAF004 is field 9999; its 00
    /// is the length of an empty message that is still written because it was set.
    /// </summary>
    public static TheoryData<IMessage, string> Messages => new()
    {
        { new User { LastLoginTime = 1 }, "6001" },
        { new SaveRequest { SaveRequestDatas = { new SaveRequestData { MainCategory = "Common", SubCategory = "none" } } }, "0A0E0A06436F6D6D6F6E12046E6F6E65" },
        { new SaveResponse { SaveTime = 300, CommonResponse = new CommonResponse() }, "10AC02FAF00400" },
        { new LoadDataInfo { SaveTime = 300 }, "20AC02" },
        { new UpdateMoneyRequest { DiaAmount = -1 }, "18FFFFFFFFFFFFFFFFFF01" },
        { new UpdateMoneyResponse { FreeDiaAfterAmount = 1 }, "900101" },
        { new LoadMoneyResponse { PaidDiaAmount = 1, FreeDiaAmount = 2 }, "28013002" },
        { new GiftReceiveResponse { PaidDiaAfterAmount = 1, Items = { "a" } }, "880101AA010161" },
        { new MaintenanceInfo { InMaintenance = true, StartTime = 1, EndTime = 2 }, "080120012802" },
        { new MigrationUnlinkRequest { ProviderType = ProviderType.Password }, "0863" },
        { new ShopRegisterBirthdayRequest { Year = 1999, Month = 8 }, "08CF0F1008" },
        { new ShopRecoverPurchaseRequest { Receipt = "a", LocalizedPricePermyriad = 1 }, "1A01613801" },
        { new UpdateRequest { AddType = 4, UseTicket = true }, "10042801" },
        { new ListResponse { MyRank = 1, GradeUserCount = { new GradeUserCount { UserCount = 1 } } }, "20015A021001" },
        { new ErrorOption { ErrorCodes = { ErrorCode.PurchaseRecoverFailed, ErrorCode.RecoveryPurchaseTransactionNotFound } }, "0A04C717D117" },
    };

    [Theory]
    [MemberData(nameof(Messages))]
    public void Messages_keep_their_binary_format(IMessage message, string bytes) => Assert.Equal(bytes, Convert.ToHexString(message.ToByteArray()));

    [Fact]
    public void The_servers_method_rules_match_the_options_in_the_protocol()
    {
        // The last service needs its full name because plain System would mean the .NET namespace.
        var methods = new[]
        {
            Auth.Descriptor, Data.Descriptor, Gift.Descriptor, Health.Descriptor, Master.Descriptor,
            Migration.Descriptor, Rank.Descriptor, Shop.Descriptor, Qels.Common.Proto.Api.System.Descriptor,
        }.SelectMany(static service => service.Methods).ToList();
        // Fails when a method is added or removed, so that its rules get looked at along with this
        // number.
        Assert.Equal(38, methods.Count);
        foreach (var method in methods)
        {
            var path = $"/{method.Service.FullName}/{method.Name}";
            // A method without the option counts as one with every flag false: it needs a token
            // and is refused neither exemption by accident.
            var declared = method.GetOptions().GetExtension(NetworkOptionsExtensions.CheckOption) ?? new CheckOption();
            // The path stands in both tuples so that a failure names the method.
            Assert.Equal(
                (path, !declared.DisableGameAuthToken, declared.DisableCheckMaintenance, declared.DisableCheckAppVersion),
                (path, MethodRules.NeedsToken(path), MethodRules.IsAllowedInMaintenance(path), MethodRules.AllowsOutdatedApps(path)));
            // Checked in one direction only: a method declared with a response cache must be
            // stored, but the server may store others too.
            Assert.True(MethodRules.StoresResponse(path) || !declared.EnableResponseCache, path);
            // A method that needs a token must also use the database.
            Assert.True(MethodRules.UsesDatabase(path) || !MethodRules.NeedsToken(path), path);
        }
    }

    [Fact]
    public async Task An_unimplemented_method_returns_the_status_Unimplemented()
    {
        // The context can be null because the generated base method throws before it touches its
        // arguments.
        var error = await Assert.ThrowsAsync<RpcException>(static () => new EmptyAuthService().Create(new AuthCreateRequest(), null!));
        Assert.Equal(StatusCode.Unimplemented, error.StatusCode);
    }

    private sealed class EmptyAuthService : Auth.AuthBase;
}
