using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

public sealed class ListViewTests : UiTest, IListSource
{
    private sealed class Entry : ListCell
    {
        public int Shown, Refreshed;

        public override void RefreshCellView() => Refreshed++;
    }

    private readonly ListView _list;
    private readonly List<int> _snaps = [];
    private int _count = 100;
    private int _made;

    public ListViewTests()
    {
        _list = Box(Screen, 0, 0, 720, 500).Object.Add(new ListView { Gap = 10 });
        _list.Snapped += _snaps.Add;
    }

    int IListSource.GetNumberOfCells(ListView list) => _count;

    float IListSource.GetCellViewSize(ListView list, int dataIndex) => dataIndex % 2 == 0 ? 90 : 190;

    ListCell IListSource.GetCellView(ListView list, int dataIndex, int cellIndex)
    {
        var cell = list.TakeCell("entry", () =>
        {
            _made++;
            return new SceneObject("entry", list.Container.Object).Add<Entry>();
        });
        cell.Shown = dataIndex;
        return cell;
    }

    private string Shown => string.Join(" ", _list.Cells.Select(it => ((Entry)it).Shown));

    [Fact]
    public void A_long_list_makes_only_the_cells_that_are_seen_and_uses_them_again()
    {
        _list.Source = this;
        Assert.Equal("0 1 2 3", Shown);
        Assert.Equal((0, 100, 720, 190), Seen(_list.CellOf(1)!.Object.Get<UiRect>()!));

        for (var i = 0; i < 100; i++)
        {
            _list.ScrollPosition += 100;
            HeadlessHost.Frames();
        }
        Assert.Equal("67 68 69", Shown);
        Assert.InRange(_made, 4, 6);
        Assert.Null(_list.CellOf(0));

        _list.RefreshCells();
        Assert.All(_list.Cells, it => Assert.Equal(1, ((Entry)it).Refreshed));
    }

    [Fact]
    public void Reloading_asks_anew_and_begins_where_told()
    {
        _list.Source = this;
        _list.Reload(1);
        Assert.Equal("96 97 98 99", Shown); // 96 is included because the gap below it is visible
        _count = 2;
        _list.Reload();
        Assert.Equal("0 1", Shown);
        _count = 0;
        _list.Reload();
        Assert.Equal("", Shown);
        HeadlessHost.Frames(2);
    }

    [Fact]
    public void Cells_outside_the_window_are_ready_as_far_as_asked()
    {
        (_list.LookAheadBefore, _list.LookAheadAfter) = (100, 200);
        _list.Source = this;
        Assert.Equal("0 1 2 3 4", Shown);
        _list.JumpTo(10);
        Assert.Equal("9 10 11 12 13 14", Shown);
    }

    [Theory]
    [InlineData(10, 0f, 0f, 1500f)]
    [InlineData(10, 0.5f, 0.5f, 1500 + 45 - 250f)]
    [InlineData(11, 1f, 1f, 1600 + 190 - 500f)]
    [InlineData(0, 0.5f, 0.5f, 0f)] // can't scroll above the first cell
    public void Jumps_bring_a_point_of_the_cell_to_a_point_of_the_window(int index, float place, float cell, float expected)
    {
        _list.Source = this;
        _list.JumpTo(index, place, cell);
        Assert.Equal(expected, _list.ScrollPosition, 0.01f);

        _list.ScrollPosition = 3000;
        _list.JumpTo(index, place, cell, seconds: 0.2f);
        Assert.True(_list.IsJumping);
        HeadlessHost.Run(0.1f);
        Assert.InRange(_list.ScrollPosition, expected, 2900);
        HeadlessHost.Run(0.2f);
        Assert.False(_list.IsJumping);
        Assert.Equal(expected, _list.ScrollPosition, 0.01f);
    }

    [Fact]
    public void Looping_lists_have_no_end_and_jump_the_shorter_way()
    {
        _count = 4;
        _list.Loops = true;
        _list.Source = this;
        _list.ScrollPosition = -100;
        HeadlessHost.Frames();
        Assert.Equal("3 0 1 2", Shown);
        Assert.Equal(3, _list.DataIndexAt(-50));

        _list.JumpTo(2);
        Assert.Equal(-300, _list.ScrollPosition);
        _list.JumpTo(1);
        Assert.Equal(-500, _list.ScrollPosition);
    }

    [Fact]
    public void A_carousel_rests_on_the_card_nearest_to_its_middle()
    {
        (_list.Snaps, _list.Padding) = (true, new Borders(0, 200, 0, 200));
        _list.Source = this;
        HeadlessHost.Run(1);
        Assert.Empty(_snaps); // no snap event without user input

        Drag(new Vector2(300, 100), new Vector2(300, 260), frames: 60);
        HeadlessHost.Run(1);
        Assert.Equal([1], _snaps);
        var card = _list.CellOf(1)!.Object.Get<UiRect>()!.WorldRect;
        Assert.Equal(250, card.Center.Y, 0.5f);
        Assert.False(_list.Runs);
    }
}
