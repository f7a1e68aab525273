using System.Buffers;
using System.Buffers.Binary;
using System.Globalization;
using System.IO.Compression;
using Emberwatch.Server.Persistence;
using Google.Protobuf;
using Grpc.Core;
using HVT;
using Qel.Common.Network;
using Qel.Network;
using Qels.Common.Proto.Api;

namespace Emberwatch.Server.Tests;

public sealed class EnvelopeTests : Services
{
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(2, 28, 0)]
    [InlineData(14, 44, 0)]
    [InlineData(2045, 12 + 2064, 0)]
    [InlineData(2046, null, 1)]
    public void A_message_is_wrapped_by_its_size_and_unwrapped_as_it_was(int letters, int? size, int packed)
    {
        var factory = Factory(PassPhrase);
        var message = new HealthCheckRequest { Service = new string('a', letters) };
        var payload = Written(factory, message);
        Assert.Equal(message, factory.Create<HealthCheckRequest>().ContextualDeserializer(new Received(payload)));
        Assert.Equal(size ?? payload.Length, payload.Length);
        if (letters > 0)
            Assert.Equal([10, 0, (byte)packed, 8], payload[..4]);
    }

    public static TheoryData<string, string> Lies => new()
    {
        { "cut", "Internal" },
        { "one byte", "Internal" },
        { "header longer than the payload", "Internal" },
        { "salt longer than the header", "Internal" },
        { "another pass phrase", "Internal" },
        { "no message inside", "Internal" },
        { "packed, but no gzip", "Internal" },
        { "packed, two gigabytes promised", "Internal" },
        { "packed, more than promised", "Internal" },
        { "packed, a hundred megabytes of nothing", "Internal" },
        { "frame of two gigabytes", "ResourceExhausted" },
        { "frame longer than the reply", "Internal" },
    };

    [Theory]
    [MemberData(nameof(Lies))]
    public void A_reply_that_lies_becomes_an_error_in_bounded_memory(string lie, string code)
    {
        PrivateFiles.MakeFolder(ServerFolder);
        var reply = new LoadMoneyResponse { FreeDiaAmount = 5, PaidDiaAmount = 7 };
        var factory = Factory(PassPhrase);
        var honest = Written(factory, reply);
        var (payload, length) = lie switch
        {
            "cut" => (honest[..^3], (int?)null),
            "one byte" => ([1], null),
            "header longer than the payload" => ([255, .. honest[1..]], null),
            "salt longer than the header" => ([.. honest[..3], 255, .. honest[4..]], null),
            "another pass phrase" => (Written(Factory("some other one"), reply), null),
            "no message inside" => (Sealed(factory, [0xFF, 0xFF, 0xFF], packed: false), null),
            "packed, but no gzip" => (Sealed(factory, new byte[64], packed: true), null),
            "packed, two gigabytes promised" => (Sealed(factory, Gzip(reply.ToByteArray(), int.MaxValue), packed: true), null),
            "packed, more than promised" => (Sealed(factory, Gzip(new byte[5000], 100), packed: true), null),
            "packed, a hundred megabytes of nothing" => (Sealed(factory, Gzip(new byte[100 << 20], null), packed: true), null),
            "frame of two gigabytes" => (honest, int.MaxValue),
            "frame longer than the reply" => (honest, honest.Length + 1000),
            _ => throw new ArgumentOutOfRangeException(nameof(lie)),
        };
        var server = Finish(Task.Run(() => RawServer.Start(ServerFolder, payload, length)));
        ConnectTo(server.Address);

        var before = GC.GetTotalAllocatedBytes();
        var call = Finish(Api.Data.LoadMoneyAsync(callOption: ApiCallOption.AllDisableOption));
        var used = GC.GetTotalAllocatedBytes() - before;
        Finish(Task.Run(async () => { await server.DisposeAsync(); return 0; }));

        Assert.Equal((null, code, false), (call.Response, call.Error!.Code, call.Error.IsServerError));
        Assert.InRange(used, 0, 40 << 20);
    }

    [Theory]
    [InlineData("en-GB", "en")]
    [InlineData("ko-KR", "kr")]
    [InlineData("ja-JP", "jp")]
    [InlineData("zh-TW", "tw")]
    [InlineData("zh-Hant-HK", "tw")]
    [InlineData("zh-CN", "en")]
    [InlineData("fr-FR", "en")]
    public void Odd_names_break_no_header_and_a_repeat_has_the_same_id(string language, string expected)
    {
        PrivateFiles.MakeFolder(ServerFolder);
        DeviceProfile.Current = new OddDevice(language);
        var server = Finish(Task.Run(() => RawServer.Start(ServerFolder, Written(Factory(PassPhrase), new SaveResponse { SaveTime = 1 }), unavailable: 2)));
        ConnectTo(server.Address);
        (QelHelper.serverRequestAppId, QelHelper.tarnLoginInfo) = ("200", null); // earlier tests may have left a country
        Reply(Api.Data.SaveAsync([]));
        (DeviceProfile.Current, QelHelper.serverRequestAppId) = (new DeviceProfile(), null);
        Finish(Task.Run(async () => { await server.DisposeAsync(); return 0; }));

        var sent = server.Requests[^1];
        Assert.Equal(("J?rg'sPC", expected, "KR", "200", "Android", ""),
            (sent["x-device"], sent["x-system-language"], sent["x-country-code"], sent["x-appid"], sent["x-platform"], sent["x-ad-id"]));
        Assert.DoesNotContain("x-auth-token", sent.Keys);
        Assert.Equal(3, server.Requests.Count);
        Assert.Single(server.Requests.Select(static it => it["x-app-request-id"]).Distinct());
    }

    [Fact]
    public void A_server_with_a_certificate_of_its_own_making_is_not_believed()
    {
        Serve();
        var other = Directory.CreateDirectory(Path.Combine(ServerFolder, "other")).FullName;
        var server = Finish(Task.Run(() => RawServer.Start(other, [])));
        ConnectTo(server.Address);
        var call = Finish(Api.Data.LoadMoneyAsync(callOption: ApiCallOption.AllDisableOption));
        Finish(Task.Run(async () => { await server.DisposeAsync(); return 0; }));
        Assert.Equal("Unavailable", call.Error!.Code);
        Assert.Empty(server.Requests);
    }

    [Fact]
    public void A_server_that_tells_of_no_maintenance_is_open() => Meet(new SystemCheckResponse(), static () =>
        Assert.True(Finish(QelHelper.SystemCheckAsync("", ""))));

    [Fact]
    public void A_login_that_names_no_player_lets_nobody_in() => Meet(new AuthLoginResponse { GameAuthToken = "somebody's" }, static () =>
    {
        QelHelper.tarnLoginInfo = new(new() { Member = new() });
        ApiBase<Api>.SetAuthToken("mine");
        Assert.Throws<ApiAbortException>(() => Finish(QelHelper.LogInAsync()));
        QelHelper.tarnLoginInfo = null;
        Assert.Equal("mine", ApiBase<Api>.GetAuthToken());
    });

    /// <summary>Makes calls to a server that always sends the given reply.</summary>
    private void Meet(IMessage reply, Action calls)
    {
        PrivateFiles.MakeFolder(ServerFolder);
        var server = Finish(Task.Run(() => RawServer.Start(ServerFolder, Written(Factory(PassPhrase), reply))));
        ConnectTo(server.Address);
        calls();
        Finish(Task.Run(async () => { await server.DisposeAsync(); return 0; }));
    }

    private static DefaultMarshallerFactory Factory(string passPhrase)
    {
        var factory = new DefaultMarshallerFactory();
        factory.Initialize(passPhrase, 2048);
        return factory;
    }

    private static byte[] Written(DefaultMarshallerFactory factory, IMessage message)
    {
        var written = new Sent();
        factory.Serialize(message, written);
        return written.Bytes;
    }

    /// <summary>Puts arbitrary bytes into a valid envelope.</summary>
    private static byte[] Sealed(DefaultMarshallerFactory factory, byte[] body, bool packed)
    {
        var header = new DefaultMarshallerFactory.Header(packed, new byte[8]);
        var key = System.Text.Encoding.UTF8.GetBytes(PassPhrase);
        return [.. header.RawData, .. factory.Encrypt(body, factory.MD5Hash(key), factory.CreateAesIV(key, header))];
    }

    private static byte[] Gzip(byte[] data, int? promised)
    {
        using var packed = new MemoryStream();
        using (var gzip = new GZipStream(packed, CompressionLevel.Fastest, leaveOpen: true))
            gzip.Write(data);
        var bytes = packed.ToArray();
        if (promised is { } length)
            BinaryPrimitives.WriteInt32LittleEndian(bytes.AsSpan(^4), length);
        return bytes;
    }

    private sealed class OddDevice(string language) : DeviceProfile
    {
        public override string Model => "Jörg's\r\nPC";

        public override CultureInfo Culture => new(language);
    }

    private sealed class Sent : SerializationContext
    {
        private readonly ArrayBufferWriter<byte> _writer = new();

        public byte[] Bytes { get; private set; } = [];

        public override void SetPayloadLength(int payloadLength) { }

        public override IBufferWriter<byte> GetBufferWriter() => _writer;

        public override void Complete() => Bytes = _writer.WrittenSpan.ToArray();

        public override void Complete(byte[] payload) => Bytes = payload;
    }

    private sealed class Received(byte[] payload) : DeserializationContext
    {
        public override int PayloadLength => payload.Length;

        public override byte[] PayloadAsNewBuffer() => payload;

        public override ReadOnlySequence<byte> PayloadAsReadOnlySequence() => new(payload);
    }
}
