using Google.Protobuf;
using Grpc.Core;

namespace Qel.Network;

/// <summary>Makes the marshallers of the game server's messages.</summary>
public interface IMarshallerFactory
{
    /// <summary>Sets the pass phrase of the envelope and the size in bytes above which a message is compressed.</summary>
    void Initialize(string secretKeyword, int compressDataSizeThreshold);

    Marshaller<T> Create<T>() where T : class, IMessage, new();
}

/// <summary>
/// The one factory of the process. It stands beside the generated stubs, because a stub may be touched before the
/// client exists: by the warm-up's worker thread, or by the server on the loopback.
/// </summary>
public static class GameMarshallers
{
    /// <summary>Bytes from which on a message is packed. Both ends in one process set up the same factory.</summary>
    public const int PackAbove = 2048;

    public static IMarshallerFactory Factory { get; } = new DefaultMarshallerFactory();
}
