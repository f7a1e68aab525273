namespace HVT;

/// <summary>Product keys of the shop's three loot boxes, one for each payment method and number of boxes.</summary>
[KeyOf<ProductInfo>]
public static class CrateKey
{
    public const int SupplyFree = 260201;
    public const int SupplyAdvert = 260202;
    public const int SupplyKey = 260203;
    public const int SupplyGems = 260204;
    public const int WatchAdvert = 260221;
    public const int WatchKey = 260222;
    public const int WatchGems = 260223;
    public const int WatchTenForKeys = 260224;
    public const int WatchTenForGems = 260225;
    public const int HeroesGems = 260241;
    public const int HeroesTenForGems = 260242;
}
