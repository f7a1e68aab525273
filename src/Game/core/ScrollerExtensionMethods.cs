namespace Bramwick.Core;

/// <summary>Currently unused.</summary>
public static class ScrollerExtensionMethods
{
    /// <summary>The first and the last data index that have a cell, including cells just outside the visible area.</summary>
    public static void CalculateCurrentActiveCellRange(this ListView list, out int startIndex, out int endIndex)
    {
        startIndex = list.GetDataIndexAt(list.ScrollPosition - list.LookAheadBefore);
        endIndex = list.GetDataIndexAt(list.ScrollPosition + list.VisibleSize + list.LookAheadAfter);
    }
}
