namespace HVT;

public sealed partial class PlayerEquipment
{
    /// <summary>The merged items, and the refunded level costs of the consumed items.</summary>
    public readonly record struct SMergeReport(List<EquipmentCache> resultItems, List<ItemData> refunds);

    /// <summary>Merges three items of the same kind into one item of the next rank.</summary>
    public Task<SMergeReport> SendRequest_Merge(List<EquipmentItem> items)
    {
        var pieces = ToCaches(items);
        return SendRequest_MergeInternal([pieces[0]], [pieces[1], pieces[2]], GetMergeResultItemOrNull);
    }

    /// <summary>Reinforces the first item and consumes the second.</summary>
    public Task<SMergeReport> SendRequest_Reinforce(List<EquipmentItem> items)
    {
        var pieces = ToCaches(items);
        return SendRequest_MergeInternal([pieces[0]], [pieces[1]], GetReinforceResultItem);
    }

    /// <summary>Merges as many items as possible. Upgrades the items with the highest levels and consumes those with the lowest.</summary>
    public Task<SMergeReport> SendRequest_MergeAll(List<EquipmentItem> items)
    {
        var (targets, ingredients) = (new List<EquipmentCache>(), new List<EquipmentCache>());
        foreach (var equalItems in ToCaches(items).GroupBy(static piece => (piece.Equipment.EquipGroup, piece.Rank, piece.Reinforce)))
        {
            var left = equalItems.OrderByDescending(static piece => piece.Level).ThenByDescending(static piece => piece.IsEquipped).ToList();
            while (left.Count >= MERGE_ITEM_COUNT)
            {
                targets.Add(left[0]);
                ingredients.AddRange([left[^1], left[^2]]);
                left.RemoveRange(left.Count - 2, 2);
                left.RemoveAt(0);
            }
        }
        return SendRequest_MergeInternal(targets, ingredients, GetMergeResultItemOrNull);
    }

    /// <summary>Performs several merges at once. A merged item is equipped if one of its source items was.</summary>
    /// <param name="ingredients">The items to consume: the same number for each target, in the order of the targets.</param>
    public async Task<SMergeReport> SendRequest_MergeInternal(
        List<EquipmentCache> targets, List<EquipmentCache> ingredients, Func<EquipmentItem, EquipmentData?> createResult)
    {
        // Create all results before removing any items, because this throws if an item can't be merged.
        var ingredientsPerTarget = ingredients.Count / Math.Max(1, targets.Count);
        var results = targets.Select((target, i) =>
            (Record: createResult(target.Equipment) ?? throw new InvalidOperationException($"Item {target.UID} can't be merged."),
            IsEquipped: ingredients.Skip(i * ingredientsPerTarget).Take(ingredientsPerTarget).Append(target).Any(static piece => piece.IsEquipped))).ToList();
        foreach (var piece in targets.Concat(ingredients))
            if (piece.IsEquipped)
                piece.UnequipItem_Internal();
        var refunds = ingredients.SelectMany(piece => GetLevelDownRefundAmount(piece.Equipment)).ToList();
        refunds.Merge();
        Player.Currency.Add(refunds);
        RemoveCaches(targets);
        RemoveCaches(ingredients);
        var newItems = new List<EquipmentCache>();
        foreach (var (record, isEquipped) in results)
        {
            newItems.Add(CreateCache(record));
            if (isEquipped)
                newItems[^1].EquipItem_Internal();
        }
        await Player.DbContext.SaveChanges(false);
        OnChanged();
        return new SMergeReport(newItems, refunds);
    }
}
