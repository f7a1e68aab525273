/*
 * Checks where rectangles end up, from anchors, docking and filling to rows, columns and grids.
 * Anchored rectangles are read right after a change, while layout groups arrange their items only
 * when a frame runs or Layout.RebuildNow is called, so those tests do one of these before
 * asserting. WorldRect and Position count Y upwards from the bottom, GetBounds downwards from the
 * top.
 */
using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

public sealed class LayoutTests : UiTestBase
{
    [Fact]
    public void Anchored_rectangles_follow_their_parent_immediately()
    {
        var parent = AddBox(Screen, 100, 200, 400, 300);
        var child = new SceneObject("child", parent.Object).Add<UiRect>();
        child.SetAnchors(new Vector2(0, 1), Vector2.One);
        child.SizeDelta = new Vector2(-40, 60);
        // The anchors span the parent's top edge at Y = 200 + 300 = 500. The size is relative to
        // that span: 400 - 40 = 360 wide, and 60 high around the edge, so it begins at 470.
        Assert.Equal(new Rect(120, 470, 360, 60), child.WorldRect);

        parent.Size = new Vector2(200, 100);
        Assert.Equal(new Rect(120, 270, 160, 60), child.WorldRect);

        child.Pivot = new Vector2(0, 0);
        // The position is that of the pivot. With the pivot at the lower left, it moves to the
        // left end of the anchored edge, at (100, 200 + 100).
        Assert.Equal(new Vector2(100, 300), child.Object.Position);
    }

    [Fact]
    public void Moving_the_object_changes_the_anchored_position()
    {
        var parent = AddBox(Screen, 0, 0, 400, 300);
        var child = AddItem(parent.Object, 50, 50);
        child.Object.Position = new Vector2(300, 200);
        // Anchored positions are relative to the parent's center, (200, 150) here. Widening the
        // parent to 600 moves the center to X = 300 and the child along with it to 400.
        Assert.Equal(new Vector2(100, 50), child.AnchoredPosition);

        parent.Size = new Vector2(600, 300);
        Assert.Equal(new Vector2(400, 200), child.Object.Position);
    }

    [Fact]
    public void A_new_parent_keeps_either_the_screen_position_or_the_anchored_position()
    {
        var one = AddBox(Screen, 0, 0, 100, 100);
        var other = AddBox(Screen, 300, 300, 200, 200);
        var child = AddItem(one.Object, 20, 20);
        child.AnchoredPosition = new Vector2(10, 0);

        child.Object.SetParent(other.Object);
        Assert.Equal(new Vector2(60, 50), child.Object.Position);
        // The child stays at (60, 50) on the screen, so relative to the new parent's center at
        // (400, 400) it is at (-340, -350).
        Assert.Equal(new Vector2(-340, -350), child.AnchoredPosition);

        child.AnchoredPosition = new Vector2(10, 0);
        child.Object.SetParent(one.Object, keepWorldTransform: false);
        Assert.Equal(new Vector2(60, 50), child.Object.Position);
    }

    [Theory]
    [InlineData(Edge.None, 175, 130)]
    [InlineData(Edge.Left | Edge.Top, 10, 20)]
    [InlineData(Edge.Right | Edge.Bottom, 340, 240)]
    [InlineData(Edge.Top, 175, 20)]
    public void Docked_rectangles_keep_their_margin_when_resized(Edge dock, float x, float y)
    {
        var parent = AddBox(Screen, 0, 0, 400, 300);
        var child = new SceneObject("child", parent.Object).Add<UiRect>();
        child.Dock = dock;
        if (dock != Edge.None)
            child.Margin = new Borders(10, 20, 10, 20);
        child.Size = new Vector2(50, 40);
        // Undocked, the child is centered: (400 - 50) / 2 = 175. Docked at the right, it ends
        // before the margin: 400 - 10 - 50 = 340.
        Assert.Equal((x, y, 50, 40), GetBounds(child));

        child.Size = new Vector2(100, 80);
        var expected = dock switch
        {
            Edge.None => (150f, 110f),
            Edge.Left | Edge.Top => (10, 20),
            Edge.Right | Edge.Bottom => (290, 200),
            _ => (150, 20),
        };
        Assert.Equal((expected.Item1, expected.Item2, 100, 80), GetBounds(child));
    }

    [Fact]
    public void Filling_rectangles_stretch_between_their_margins()
    {
        var parent = AddBox(Screen, 0, 0, 400, 300);
        var all = new SceneObject("all", parent.Object).Add<UiRect>();
        all.Fill = Edge.All;
        // The order is left, top, right, bottom: 400 - 10 - 30 = 360 and 300 - 20 - 40 = 240.
        all.Margin = new Borders(10, 20, 30, 40);
        Assert.Equal((10, 20, 360, 240), GetBounds(all));

        var head = new SceneObject("head", parent.Object).Add<UiRect>();
        // Filling one axis and docking on the other can be combined: the width comes from the
        // parent, the height stays as set.
        head.Fill = Edge.X;
        head.Dock = Edge.Top;
        head.Height = 50;
        Assert.Equal((0, 0, 400, 50), GetBounds(head));
    }

