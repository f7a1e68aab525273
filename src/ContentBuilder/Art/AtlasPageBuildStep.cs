/*
 * Renders drawings and their parts to pixels and packs them into atlas pages. CreateSteps finds
 * the page name and scale of each item and makes one build step per page name. When a step runs,
 * BuildPages renders its items, packs their rectangles, copies the pixels with CopyToPage and adds
 * an index entry from CreateSprite. Items, images and positions are linked only by their index, so
 * their order must stay the same.
 */
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder;

/// <summary>Renders drawings and packs them into atlas pages.</summary>
internal static class AtlasPageBuildStep
{
    /// <summary>Pixels around each sprite, so that mipmaps don't blend it with its neighbors.</summary>
    private const int Padding = 4;

    /// <summary>
    /// Positions of sprites and sizes of pages are multiples of this. Otherwise, a pixel of the second mipmap could extend
    /// beyond the padding.
    /// </summary>
    private const int Alignment = 4;

    /// <summary>A drawing, or one of its parts, to render at a scale in pixels per unit.</summary>
    private sealed record Item(string File, string? Part, float Scale);

    public static IEnumerable<BuildStep> CreateSteps(string art, string version)
    {
        var rulesFile = Path.Combine(art, "pages.txt");
        var rules = new AtlasPageRules(rulesFile);
        var drawings = Directory.GetFiles(art, "*.svg", SearchOption.AllDirectories).Order(StringComparer.Ordinal).AsParallel().AsOrdered()
            .Select(file => (File: file, Parts: Drawing.ReadPartNames(file)));
        // A null part stands for the whole drawing. With the parts "arm" and "leg", a drawing is
        // looked up three times, as "Hero/Knight", "Hero/Knight/arm" and "Hero/Knight/leg", and
        // each may land on other pages, or on none if no rule is found.
        var items = from drawing in drawings.AsEnumerable()
                    let name = $"{Path.GetFileName(Path.GetDirectoryName(drawing.File))}/{Path.GetFileNameWithoutExtension(drawing.File)}"
                    from part in drawing.Parts.Prepend(null)
                    let rule = rules.Find(part == null ? name : $"{name}/{part}")
                    where rule != null
                    select (rule.Value.Pages, Item: new Item(drawing.File, part, rule.Value.Scale));
        foreach (var pages in items.GroupBy(item => item.Pages, item => item.Item).ToList())
        {
            // The rules file is an input of each step because it decides on pages and scales.
            // Parts of the same drawing repeat its file, hence Distinct.
            var inputs = pages.Select(item => item.File).Distinct().Append(rulesFile).ToList();
            yield return new BuildStep($"pages-{pages.Key}", version, inputs, output => BuildPages(pages.Key, [.. pages], output)) { IsExclusive = true };
        }
    }

    private static void BuildPages(string name, List<Item> items, BuildStepOutput output)
    {
        var drawings = items.Select(item => item.File).Distinct().AsParallel().Select(file => (File: file, Drawing: Drawing.Load(file))).ToDictionary(pair => pair.File, pair => pair.Drawing);
        // AsOrdered keeps image i with item i. Without it, sprites could get the pixels of others.
        var images = items.AsParallel().AsOrdered().Select(item => RenderedDrawing.Render(drawings[item.File], item.Part, item.Scale)).ToArray();
        // The rectangles include the padding on both sides: an image 21 pixels wide needs 21 + 8 =
        // 29, rounded up to 32.
        var (positions, pages) = RectanglePacker.Pack([.. images.Select(image => (Align(image.Width + 2 * Padding), Align(image.Height + 2 * Padding)))]);

        for (var page = 0; page < pages.Count; page++)
        {
            var (width, height) = (Align(pages[page].Width), pages[page].Height);
            var pixels = new byte[width * height * 4];
            for (var i = 0; i < items.Count; i++)
            {
                if (positions[i].Page != page)
                    continue;
                var drawing = drawings[items[i].File];
                CopyToPage(images[i], pixels, width, positions[i].X + Padding, positions[i].Y + Padding, drawing.IsTiled);
                output.Index.Sprites.Add(CreateSprite(drawing, items[i], images[i], positions[i], width, height));
            }

            // If the sprites need two pages, "hero" becomes "hero_0" and "hero_1".
            output.AddPage(pages.Count == 1 ? name : $"{name}_{page}", width, height, pixels);
        }
    }

    /// <summary>
    /// Integer division drops the remainder: 13 becomes 16 / 4 * 4 = 16, and 16 stays 16, as 19 / 4
    /// is 4.
    /// </summary>
    private static int Align(int size) => (size + Alignment - 1) / Alignment * Alignment;

    /// <summary>
    /// Copies an image to the page. Fills the padding with the nearest edge or, for tiled images, with the opposite edge.
    /// </summary>
    private static void CopyToPage(RenderedDrawing image, byte[] page, int pageWidth, int left, int top, bool isTiled)
    {
        // For a size of 10, the positions -1 and 10 become 9 and 0 if the image is tiled,
        // otherwise 0 and 9.
        int GetSourceIndex(int at, int size) => isTiled ? (at + size) % size : Math.Clamp(at, 0, size - 1);
        for (var y = -Padding; y < image.Height + Padding; y++)
        {
            // Rows in the padding copy a row of the image and then get their sides filled as well,
            // which also covers the corners.
            var source = GetSourceIndex(y, image.Height) * image.Width;
            var target = (top + y) * pageWidth + left;
            image.Pixels.AsSpan(source * 4, image.Width * 4).CopyTo(page.AsSpan(target * 4));
            for (var x = 1; x <= Padding; x++)
            {
                image.Pixels.AsSpan((source + GetSourceIndex(-x, image.Width)) * 4, 4).CopyTo(page.AsSpan((target - x) * 4));
                image.Pixels.AsSpan((source + GetSourceIndex(image.Width - 1 + x, image.Width)) * 4, 4).CopyTo(page.AsSpan((target + image.Width - 1 + x) * 4));
            }
        }
    }

    /// <summary>
    /// The page size is passed as float so that the divisions for the texture coordinates keep
    /// their fractions.
    /// </summary>
    private static Sprite CreateSprite(Drawing drawing, Item item, RenderedDrawing image, RectanglePacker.Position position, float pageWidth, float pageHeight)
    {
        var (_, part, scale) = item;
        // Texture coordinates leave out the padding. Image rows count down from the top while y in
        // a drawing points up: with a height of 100, a scale of 2 and an image 60 pixels high at Y
        // 20, Min.Y is 100 - 80 / 2 = 60 and Max.Y is 100 - 20 / 2 = 90.
        var (x, y) = (position.X + Padding, position.Y + Padding);
        return new Sprite
        {
            Name = part == null ? drawing.SpriteName : $"{drawing.SpriteName}/{part}",
            PageIndex = position.Page,
            Size = drawing.Size,
            Min = new Vector2(image.X / scale, drawing.Size.Y - (image.Y + image.Height) / scale),
            Max = new Vector2((image.X + image.Width) / scale, drawing.Size.Y - image.Y / scale),
            TextureLeft = x / pageWidth,
            TextureTop = y / pageHeight,
            TextureRight = (x + image.Width) / pageWidth,
            TextureBottom = (y + image.Height) / pageHeight,
            Pivot = (part == null ? drawing.Pivot : drawing.GetPartPivot(part)) ?? drawing.Size / 2,
            SliceBorders = drawing.SliceBorders,
            FillBorders = drawing.FillBorders,
            AdvanceWidth = drawing.AdvanceWidth,
            Anchors = drawing.Anchors,
        };
    }
}
