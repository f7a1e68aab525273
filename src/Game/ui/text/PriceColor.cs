namespace HVT;

/// <summary>Prices tell by their colour whether the player can pay them.</summary>
public static class PriceColor
{
    public static readonly Color Held = new(0.4f, 1, 0);

    /// <summary>Pure red can't be read on a green button.</summary>
    public static readonly Color Short = Color.Parse("#ff6a55");

    public static Color Of(ItemData cost) => Player.Currency.HasCurrency(cost) ? Held : Short;
}