    /// <summary>Widths and grow factors of the items, then their expected positions and widths.</summary>
    public static TheoryData<Justify, float[], float[], float[], float[]> RowCases => new()
    {
        { Justify.Start, [50, 100], [0, 0], [0, 60], [50, 100] },
        { Justify.End, [50, 100], [0, 0], [140, 200], [50, 100] },
        { Justify.Center, [50, 100], [0, 0], [70, 130], [50, 100] },
        { Justify.SpaceBetween, [50, 50, 50], [0, 0, 0], [0, 125, 250], [50, 50, 50] },
        { Justify.SpaceEvenly, [50, 50], [0, 0], [63, 187], [50, 50] },
        { Justify.Start, [50, 50], [1, 3], [0, 108], [98, 192] }, // 190 of free space
        { Justify.Start, [200, 200], [0, 0], [0, 155], [145, 145] }, // 110 too wide
    };

    /// <summary>
    /// With a gap of 10, two items of 50 leave 190 free. SpaceEvenly splits this into three parts
    /// of 63.3, so the second item begins at 63.3 + 50 + 10 + 63.3 = 186.7. Grow factors 1 and 3
    /// add 47.5 and 142.5. Items of 200 exceed the row by 110 and lose 55 each.
    /// </summary>
    [Theory]
    [MemberData(nameof(RowCases))]
    public void Rows_distribute_space_like_CSS_flexbox(Justify justify, float[] widths, float[] grow, float[] x, float[] expected)
    {
        var parent = AddBox(Screen, 0, 0, 300, 100);
        var row = parent.Object.Add<Row>();
        (row.Gap, row.Justify) = (10, justify);
        var items = widths.Select(width => AddItem(parent.Object, width, 20)).ToArray();
        for (var i = 0; i < items.Length; i++)
            (items[i].Grow, items[i].Shrink) = (grow[i], 1);
        HeadlessHost.RunFrames();

        Assert.Equal(x, items.Select(it => GetBounds(it).X));
        // MathF.Round takes halves to the even number, so 97.5 is expected as 98 but 192.5 as 192.
        Assert.Equal(expected, items.Select(it => MathF.Round(it.Width)));
        Assert.All(items, it => Assert.Equal(40, GetBounds(it).Y));
    }

    [Fact]
    public void Items_at_their_maximum_size_leave_the_remaining_space_to_the_others()
    {
        var parent = AddBox(Screen, 0, 0, 300, 100);
        parent.Object.Add<Row>();
        var (small, large) = (AddItem(parent.Object, 50, 20), AddItem(parent.Object, 50, 20));
        (small.Grow, large.Grow, small.MaxSize) = (1, 1, new Vector2(80));
        HeadlessHost.RunFrames();
        // Equal growth would make both 150 wide. The small item stops at 80, and the 70 it can't
        // use go to the other.
        Assert.Equal((80, 220), (small.Width, large.Width));
    }

    [Fact]
    public void Long_text_shrinks_before_other_items_overflow_the_row()
    {
        var panel = AddBox(Screen, 0, 0, 300, 100);
        var row = new SceneObject("row", panel.Object).Add<Row>();
        var icon = AddItem(row.Object, 50, 50);
        var words = new SceneObject("words", row.Object).Add<Text>();
        (words.Value, words.Wrap) = ("Words that are much too long", false);
        HeadlessHost.RunFrames();
        // The icon keeps its 50 and the text gets the remaining 250, although it may not wrap; it
        // fits by reducing its font size instead.
        Assert.Equal((300, 50, 250), (row.Object.Get<UiRect>()!.Width, icon.Width, words.Rect.Width));
        Assert.InRange(words.CurrentLayout.FittedFontSize, 28 * 0.6f, 27);
    }

