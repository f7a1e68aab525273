namespace HVT;

/// <summary>A trait of an equipment item or a talent. Active from the rank <see cref="applyRank"/> on.</summary>
public sealed class TraitData(int traitKey, int traitLevel, int applyRank)
{
    public int traitKey = traitKey;
    public int traitLevel = traitLevel;
    public int applyRank = applyRank;
}
