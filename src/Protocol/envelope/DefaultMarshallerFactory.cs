using System.Buffers.Binary;
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using Google.Protobuf;
using Grpc.Core;

namespace Qel.Network;

/// <summary>
/// Serializes the messages between client and game server. A payload consists of a header with the salt for the initialization
/// vector, and the message, compressed if large and encrypted with AES-128-CBC.
/// </summary>
/// <remarks>Payloads have no checksum: TLS protects them. Deserializing must cope with arbitrary bytes, and fails with the same
/// error for every invalid payload.</remarks>
public class DefaultMarshallerFactory : IMarshallerFactory
{
    /// <summary>Max. size of a decompressed message in bytes. A complete save is much smaller than 1 MB.</summary>
    public const int MaxBodySize = 64 << 20;

    /// <summary>Max. size of a payload: the largest message plus compression overhead, padding and header.</summary>
    public const int MaxPayloadSize = MaxBodySize + (MaxBodySize >> 8) + 1024;

    private readonly Crypto.Aes _aes = new(CipherMode.CBC, PaddingMode.PKCS7, 128);
    private EncryptionSettings? _settings;

    private sealed record EncryptionSettings(byte[] Key, byte[] KeyHash, int CompressDataSizeThreshold);

    private EncryptionSettings Current => _settings ?? throw new InvalidOperationException("The pass phrase is not set: call Initialize first.");

    public virtual void Initialize(string secretKeyword, int compressDataSizeThreshold)
    {
        var key = Encoding.UTF8.GetBytes(secretKeyword);
        _settings = new EncryptionSettings(key, MD5Hash(key), compressDataSizeThreshold);
    }

    public virtual Marshaller<T> Create<T>() where T : class, IMessage, new() => new(Serialize, DeSerialize<T>);

    public virtual void Serialize(IMessage msg, SerializationContext serializationContext)
    {
        var settings = Current;
        var body = msg.ToByteArray();
        if (body.Length == 0)
        {
            serializationContext.Complete([]);
            return;
        }

        var salt = new byte[sizeof(long)];
        BinaryPrimitives.WriteInt64LittleEndian(salt, DateTime.Now.Ticks);
        var compress = body.Length > settings.CompressDataSizeThreshold;
        var header = new Header(compress, salt);
        if (compress)
            body = CompressBuffer(body);
        var cipher = Encrypt(body, settings.KeyHash, CreateAesIV(settings.Key, header));

        serializationContext.SetPayloadLength(header.Size + cipher.Length);
        var writer = serializationContext.GetBufferWriter();
        System.Buffers.BuffersExtensions.Write(writer, header.RawData);
        System.Buffers.BuffersExtensions.Write<byte>(writer, cipher);
        serializationContext.Complete();
    }

    public virtual T DeSerialize<T>(DeserializationContext deserializationContext) where T : class, IMessage, new()
    {
        var message = new T();
        if (deserializationContext.PayloadLength == 0)
            return message;
        try
        {
            var payload = deserializationContext.PayloadAsNewBuffer();
            var header = new Header(payload);
            if (payload.Length < 4 || header.Size < header.KeyOffset + header.KeyLength || header.Size >= payload.Length)
                throw new InvalidDataException("The header length is invalid.");
            var body = Decrypt(payload, header.Size, payload.Length - header.Size, CreateAesIV(Current.Key, header));
            if (header.IsCompress)
                body = DecompressBuffer(body);
            message.MergeFrom(body);
            return message;
        }
        catch (Exception e) when (e is InvalidDataException or CryptographicException or InvalidProtocolBufferException)
        {
            // Don't report which step failed: that would help an attacker who sends forged payloads.
            throw new RpcException(new Status(StatusCode.Internal, "Failed to deserialize response message."));
        }
    }

    public virtual byte[] Encrypt(byte[] bytes, byte[] key, byte[] iv) => _aes.Encrypt(bytes, key, iv);

    public virtual byte[] Decrypt(byte[] bytes, int offset, int length, byte[] iv) =>
        _aes.Decrypt(bytes, offset, length, Current.KeyHash, iv);

    public virtual byte[] CreateAesIV(byte[] secKey, Header header)
    {
        var seed = new byte[secKey.Length + header.KeyLength];
        secKey.CopyTo(seed, 0);
        Array.Copy(header.RawData, header.KeyOffset, seed, secKey.Length, header.KeyLength);
        return MD5Hash(seed);
    }

    public virtual byte[] CompressBuffer(byte[] data)
    {
        using var compressed = new MemoryStream(data.Length);
        using (var gzip = new GZipStream(compressed, CompressionLevel.Fastest, leaveOpen: true))
            gzip.Write(data);
        return compressed.ToArray();
    }

    /// <summary>Decompresses gzip data. Doesn't trust its length field, as it comes from the sender.</summary>
    public virtual byte[] DecompressBuffer(byte[] compressData)
    {
        if (compressData.Length < sizeof(int))
            throw new InvalidDataException("The data is too short for gzip.");
        var length = BinaryPrimitives.ReadInt32LittleEndian(compressData.AsSpan(^sizeof(int)));
        // Deflate compresses by a factor of 1032 at most. Reject greater lengths before allocating memory for them.
        if (length is < 0 or > MaxBodySize || length > compressData.Length * 1032L)
            throw new InvalidDataException("The decompressed length is out of range.");
        var data = new byte[length];
        using var gzip = new GZipStream(new MemoryStream(compressData), CompressionMode.Decompress);
        if (gzip.ReadAtLeast(data, length, throwOnEndOfStream: false) != length || gzip.ReadByte() != -1)
            throw new InvalidDataException("The decompressed length differs from the length field.");
        return data;
    }

#pragma warning disable CA5351 // MD5 is part of the message format.
    public byte[] MD5Hash(byte[] bytes) => MD5.HashData(bytes);
#pragma warning restore CA5351

    /// <summary>Header of a payload: length of the following header fields, compression flag, salt length, salt.</summary>
    public readonly struct Header
    {
        private readonly byte[] _header;

        public Header(bool isCompress, byte[] key)
        {
            _header = new byte[KeyOffset + key.Length];
            BinaryPrimitives.WriteUInt16LittleEndian(_header, (ushort)(key.Length + 2));
            _header[2] = isCompress ? (byte)1 : (byte)0;
            _header[3] = (byte)key.Length;
            key.CopyTo(_header, KeyOffset);
        }

        /// <summary>Wraps the header of a received payload.</summary>
        public Header(byte[] header) => _header = header;

        public byte[] RawData => _header;
        public int DataSize => BinaryPrimitives.ReadUInt16LittleEndian(_header);
        public int Size => DataSize + 2;
        public bool IsCompress => _header[2] == 1;
        public int KeyOffset => 4;
        public int KeyLength => _header[3];
    }
}
