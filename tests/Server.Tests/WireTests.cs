/*
 * Holds the protocol definitions themselves to fixed values, without starting a server. Sample
 * messages must serialize to known bytes, and the descriptors of nine services must list the
 * expected methods, the expected exemptions from the auth token and one expected HTTP path. A
 * change to the protocol that breaks one of these shows up here as a differing value.
 */
using Google.Protobuf;
using Grpc.Core;
using Qels.Common.Proto;
using Qels.Common.Proto.Api;
using Qels.Common.Proto.Transaction;

namespace Emberwatch.Server.Tests;

/// <summary>Field numbers and options that other clients and servers of this protocol rely on.</summary>
public sealed class WireTests
{
    /// <summary>
    /// Nested messages carry their length: in the SaveRequest row, 0E is 14, made of 8 bytes for
    /// "Common" and 6 for "none", each with tag and length. The year 1999 is CF0F, 79 plus 15 times
    /// 128. Repeated enum values share one tag: 0A04 announces four bytes, C717 for 3015 and D117
    /// for 3025.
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
    public void A_message_has_these_bytes(IMessage message, string bytes) => Assert.Equal(bytes, Convert.ToHexString(message.ToByteArray()));

    [Fact]
    public void Methods_carry_the_options_that_the_server_goes_by()
    {
        // Keyed by short service name and method name, such as "Auth.Create". A duplicate key
        // would throw here.
        var methods = new[]
        {
            Auth.Descriptor, Data.Descriptor, Gift.Descriptor, Health.Descriptor, Master.Descriptor,
            Migration.Descriptor, Rank.Descriptor, Shop.Descriptor, Qels.Common.Proto.Api.System.Descriptor,
        }.SelectMany(static service => service.Methods).ToDictionary(static it => $"{it.Service.Name}.{it.Name}", static it => it.GetOptions());

        Assert.Equal(38, methods.Count);
        // The whole list is compared, so a method that gains or loses the exemption fails the
        // test. Methods without the option yield null and drop out. The expected names must stay
        // in ordinal order, as the actual ones are sorted that way.
        Assert.Equal(
            ["Auth.Create", "Auth.Login", "Health.Check", "Health.Watch", "Master.Get", "Migration.Execute", "Migration.MigrateApple",
                "Migration.MigrateGoogle", "Migration.MigratePassword", "System.Check", "System.GetMetadata", "System.GetServerTime"],
            methods.Where(static it => it.Value.GetExtension(NetworkOptionsExtensions.CheckOption)?.DisableGameAuthToken == true)
                .Select(static it => it.Key).Order(StringComparer.Ordinal));
        // The HTTP path comes from the method's annotation and is spelled in lower case, unlike
        // the gRPC name.
        Assert.Equal("/data/load/maincategory", methods["Data.LoadMainCategory"].GetExtension(Google.Api.AnnotationsExtensions.Http).Post);
    }

    [Fact]
    public async Task A_service_without_a_body_answers_that_it_has_none()
    {
        // Nothing overrides no method, so the call lands in the generated base, which throws
        // without reading the null context.
        var error = await Assert.ThrowsAsync<RpcException>(static () => new Nothing().Create(new AuthCreateRequest(), null!));
        Assert.Equal(StatusCode.Unimplemented, error.StatusCode);
    }

    private sealed class Nothing : Auth.AuthBase;
}
