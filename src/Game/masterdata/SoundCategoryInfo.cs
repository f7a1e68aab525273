namespace HVT;

/// <summary>How many sounds of a category may play at once.</summary>
public sealed class SoundCategoryInfo : TableInfo<ESoundCategory>
{
    public ESoundCategory name;
    public int max; // 0 = no limit

    public override ESoundCategory Key => name;
}
