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

/// <summary>The marshaller factory of all generated gRPC stubs in this process, for client and server alike.</summary>
public static class GameMarshallers
{
    /// <summary>
    /// Messages above this size in bytes are compressed. Client and server use the same value, because they share the
    /// <see cref="Factory"/> if they run in the same process.
    /// </summary>
    public const int CompressionThreshold = 2048;

    public static IMarshallerFactory Factory { get; } = new DefaultMarshallerFactory();
}
