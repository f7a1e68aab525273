using System.Net;
using System.Net.Sockets;
using System.Security.Authentication;
using Grpc.Core;

namespace Qel.Network;

/// <summary>Tells a connection that failed from a server that did.</summary>
internal static class Transport
{
    /// <summary>
    /// The status of a failed call. The library calls some broken connections "Internal", which would send the player
    /// to the title; a server that cannot be reached or went away is "Unavailable", and asked again.
    /// </summary>
    public static Status StatusOf(RpcException error)
    {
        var status = error.Status;
        if (status.StatusCode is StatusCode.Internal or StatusCode.Unknown)
            for (var cause = status.DebugException; cause is not null; cause = cause.InnerException)
                if (cause is HttpRequestException or IOException or SocketException or AuthenticationException)
                    return new Status(StatusCode.Unavailable, status.Detail, status.DebugException);
        return status;
    }

    public static bool IsLoopback(string target) =>
        Uri.TryCreate("https://" + target, UriKind.Absolute, out var uri)
        && (uri.IsLoopback || (IPAddress.TryParse(uri.Host, out var address) && IPAddress.IsLoopback(address)));
}
