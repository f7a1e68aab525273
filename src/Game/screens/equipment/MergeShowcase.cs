namespace HVT;

/// <summary>Selects the items that are shown in the animation for merging all items.</summary>
internal static class MergeShowcase
{
    private const int ItemCount = 5;

    /// <param name="merged">Must not be empty.</param>
    public static List<EquipmentItem> SelectItems(List<EquipmentItem> merged, List<EquipmentItem> others)
    {
        var highest = merged.Max(static item => item.Rank);
        var picked = new List<EquipmentItem>();
        PickOfEachRank(merged, static _ => 2);
        PickOfEachRank(others, static rank => rank == ERank.Normal ? 3 : 2);
        // If there are too few items, add random equipment of the rank with the fewest selected items.
        while (picked.Count < ItemCount)
        {
            var rank = Enumerable.Range(1, (int)highest).MinBy(rank => picked.Count(item => (int)item.Rank == rank));
            picked.Add(new EquipmentItem(Table.Equip.Values.Where(row => row.equip_rank == rank).ToList().SelectRandom()!, 1, 0));
        }
        return picked;

        void PickOfEachRank(List<EquipmentItem> from, Func<ERank, int> getMaxCount)
        {
            foreach (var itemsOfRank in from.Where(item => item.Rank <= highest).GroupBy(static item => item.Rank))
            {
                var pieces = itemsOfRank.ToList();
                picked.AddRange(pieces.SelectRandom(Math.Min(Math.Min(getMaxCount(itemsOfRank.Key), pieces.Count), ItemCount - picked.Count)));
            }
        }
    }
}
