namespace HVT;

/// <summary>
/// Keys of the products that open loot boxes. Each type of box has a product for each payment method and number of boxes.
/// </summary>
[KeyOf<ProductInfo>]
public static class BoxProductKey
{
    public const int SupplyBoxForFree = 260201;
    public const int SupplyBoxForAd = 260202;
    public const int SupplyBoxForKey = 260203;
    public const int SupplyBoxForGems = 260204;
    public const int WatchBoxForAd = 260221;
    public const int WatchBoxForKey = 260222;
    public const int WatchBoxForGems = 260223;
    public const int TenWatchBoxesForKeys = 260224;
    public const int TenWatchBoxesForGems = 260225;
    public const int HeroBoxForGems = 260241;
    public const int TenHeroBoxesForGems = 260242;
}
