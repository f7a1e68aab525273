namespace Vey.Engine.Iap;

public class VeyIapException : VeyException
{
    public VeyIapException(string message) : base(message) { }

    public VeyIapException(Exception cause) : base(cause) { }
}

/// <summary>Thrown if purchases are disabled or not initialized yet.</summary>
public sealed class VeyIapDevelopException(string message) : VeyIapException(message);

public sealed class VeyIapInitException : VeyIapException
{
    public VeyIapInitException(StoreInitializationFailure reason, string? message) : base(message ?? reason.ToString()) => Reason = reason;

    public VeyIapInitException(StoreInitializationFailure reason, Exception cause) : base(cause) => Reason = reason;

    public StoreInitializationFailure Reason { get; }
}

public class VeyIapPurchaseException(StorePurchaseFailure reason, string? message) : VeyIapException(message ?? reason.ToString())
{
    public StorePurchaseFailure Reason { get; } = reason;
}

/// <summary>Thrown if an earlier purchase of the product is still pending.</summary>
public sealed class VeyIapPurchasePendingException(StorePurchaseFailure reason, string? message) : VeyIapPurchaseException(reason, message);
