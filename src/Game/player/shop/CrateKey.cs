namespace HVT;

/// <summary>The ways to open the shop's three crates, each a product of its own.</summary>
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
