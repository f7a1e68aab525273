namespace HVT;

/// <summary>
/// Keys of the products that open loot boxes. Each type of box has a product for each payment method and number of boxes.
/// </summary>
[KeyOf<ProductInfo>]
public static class BoxProductKey
{
    public const int FreeNormalBox = 260201;
    public const int NormalBoxForAd = 260202;
    public const int NormalBoxForBoxKey = 260203;
    public const int NormalBoxForGems = 260204;
    public const int EpicBoxForAd = 260221;
    public const int EpicBoxForBoxKey = 260222;
    public const int EpicBoxForGems = 260223;
    public const int TenEpicBoxesForBoxKeys = 260224;
    public const int TenEpicBoxesForGems = 260225;
    public const int HeroBoxForGems = 260241;
    public const int TenHeroBoxesForGems = 260242;
}