    [Fact]
    public void A_wrapping_row_in_a_column_is_as_high_as_its_lines()
    {
        var list = AddBox(Screen, 0, 0, 220, 1000);
        var column = list.Object.Add<Column>();
        (column.Justify, column.Gap, column.Align) = (Justify.Start, 5, Align.Stretch);
        var row = new SceneObject("row", list.Object).Add<Row>();
        (row.Wrap, row.Gap, row.Padding, row.Justify) = (true, 10, new Borders(10, 10, 10, 10), Justify.Start);
        for (var i = 0; i < 5; i++)
            AddItem(row.Object, 60, 30);
        var next = AddItem(list.Object, 100, 40);
        HeadlessHost.RunFrames();

        // Inside the padding there are 200, exactly enough for three items of 60 with two gaps.
        // Five items need two lines: 10 + 30 + 10 + 30 + 10 = 90. The fourth item starts the
        // second line, and the next child follows after the column's gap, at 95.
        Assert.Equal((0, 0, 220, 90), GetBounds(row.Object.Get<UiRect>()!));
        Assert.Equal((10, 50), (GetBounds(row.Object.Children[3].Get<UiRect>()!).X, GetBounds(row.Object.Children[3].Get<UiRect>()!).Y));
        Assert.Equal((0, 95, 100, 40), GetBounds(next));

        row.Object.Children[4].SetActive(false);
        row.Object.Children[3].DestroyNow();
        Layout.RebuildNow(row.Object); // also updates the column around the row
        // Neither the inactive nor the destroyed item takes up space, so one line remains: 10 + 30
        // + 10 = 50, plus the gap of 5.
        Assert.Equal(55, GetBounds(next).Y);
    }

    [Fact]
    public void A_docked_group_grows_with_its_items_and_keeps_its_margin()
    {
        var row = new SceneObject("row", Screen).Add<Row>();
        var rect = row.Object.Get<UiRect>()!;
        (rect.Dock, rect.Margin) = (Edge.Right | Edge.Top, new Borders(0, 24, 24, 0));
        AddItem(row.Object, 100, 50);
        HeadlessHost.RunFrames();
        Assert.Equal((596, 24, 100, 50), GetBounds(rect));

        AddItem(row.Object, 60, 80);
        HeadlessHost.RunFrames();
        // The right edge stays 24 from the screen's, so the group grows to the left: 720 - 24 -
        // 160 = 536. Its height is that of the highest item.
        Assert.Equal((536, 24, 160, 80), GetBounds(rect));
    }

    [Fact]
    public void A_disabled_layout_group_leaves_its_items_in_place()
    {
        var row = new SceneObject("row", Screen).Add<Row>();
        var fitter = row.Object.Add<SizeFitter>();
        fitter.FitWidth = true;
        var items = Enumerable.Range(0, 3).Select(_ => AddItem(row.Object, 100, 50)).ToArray();
        Layout.RebuildNow(row.Object);
        var before = items.Select(GetBounds).ToArray();

        (row.Enabled, fitter.Enabled) = (false, false);
        items[0].Object.SetActive(false);
        HeadlessHost.RunFrames(2);
        // Hiding the first item must neither move the others nor shrink the row, as both the group
        // and the fitter are off.
        Assert.Equal(before, items.Select(GetBounds));
        Assert.Equal(300, row.Object.Get<UiRect>()!.Width);

        items[2].Object.LocalPosition += new Vector2(50, 50); // as an animation would
        // Enabling the group must arrange the items again without any other change: the offset is
        // overwritten, and the two active items close up to the left.
        row.Enabled = true;
        HeadlessHost.RunFrames();
        Assert.Equal((0, 100), (GetBounds(items[1]).X, GetBounds(items[2]).X));
    }

    [Fact]
    public void A_grid_fills_its_width_with_cells()
    {
        var parent = AddBox(Screen, 0, 0, 350, 0);
        // With NaN the height isn't fixed but follows from the lines of cells: 80 + 20 + 80 = 180.
        parent.Height = float.NaN;
        var grid = parent.Object.Add<Grid>();
        (grid.CellWidth, grid.CellHeight, grid.Gap, grid.LineGap, grid.Justify) = (100, 80, 10, 20, Justify.Start);
        var items = Enumerable.Range(0, 4).Select(_ => AddItem(parent.Object, 30, 30)).ToArray();
        HeadlessHost.RunFrames();
        Assert.Equal(180, parent.Height);
        // Three cells with gaps need 320 of the 350, four would need 430, so the fourth starts a
        // new line. Cells replace the items' own size of 30.
        Assert.Equal((220, 0, 100, 80), GetBounds(items[2]));
        Assert.Equal((0, 100, 100, 80), GetBounds(items[3]));

        grid.Columns = 2;
        HeadlessHost.RunFrames();
        Assert.Equal((0, 100, 100, 80), GetBounds(items[2]));
    }

    [Fact]
    public void A_changed_sibling_order_is_laid_out_before_the_next_frame()
    {
        var parent = AddBox(Screen, 0, 0, 300, 100);
        parent.Object.Add<Row>().Justify = Justify.Start;
        var (one, two) = (AddItem(parent.Object, 50, 20), AddItem(parent.Object, 70, 20));
        HeadlessHost.RunFrames();
        two.Object.SetAsFirstSibling();
        HeadlessHost.RunFrames();
        // The order of the children decides the order in the row, so the first item now begins
        // after the 70 of the second.
        Assert.Equal((70, 0), (GetBounds(one).X, GetBounds(two).X));
    }
}
