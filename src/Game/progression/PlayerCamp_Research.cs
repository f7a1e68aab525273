using System.Diagnostics.CodeAnalysis;

namespace HVT;

/// <summary>The camp's research: relics that wait, and those that are being opened.</summary>
public sealed class PlayerCamp_Research
{
    public List<RelicItemCache> AllRelics { get; } = [];

    private static DbSet<Camp_Research_RelicData> Records => Player.DbContext.Camp_research_relic;

    public void Init() =>
        AllRelics.AddRange(Records.Values.Where(static relic => Table.Currency.ContainsKey(relic.relicKey)).Select(static relic => new RelicItemCache(relic)));

    public void UpdateAlert() { }

    /// <summary>False when the bag of relics is full.</summary>
    public bool AddRelicItem(int relicKey, [NotNullWhen(true)] out RelicItemCache? relic)
    {
        relic = null;
        if (AllRelics.Count(static it => !it.EquippedOnSlot) >= Table.Const.relic_inv_size)
            return false;
        var record = new Camp_Research_RelicData { relicKey = relicKey };
        Records.Add(record);
        AllRelics.Add(relic = new RelicItemCache(record));
        return true;
    }
}
