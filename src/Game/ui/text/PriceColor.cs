namespace HVT;

/// <summary>Text colors that show whether the player can afford a price.</summary>
public static class PriceColor
{
    public static readonly Color Held = new(0.4f, 1, 0);

    /// <summary>Not pure red, which can't be read on a green button.</summary>
    public static readonly Color Short = Color.Parse("#ff6a55");

    public static Color Of(ItemData cost) => Player.Currency.HasCurrency(cost) ? Held : Short;
}
