namespace HVT;

public enum EAccSortType
{
    Rank = 0,
    Level = 1,
    Type = 2,
}

public sealed partial class PlayerEquipment
{
    private static readonly Dictionary<EAccSortType, SortComparer> s_sortPresets = new()
    {
        [EAccSortType.Rank] = new(SortComparer.eSortType.Rank, SortComparer.eSortType.Reinforce, SortComparer.eSortType.Level, SortComparer.eSortType.AccType, SortComparer.eSortType.Key),
        [EAccSortType.Level] = new(SortComparer.eSortType.Level, SortComparer.eSortType.Rank, SortComparer.eSortType.Reinforce, SortComparer.eSortType.AccType, SortComparer.eSortType.Key),
        [EAccSortType.Type] = new(SortComparer.eSortType.AccType, SortComparer.eSortType.Rank, SortComparer.eSortType.Reinforce, SortComparer.eSortType.Level, SortComparer.eSortType.Key),
    };

    /// <summary>The sort order that the player chose last.</summary>
    public EAccSortType SortType { get; private set; }

    public void SetSortType(EAccSortType type) => SortType = type;

    public void SortItems(List<EquipmentItem> items, EAccSortType preset)
    {
        if (s_sortPresets.TryGetValue(preset, out var order))
            items.Sort(order);
    }

    /// <summary>Compares items by several criteria in order of priority. The better item comes first.</summary>
    public sealed class SortComparer(params SortComparer.eSortType[] sorts) : IComparer<EquipmentItem>
    {
        public enum eSortType
        {
            Rank = 0,
            Level = 1,
            AccType = 2,
            Key = 3,
            Reinforce = 4,
        }

        public readonly List<eSortType> sorts = [.. sorts];

        public int Compare(EquipmentItem? x, EquipmentItem? y)
        {
            if (x is null || y is null)
                return (x is null ? 1 : 0) - (y is null ? 1 : 0);
            foreach (var sort in sorts)
                if (Compare(sort, x, y) is not 0 and var order)
                    return order;
            return 0;
        }

        private static int Compare(eSortType sort, EquipmentItem x, EquipmentItem y) => sort switch
        {
            eSortType.Rank => y.Rank.CompareTo(x.Rank),
            eSortType.Level => y.Level.CompareTo(x.Level),
            eSortType.Reinforce => y.Reinforce.CompareTo(x.Reinforce),
            eSortType.AccType => GetTypeOrder(x.EquipType).CompareTo(GetTypeOrder(y.EquipType)),
            _ => x.Key.CompareTo(y.Key),
        };

        /// <summary>
        /// Position of an equipment type in the sort order, which is that of the enum. Items without a type come last.
        /// </summary>
        private static int GetTypeOrder(EEquipType type) => type is >= EEquipType.weapon and <= EEquipType.shoes ? (int)type : 100 + (int)type;
    }
}
