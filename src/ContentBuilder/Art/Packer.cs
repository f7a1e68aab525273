namespace Emberwatch.ContentBuilder;

/// <summary>Lays rectangles on pages: each goes where its upper edge comes to lie lowest over what is there (a skyline).</summary>
internal static class Packer
{
    private const int Largest = 4096;

    public readonly record struct Place(int Page, int X, int Y);

    /// <returns>A place for each size in the same order, and the sizes of the pages.</returns>
    public static (Place[] Places, List<(int Width, int Height)> Pages) Pack(IReadOnlyList<(int Width, int Height)> sizes)
    {
        var places = new Place[sizes.Count];
        var pages = new List<(int Width, int Height)>();
        var left = Enumerable.Range(0, sizes.Count).OrderByDescending(i => sizes[i].Height).ThenByDescending(i => sizes[i].Width).ToList();
        while (left.Count > 0)
        {
            var width = PageWidth(left.Select(i => sizes[i]).ToList());
            var skyline = new int[width];
            var rest = new List<int>();
            foreach (var i in left)
            {
                var (w, h) = sizes[i];
                var (x, y) = Lowest(skyline, w);
                if (y + h > Largest)
                {
                    rest.Add(i);
                    continue;
                }

                places[i] = new Place(pages.Count, x, y);
                Array.Fill(skyline, y + h, x, w);
            }

            pages.Add((width, skyline.Max()));
            left = rest;
        }

        return (places, pages);
    }

    private static int PageWidth(List<(int Width, int Height)> sizes)
    {
        var area = sizes.Sum(size => (long)size.Width * size.Height);
        var square = (int)Math.Sqrt(area * 1.08);
        var width = Math.Max(square, sizes.Max(size => size.Width));
        if (width > Largest && sizes.Max(size => size.Width) > Largest) throw new InvalidOperationException($"A drawing is wider than {Largest} pixels.");
        return sizes.Count == 1 ? width : Math.Min(Largest, (width + 63) / 64 * 64);
    }

    /// <summary>Slides a window of the given width over the skyline; a queue keeps the highest point inside it at hand.</summary>
    private static (int X, int Y) Lowest(int[] skyline, int width)
    {
        var (bestX, bestY) = (0, int.MaxValue);
        var highest = new LinkedList<int>();
        for (var x = 0; x < skyline.Length; x++)
        {
            while (highest.Last is { } last && skyline[last.Value] <= skyline[x]) highest.RemoveLast();
            highest.AddLast(x);
            if (highest.First!.Value <= x - width) highest.RemoveFirst();
            var y = skyline[highest.First!.Value];
            if (x + 1 >= width && y < bestY) (bestX, bestY) = (x + 1 - width, y);
        }

        return (bestX, bestY);
    }
}
