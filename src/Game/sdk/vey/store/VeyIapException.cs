namespace Vey.Engine.Iap;

public class VeyIapException : VeyException
{
    public VeyIapException(string message) : base(message) { }

    public VeyIapException(Exception cause) : base(cause) { }
}

/// <summary>The app uses the store in a way that can't work.</summary>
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

/// <summary>The store still holds an earlier purchase of the product.</summary>
public sealed class VeyIapPurchasePendingException(StorePurchaseFailure reason, string? message) : VeyIapPurchaseException(reason, message);
