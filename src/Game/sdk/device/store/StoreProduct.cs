using Newtonsoft.Json;

namespace HVT;

public enum StoreProductType
{
    Consumable = 0,
    NonConsumable = 1,
    Subscription = 2,
}

public sealed record StoreProductDefinition(string Id, StoreProductType Type);

/// <summary>Something that costs money, as the store offers it to this player.</summary>
public sealed class StoreProduct(StoreProductDefinition definition, decimal price, string currency)
{
    public StoreProductDefinition Definition { get; } = definition;

    public string Id => Definition.Id;

    public decimal LocalizedPrice { get; } = price;

    public string IsoCurrencyCode { get; } = currency;

    public string LocalizedPriceText => IsoCurrencyCode == "USD" ? string.Create(System.Globalization.CultureInfo.InvariantCulture, $"${LocalizedPrice}") : $"{LocalizedPrice} {IsoCurrencyCode}";

    /// <summary>Proves the purchase that the store holds open; null when there is none.</summary>
    [JsonIgnore]
    public string? Receipt { get; internal set; }

    public bool HasReceipt => !string.IsNullOrEmpty(Receipt);

    public string? TransactionId { get; internal set; }

    /// <summary>Bought, but not paid for yet.</summary>
    public bool IsDeferred { get; internal set; }

    public override string ToString() => Vey.Engine.VeyJsonExtension.Write(this);
}
