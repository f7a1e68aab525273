namespace Vey.Engine.Firebase.Auth;

/// <summary>Thrown if a call to the sign-in service fails.</summary>
public class VeyFirebaseAuthException : VeyException
{
    public VeyFirebaseAuthException(string message) : base(message) { }

    public VeyFirebaseAuthException(Exception cause) : base(cause) => ErrorCode = (cause as DeviceServiceException)?.Code ?? 0;

    public VeyFirebaseAuthException(AggregateException failure) : this(failure.InnerException() ?? failure) { }

    /// <summary>Error code of the service; 0 if it sent none.</summary>
    public int ErrorCode { get; }
}

/// <summary>Thrown if the provider's account is already linked to another user.</summary>
public sealed class VeyFirebaseAuthAlreadyLinkedException(Exception cause) : VeyFirebaseAuthException(cause)
{
    internal const int Code = 10;
}

public sealed class VeyFirebaseAuthNoSuchProviderException(Exception cause) : VeyFirebaseAuthException(cause)
{
    internal const int Code = 16;
}

public sealed class VeyFirebaseAuthLoginRequireException() : VeyFirebaseAuthException("Login required.");
