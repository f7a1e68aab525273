namespace Vey.Engine;

/// <summary>Base class of all exceptions that the platform's modules throw.</summary>
public class VeyException : Exception
{
    public VeyException(string? message) : base(message) { }

    public VeyException(Exception cause) : base(cause.Message, First(cause)) { }

    public VeyException(string? message, Exception? cause) : base(message, First(cause)) { }

    private static Exception? First(Exception? cause) => cause is AggregateException { InnerException: { } first } ? first : cause;
}

public sealed class VeyTimeoutException() : VeyException("Timeout");

/// <summary>Thrown if the player cancels an operation.</summary>
public sealed class VeyCancelException(string message = "Cancel") : VeyException(message);
