namespace HVT;

/// <summary>Selects the items that are shown in the animation for merging all items.</summary>
internal static class MergeAnimationItems
{
    private const int ItemCount = 5;

    /// <param name="itemsToMerge">Must not be empty.</param>
    public static List<EquipmentItem> SelectItems(List<EquipmentItem> itemsToMerge, List<EquipmentItem> others)
    {
        var highestRank = itemsToMerge.Max(static item => item.Rank);
        var selectedItems = new List<EquipmentItem>();
        PickOfEachRank(itemsToMerge, static _ => 2);
        PickOfEachRank(others, static rank => rank == ERank.Normal ? 3 : 2);
        // If the player merges too few items for the animation, add random items of the least represented ranks.
        while (selectedItems.Count < ItemCount)
        {
            var rank = Enumerable.Range(1, (int)highestRank).MinBy(rank => selectedItems.Count(item => (int)item.Rank == rank));
            selectedItems.Add(new EquipmentItem(Table.Equip.Values.Where(row => row.equip_rank == rank).ToList().SelectRandom()!, 1, 0));
        }
        return selectedItems;

        void PickOfEachRank(List<EquipmentItem> from, Func<ERank, int> getMaxCount)
        {
            foreach (var itemsOfRank in from.Where(item => item.Rank <= highestRank).GroupBy(static item => item.Rank))
            {
                var pieces = itemsOfRank.ToList();
                selectedItems.AddRange(pieces.SelectRandom(Math.Min(Math.Min(getMaxCount(itemsOfRank.Key), pieces.Count), ItemCount - selectedItems.Count)));
            }
        }
    }
}
