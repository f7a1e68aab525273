/*
 * Assigns rectangles to pages greedily, tallest first, tracking for each pixel column how far down
 * the page is taken. Pack has FillPage try the widths from GetCandidateWidths, keeps the best
 * trial, and starts another page with whatever was left over. A trial returns its own lists and
 * changes nothing else, so rejected ones can simply be dropped.
 */
namespace Emberwatch.ContentBuilder;

/// <summary>Packs rectangles into atlas pages, using the skyline algorithm.</summary>
internal static class RectanglePacker
{
    private const int MaxPageSize = 4096;

    public readonly record struct Position(int Page, int X, int Y);

    /// <returns>The position of each rectangle, in the order of <paramref name="sizes"/>, and the sizes of the pages.</returns>
    public static (Position[] Positions, List<(int Width, int Height)> Pages) Pack(IReadOnlyList<(int Width, int Height)> sizes)
    {
        var positions = new Position[sizes.Count];
        var pages = new List<(int Width, int Height)>();
        // Sorts indexes rather than sizes, so that each result can be stored at the rectangle's
        // original index.
        var unplaced = Enumerable.Range(0, sizes.Count).OrderByDescending(i => sizes[i].Height).ThenByDescending(i => sizes[i].Width).ToList();
        while (unplaced.Count > 0)
        {
            // Fewest leftovers win, then the smallest area: if both hold everything, 512 x 600
            // beats 544 x 590.
            var page = GetCandidateWidths(unplaced.Select(i => sizes[i]).ToList()).Select(width => FillPage(sizes, unplaced, width)).MinBy(page => (page.Remaining.Count, page.Size.Width * page.Size.Height));
            // A page that takes nothing would make this loop run forever. Rectangles that do fit
            // are placed first, so the error may come only after several pages.
            if (page.Remaining.Count == unplaced.Count)
                throw new InvalidOperationException($"A drawing is too large for an atlas page: the maximum is {MaxPageSize} x {MaxPageSize} pixels.");
            foreach (var (i, x, y) in page.Placed)
                positions[i] = new Position(pages.Count, x, y);
            pages.Add(page.Size);
            unplaced = page.Remaining;
        }

        return (positions, pages);
    }

    private static (List<(int Index, int X, int Y)> Placed, List<int> Remaining, (int Width, int Height) Size) FillPage(IReadOnlyList<(int Width, int Height)> sizes, List<int> unplaced, int width)
    {
        var skyline = new int[width];
        var placed = new List<(int Index, int X, int Y)>();
        var remaining = new List<int>();
        foreach (var i in unplaced)
        {
            var (w, h) = sizes[i];
            // FindLowestPosition finds no window for a rectangle wider than the page and returns
            // int.MaxValue, and adding the height would overflow past the check below. Starting at
            // the limit rejects it instead.
            var (x, y) = w > width ? (0, MaxPageSize) : FindLowestPosition(skyline, w);
            if (y + h > MaxPageSize)
            {
                remaining.Add(i);
                // Goes on, since a lower or narrower rectangle may still fit on this page.
                continue;
            }

            placed.Add((i, x, y));
            Array.Fill(skyline, y + h, x, w);
        }

        return (placed, remaining, (width, skyline.Max()));
    }

    /// <summary>
    /// Returns the page widths to try. Many sprites fit well into a square
    /// page; for a few large ones, several widths are worth trying.
    /// </summary>
    private static IEnumerable<int> GetCandidateWidths(List<(int Width, int Height)> sizes)
    {
        var widest = Math.Min(MaxPageSize, sizes.Max(size => size.Width));
        if (sizes.Count > 24)
        {
            // Adds 8% to the total area for gaps: 100 rectangles of 64 x 64 give a width of 665.
            var square = Math.Sqrt(sizes.Sum(size => (double)size.Width * size.Height) * 1.08);
            yield return Math.Clamp((int)square, widest, MaxPageSize);
            yield break;
        }

        for (var width = widest; width <= Math.Min(MaxPageSize, sizes.Sum(size => size.Width)); width += 32)
            yield return width;
    }

    /// <summary>Finds the lowest position for a rectangle of this width: a sliding window maximum over the skyline.</summary>
    private static (int X, int Y) FindLowestPosition(int[] skyline, int width)
    {
        // The list holds column indexes whose heights fall from first to last, so the first is the
        // highest in the window.
        var (bestX, bestY) = (0, int.MaxValue);
        var candidates = new LinkedList<int>();
        for (var x = 0; x < skyline.Length; x++)
        {
            // Columns no higher than this one leave the window earlier and can't be its maximum
            // again.
            while (candidates.Last is { } last && skyline[last.Value] <= skyline[x])
                candidates.RemoveLast();
            candidates.AddLast(x);
            if (candidates.First!.Value <= x - width)
                candidates.RemoveFirst();
            var y = skyline[candidates.First!.Value];
            // Only complete windows count, and the leftmost wins a tie: heights 5, 2, 2, 4 with
            // width 2 give (1, 2).
            if (x + 1 >= width && y < bestY)
                (bestX, bestY) = (x + 1 - width, y);
        }

        return (bestX, bestY);
    }
}
