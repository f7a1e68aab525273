using Google.Protobuf;
using Grpc.Core;

namespace Qel.Network;

/// <summary>Creates marshallers (serializers) for the messages of the game server.</summary>
public interface IMarshallerFactory
{
    /// <summary>Sets the pass phrase for the encryption, and the size in bytes above which messages are compressed.</summary>
    void Initialize(string secretKeyword, int compressDataSizeThreshold);

    Marshaller<T> Create<T>() where T : class, IMessage, new();
}

/// <summary>
/// The marshaller factory that all generated gRPC stubs in this process share. It doesn't belong to the client, because the
/// local server and the warm-up use stubs before a client exists.
/// </summary>
public static class GameMarshallers
{
    /// <summary>
    /// Size in bytes above which messages are compressed. Client and server use the
    /// same value, because they initialize the same factory if they share a process.
    /// </summary>
    public const int CompressionThreshold = 2048;

    public static IMarshallerFactory Factory { get; } = new DefaultMarshallerFactory();
}
