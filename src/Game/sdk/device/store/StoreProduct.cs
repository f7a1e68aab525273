using Newtonsoft.Json;

namespace HVT;

public enum StoreProductType
{
    Consumable = 0,
    NonConsumable = 1,
    Subscription = 2,
}

public sealed record StoreProductDefinition(string Id, StoreProductType Type);

/// <summary>A product of the store with its price.</summary>
public sealed class StoreProduct(StoreProductDefinition definition, decimal price, string currency)
{
    public StoreProductDefinition Definition { get; } = definition;

    public string Id => Definition.Id;

    public decimal LocalizedPrice { get; } = price;

    public string IsoCurrencyCode { get; } = currency;

    public string LocalizedPriceText => IsoCurrencyCode == "USD" ? $"${LocalizedPrice}" : $"{LocalizedPrice} {IsoCurrencyCode}";

    /// <summary>Proof of the pending purchase; null if there is none.</summary>
    [JsonIgnore]
    public string? Receipt { get; internal set; }

    public bool HasReceipt => !string.IsNullOrEmpty(Receipt);

    public string? TransactionId { get; internal set; }

    /// <summary>Whether the product was ordered but isn't paid for yet.</summary>
    public bool IsDeferred { get; internal set; }

    public override string ToString() => Vey.Engine.VeyJsonExtension.Write(this);
}
