namespace Bramwick.Core;

/// <summary>Nobody uses it yet.</summary>
public static class ScrollerExtensionMethods
{
    /// <summary>The first and the last entry of a list that have a cell now, those just out of sight included.</summary>
    public static void CalculateCurrentActiveCellRange(this ListView list, out int startIndex, out int endIndex)
    {
        startIndex = list.DataIndexAt(list.ScrollPosition - list.LookAheadBefore);
        endIndex = list.DataIndexAt(list.ScrollPosition + list.VisibleSize + list.LookAheadAfter);
    }
}
