using System.Diagnostics.CodeAnalysis;

namespace HVT;

/// <summary>Parses reward strings like "item_121501, package_47001, 121504": two items and the content of a package.</summary>
public static class StringItemConverter
{
    /// <summary>
    /// Returns false if the string is empty or has an invalid entry. The list then contains the entries before the invalid
    /// entry.
    /// </summary>
    public static bool TryConvert(string? input, [NotNullWhen(true)] out List<ItemData>? itemList)
    {
        itemList = null;
        if (string.IsNullOrEmpty(input))
            return false;
        itemList = [];
        foreach (var entry in input.Split(',', StringSplitOptions.TrimEntries))
            if (AddEntryOrGetError(entry, itemList) is { } error)
            {
                Log.Warning("StringItemConverter", $"\"{entry}\": {error}");
                return false;
            }
        itemList.Merge();
        return true;
    }

    private static string? AddEntryOrGetError(string entry, List<ItemData> items)
    {
        var pieces = entry.Split('_');
        var (type, digits) = pieces.Length == 1 ? ("item", pieces[0]) : (pieces[0], pieces[1]);
        if (type is not ("item" or "package"))
            return "Not defined type";
        if (!int.TryParse(digits, out var key))
            return "The key is not a number";
        if (type == "item" && Table.Item.TryGetValue(key, out var item))
            items.Add(new ItemData(item));
        else if (type == "package" && Table.ItemGroup.TryGetValue(key, out var group) && Array.TrueForAll(group.initial_item, Table.Item.ContainsKey))
            items.AddRange(ItemInfo.GetRewards(group.initial_item));
        else
            return "There is no row with this key";
        return null;
    }
}
