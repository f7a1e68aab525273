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

public sealed class EnvelopeTests : ServerTestBase
{
    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(2, 28, 0)]
    [InlineData(14, 44, 0)]
    [InlineData(2045, 12 + 2064, 0)]
    [InlineData(2046, null, 1)]
    public void Long_messages_are_compressed_and_all_can_be_read_back(int length, int? size, int isCompressed)
    {
        var factory = CreateFactory(PassPhrase);
        var message = new HealthCheckRequest { Service = new string('a', length) };
        var payload = Serialize(factory, message);
        Assert.Equal(message, factory.Create<HealthCheckRequest>().ContextualDeserializer(new ReadContext(payload)));
        Assert.Equal(size ?? payload.Length, payload.Length);
        if (length > 0)
            Assert.Equal([10, 0, (byte)isCompressed, 8], payload[..4]);
    }

    public static TheoryData<string, string> InvalidResponses => new()
    {
        { "truncated", "Internal" },
        { "one byte", "Internal" },
        { "header longer than the payload", "Internal" },
        { "salt longer than the header", "Internal" },
        { "encrypted with another pass phrase", "Internal" },
        { "not a message", "Internal" },
        { "marked as compressed, but not gzip", "Internal" },
        { "compressed, states a length of 2 GB", "Internal" },
        { "compressed, longer than stated", "Internal" },
        { "compressed, 100 MB of zeros", "Internal" },
        { "frame length of 2 GB", "ResourceExhausted" },
        { "frame longer than the response", "Internal" },
    };

    [Theory]
    [MemberData(nameof(InvalidResponses))]
    public void An_invalid_response_gives_an_error_without_using_much_memory(string defect, string code)
    {
        PrivateFiles.CreateFolder(ServerFolder);
        var reply = new LoadMoneyResponse { FreeDiaAmount = 5, PaidDiaAmount = 7 };
        var factory = CreateFactory(PassPhrase);
        var valid = Serialize(factory, reply);
        var (payload, length) = defect switch
        {
            "truncated" => (valid[..^3], (int?)null),
            "one byte" => ([1], null),
            "header longer than the payload" => ([255, .. valid[1..]], null),
            "salt longer than the header" => ([.. valid[..3], 255, .. valid[4..]], null),
            "encrypted with another pass phrase" => (Serialize(CreateFactory("some other one"), reply), null),
            "not a message" => (WrapBytes(factory, [0xFF, 0xFF, 0xFF], isCompressed: false), null),
            "marked as compressed, but not gzip" => (WrapBytes(factory, new byte[64], isCompressed: true), null),
            "compressed, states a length of 2 GB" => (WrapBytes(factory, Gzip(reply.ToByteArray(), int.MaxValue), isCompressed: true), null),
            "compressed, longer than stated" => (WrapBytes(factory, Gzip(new byte[5000], 100), isCompressed: true), null),
            "compressed, 100 MB of zeros" => (WrapBytes(factory, Gzip(new byte[100 << 20], null), isCompressed: true), null),
            "frame length of 2 GB" => (valid, int.MaxValue),
            "frame longer than the response" => (valid, valid.Length + 1000),
            _ => throw new ArgumentOutOfRangeException(nameof(defect)),
        };
        var server = Finish(Task.Run(() => RawServer.Start(ServerFolder, payload, length)));
        ConnectTo(server.Address);

        var before = GC.GetTotalAllocatedBytes();
        var call = Finish(Api.Data.LoadMoneyAsync(callOption: ApiCallOption.AllDisableOption));
        var allocatedBytes = GC.GetTotalAllocatedBytes() - before;
        Finish(Task.Run(async () => { await server.DisposeAsync(); return 0; }));

        Assert.Equal((null, code, false), (call.Response, call.Error!.Code, call.Error.IsServerError));
        Assert.InRange(allocatedBytes, 0, 40 << 20);
    }

    [Theory]
    [InlineData("en-GB", "en")]
    [InlineData("ko-KR", "kr")]
    [InlineData("ja-JP", "jp")]
    [InlineData("zh-TW", "tw")]
    [InlineData("zh-Hant-HK", "tw")]
    [InlineData("zh-CN", "en")]
    [InlineData("fr-FR", "en")]
    public void Unusual_device_names_are_valid_in_headers_and_a_retry_keeps_its_request_id(string language, string expected)
    {
        PrivateFiles.CreateFolder(ServerFolder);
        DeviceProfile.Current = new DeviceWithUnusualName(language);
        var server = Finish(Task.Run(() => RawServer.Start(ServerFolder, Serialize(CreateFactory(PassPhrase), new SaveResponse { SaveTime = 1 }), unavailableCount: 2)));
        ConnectTo(server.Address);
        (QelHelper.serverRequestAppId, QelHelper.tarnLoginInfo) = ("200", null); // earlier tests may have left a country
        GetResponse(Api.Data.SaveAsync([]));
        (DeviceProfile.Current, QelHelper.serverRequestAppId) = (new DeviceProfile(), null);
        Finish(Task.Run(async () => { await server.DisposeAsync(); return 0; }));

        var sent = server.RequestHeaders[^1];
        Assert.Equal(("J?rg'sPC", expected, "KR", "200", "Android", ""),
            (sent["x-device"], sent["x-system-language"], sent["x-country-code"], sent["x-appid"], sent["x-platform"], sent["x-ad-id"]));
        Assert.DoesNotContain("x-auth-token", sent.Keys);
        Assert.Equal(3, server.RequestHeaders.Count);
        Assert.Single(server.RequestHeaders.Select(static it => it["x-app-request-id"]).Distinct());
    }

    [Fact]
    public void A_server_with_an_unknown_self_signed_certificate_is_rejected()
    {
        StartServer();
        var other = Directory.CreateDirectory(Path.Combine(ServerFolder, "other")).FullName;
        var server = Finish(Task.Run(() => RawServer.Start(other, [])));
        ConnectTo(server.Address);
        var call = Finish(Api.Data.LoadMoneyAsync(callOption: ApiCallOption.AllDisableOption));
        Finish(Task.Run(async () => { await server.DisposeAsync(); return 0; }));
        Assert.Equal("Unavailable", call.Error!.Code);
        Assert.Empty(server.RequestHeaders);
    }

    [Fact]
    public void Without_a_maintenance_notice_the_server_is_available() => CallWithReply(new SystemCheckResponse(), static () =>
        Assert.True(Finish(QelHelper.SystemCheckAsync("", ""))));

    [Fact]
    public void A_login_response_without_a_player_is_rejected() => CallWithReply(new AuthLoginResponse { GameAuthToken = "somebody's" }, static () =>
    {
        QelHelper.tarnLoginInfo = new(new() { Member = new() });
        ApiBase<Api>.SetAuthToken("mine");
        Assert.Throws<ApiAbortException>(() => Finish(QelHelper.LogInAsync()));
        QelHelper.tarnLoginInfo = null;
        Assert.Equal("mine", ApiBase<Api>.GetAuthToken());
    });

    /// <summary>Makes calls to a server that always sends the given reply.</summary>
    private void CallWithReply(IMessage reply, Action calls)
    {
        PrivateFiles.CreateFolder(ServerFolder);
        var server = Finish(Task.Run(() => RawServer.Start(ServerFolder, Serialize(CreateFactory(PassPhrase), reply))));
        ConnectTo(server.Address);
        calls();
        Finish(Task.Run(async () => { await server.DisposeAsync(); return 0; }));
    }

    private static DefaultMarshallerFactory CreateFactory(string passPhrase)
    {
        var factory = new DefaultMarshallerFactory();
        factory.Initialize(passPhrase, 2048);
        return factory;
    }

    private static byte[] Serialize(DefaultMarshallerFactory factory, IMessage message)
    {
        var written = new WriteContext();
        factory.Serialize(message, written);
        return written.Bytes;
    }

    /// <summary>Puts arbitrary bytes into a valid envelope.</summary>
    private static byte[] WrapBytes(DefaultMarshallerFactory factory, byte[] body, bool isCompressed)
    {
        var header = new DefaultMarshallerFactory.Header(isCompressed, new byte[8]);
        var key = System.Text.Encoding.UTF8.GetBytes(PassPhrase);
        return [.. header.RawData, .. factory.Encrypt(body, factory.MD5Hash(key), factory.CreateAesIV(key, header))];
    }

    private static byte[] Gzip(byte[] data, int? statedLength)
    {
        using var packed = new MemoryStream();
        using (var gzip = new GZipStream(packed, CompressionLevel.Fastest, leaveOpen: true))
            gzip.Write(data);
        var bytes = packed.ToArray();
        if (statedLength is { } length)
            BinaryPrimitives.WriteInt32LittleEndian(bytes.AsSpan(^4), length);
        return bytes;
    }

    private sealed class DeviceWithUnusualName(string language) : DeviceProfile
    {
        public override string Model => "Jörg's\r\nPC";

        public override CultureInfo Culture => new(language);
    }

    private sealed class WriteContext : SerializationContext
    {
        private readonly ArrayBufferWriter<byte> _writer = new();

        public byte[] Bytes { get; private set; } = [];

        public override void SetPayloadLength(int payloadLength) { }

        public override IBufferWriter<byte> GetBufferWriter() => _writer;

        public override void Complete() => Bytes = _writer.WrittenSpan.ToArray();

        public override void Complete(byte[] payload) => Bytes = payload;
    }

    private sealed class ReadContext(byte[] payload) : DeserializationContext
    {
        public override int PayloadLength => payload.Length;

        public override byte[] PayloadAsNewBuffer() => payload;

        public override ReadOnlySequence<byte> PayloadAsReadOnlySequence() => new(payload);
    }
}
