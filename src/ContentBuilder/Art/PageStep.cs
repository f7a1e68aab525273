/*
 * Turns the SVG drawings under the art folder into build steps, one for each group of atlas pages
 * named by the rules. All only parses the drawings and matches them with rules; the rendering
 * waits in Make until a step is run. Make then loads the group's drawings, draws a picture for
 * each item, has Packer find places for them, and fills the pages through Copy while Describe
 * records where each sprite went. Items, pictures and places share one index, so their order must
 * stay the same throughout.
 */
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>Renders drawings and packs them into atlas pages.</summary>
internal static class PageStep
{
    /// <summary>Pixels around each sprite, so that mipmaps don't blend it with its neighbors.</summary>
    private const int Padding = 4;

    /// <summary>
    /// A null Part stands for the whole drawing. Scale is in pixels for each unit of the drawing.
    /// </summary>
    private sealed record Item(string File, string? Part, float Scale);

    public static IEnumerable<Step> All(string art, string version)
    {
        var rulesFile = Path.Combine(art, "pages.txt");
        var rules = new PageRules(rulesFile);
        // Sorting by ordinal and keeping that order through the parallel parsing makes the order
        // of items independent of the file system and of thread timing.
        var drawings = Directory.GetFiles(art, "*.svg", SearchOption.AllDirectories).Order(StringComparer.Ordinal).AsParallel().AsOrdered()
            .Select(file => (File: file, Parts: Drawing.PartsOf(file)));
        // Looks up the whole drawing first (the null), then each part by its own name:
        // Units/wolf.svg with a part "head" asks for "Units/wolf" and "Units/wolf/head". What has
        // no rule is left out.
        var items = from drawing in drawings.AsEnumerable()
                    let name = $"{Path.GetFileName(Path.GetDirectoryName(drawing.File))}/{Path.GetFileNameWithoutExtension(drawing.File)}"
                    from part in drawing.Parts.Prepend(null)
                    let rule = rules.Find(part == null ? name : $"{name}/{part}")
                    where rule != null
                    select (rule.Value.Pages, Item: new Item(drawing.File, part, rule.Value.Scale));
        foreach (var pages in items.GroupBy(item => item.Pages, item => item.Item).ToList())
        {
            // The rules file counts as an input because it decides both grouping and scale.
            // Several parts can come from one drawing, hence Distinct.
            var inputs = pages.Select(item => item.File).Distinct().Append(rulesFile).ToList();
            yield return new Step($"pages-{pages.Key}", version, inputs, output => Make(pages.Key, [.. pages], output)) { Alone = true };
        }
    }

    private static void Make(string name, List<Item> items, StepOutput output)
    {
        var drawings = items.Select(item => item.File).Distinct().AsParallel().Select(file => (File: file, Drawing: Drawing.Load(file))).ToDictionary(pair => pair.File, pair => pair.Drawing);
        // AsOrdered is essential: pictures[i] has to belong to items[i].
        var pictures = items.AsParallel().AsOrdered().Select(item => Picture.Draw(drawings[item.File], item.Part, item.Scale)).ToArray();
        // Reserves the padding on both sides: a picture of 30 x 20 pixels asks for a place of 38 x
        // 28.
        var (places, pages) = Packer.Pack([.. pictures.Select(picture => (picture.Width + 2 * Padding, picture.Height + 2 * Padding))]);

        for (var page = 0; page < pages.Count; page++)
        {
            var (width, height) = pages[page];
            var pixels = new byte[width * height * 4];
            for (var i = 0; i < items.Count; i++)
            {
                if (places[i].Page != page)
                    continue;
                var drawing = drawings[items[i].File];
                Copy(pictures[i], pixels, width, places[i].X + Padding, places[i].Y + Padding, drawing.Repeats);
                output.Index.Sprites.Add(Describe(drawing, items[i], pictures[i], places[i], width, height));
            }

            // A single page keeps the plain name; several are numbered from zero, such as
            // "units_0" and "units_1".
            output.AddPage(pages.Count == 1 ? name : $"{name}_{page}", width, height, pixels);
        }
    }

    /// <summary>Copies an image to the page. Extends its edges into the padding; tiled images wrap around instead.</summary>
    private static void Copy(Picture picture, byte[] page, int pageWidth, int left, int top, bool repeats)
    {
        // For a size of 10, position -1 reads from 9 when the image repeats and from 0 otherwise;
        // position 10 reads from 0 or 9.
        int From(int at, int size) => repeats ? (at + size) % size : Math.Clamp(at, 0, size - 1);
        for (var y = -Padding; y < picture.Height + Padding; y++)
        {
            var source = From(y, picture.Height) * picture.Width;
            var target = (top + y) * pageWidth + left;
            picture.Pixels.AsSpan(source * 4, picture.Width * 4).CopyTo(page.AsSpan(target * 4));
            // Fills the padding left and right of this row. Since the loop over y also covers the
            // rows above and below the picture, the corners are filled too.
            for (var x = 1; x <= Padding; x++)
            {
                picture.Pixels.AsSpan((source + From(-x, picture.Width)) * 4, 4).CopyTo(page.AsSpan((target - x) * 4));
                picture.Pixels.AsSpan((source + From(picture.Width - 1 + x, picture.Width)) * 4, 4).CopyTo(page.AsSpan((target + picture.Width - 1 + x) * 4));
            }
        }
    }

    private static Sprite Describe(Drawing drawing, Item item, Picture picture, Packer.Place place, float pageWidth, float pageHeight)
    {
        var (_, part, scale) = item;
        var (x, y) = (place.X + Padding, place.Y + Padding);
        // Pixels count downward from the top, sprite units upward from the bottom, so Y is
        // flipped: with a height of 100, scale 2 and a picture at Y 20 that is 60 high, Min.Y is
        // 60 and Max.Y is 90.
        return new Sprite
        {
            Name = part == null ? drawing.SpriteName : $"{drawing.SpriteName}/{part}",
            Page = place.Page,
            Size = drawing.Size,
            Min = new Vector2(picture.X / scale, drawing.Size.Y - (picture.Y + picture.Height) / scale),
            Max = new Vector2((picture.X + picture.Width) / scale, drawing.Size.Y - picture.Y / scale),
            Left = x / pageWidth,
            Top = y / pageHeight,
            Right = (x + picture.Width) / pageWidth,
            Bottom = (y + picture.Height) / pageHeight,
            Pivot = (part == null ? drawing.Pivot : drawing.PartPivot(part)) ?? drawing.Size / 2,
            Slice = drawing.Slice,
            Fill = drawing.Fill,
            Advance = drawing.Advance,
            Anchors = drawing.Anchors,
        };
    }
}
