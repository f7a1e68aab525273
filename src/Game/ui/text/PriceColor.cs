namespace HVT;

/// <summary>Text colors that show whether the player can afford a price.</summary>
public static class PriceColor
{
    public static readonly Color Affordable = new(0.4f, 1, 0);

    /// <summary>Light red, because pure red is hard to read on a green button.</summary>
    public static readonly Color Unaffordable = Color.Parse("#ff6a55");

    public static Color GetColor(ItemData cost) => Player.Currency.HasCurrency(cost) ? Affordable : Unaffordable;
}
