namespace HVT;

/// <summary>Shows the name of a rank, in the colors of the rank.</summary>
public sealed class ItemTier : Component
{
    private static readonly string[] s_nameKeys =
        ["item_tier_name_normal", "item_tier_name_good", "item_tier_name_rare", "item_tier_name_epic", "item_tier_name_legend"];

    public Image imgBg = null!;
    public Text textTier = null!;
    public Color textColor1, textColor2, textColor3, textColor4, textColor5;
    public Sprite? tierSprite1, tierSprite2, tierSprite3, tierSprite4, tierSprite5;

    public void SetRank(ERank rank)
    {
        var index = (int)rank - 1;
        if (index >= 0 && index < s_nameKeys.Length)
        {
            imgBg.Sprite = ((Sprite?[])[tierSprite1, tierSprite2, tierSprite3, tierSprite4, tierSprite5])[index];
            textTier.Color = ((Color[])[textColor1, textColor2, textColor3, textColor4, textColor5])[index];
            textTier.Value = LocalizationManager.GetLocalizedString(s_nameKeys[index]);
        }
        else
            textTier.Value = ((int)rank).ToString();
        Layout.RebuildNow(Object);
    }
}
