using System.Numerics;

namespace Emberwatch.Engine.Tests.Ui;

public sealed class ListViewTests : UiTestBase, IListSource
{
    private sealed class TestCell : ListCell
    {
        public int EntryIndex, RefreshCount;

        public override void RefreshCellView() => RefreshCount++;
    }

    private readonly ListView _list;
    private readonly List<int> _snappedIndices = [];
    private int _entryCount = 100;
    private int _createdCellCount;

    public ListViewTests()
    {
        _list = AddBox(Screen, 0, 0, 720, 500).Object.Add(new ListView { Gap = 10 });
        _list.Snapped += _snappedIndices.Add;
    }

    int IListSource.GetNumberOfCells(ListView list) => _entryCount;

    float IListSource.GetCellViewSize(ListView list, int dataIndex) => dataIndex % 2 == 0 ? 90 : 190;

    ListCell IListSource.GetCellView(ListView list, int dataIndex, int cellIndex)
    {
        var cell = list.TakeCell("entry", () =>
        {
            _createdCellCount++;
            return new SceneObject("entry", list.Container.Object).Add<TestCell>();
        });
        cell.EntryIndex = dataIndex;
        return cell;
    }

    private string VisibleIndices => string.Join(" ", _list.Cells.Select(it => ((TestCell)it).EntryIndex));

    [Fact]
    public void A_long_list_creates_only_the_visible_cells_and_reuses_them()
    {
        _list.Source = this;
        Assert.Equal("0 1 2 3", VisibleIndices);
        Assert.Equal((0, 100, 720, 190), GetBounds(_list.FindCell(1)!.Object.Get<UiRect>()!));

        for (var i = 0; i < 100; i++)
        {
            _list.ScrollPosition += 100;
            HeadlessHost.RunFrames();
        }
        Assert.Equal("67 68 69", VisibleIndices);
        Assert.InRange(_createdCellCount, 4, 6);
        Assert.Null(_list.FindCell(0));

        _list.RefreshCells();
        Assert.All(_list.Cells, it => Assert.Equal(1, ((TestCell)it).RefreshCount));
    }

    [Fact]
    public void Reloading_queries_the_source_again_and_scrolls_to_the_given_position()
    {
        _list.Source = this;
        _list.Reload(1);
        Assert.Equal("96 97 98 99", VisibleIndices); // 96 is included because the gap below it is visible
        _entryCount = 2;
        _list.Reload();
        Assert.Equal("0 1", VisibleIndices);
        _entryCount = 0;
        _list.Reload();
        Assert.Equal("", VisibleIndices);
        HeadlessHost.RunFrames(2);
    }

    [Fact]
    public void Cells_within_the_look_ahead_distance_are_created_too()
    {
        (_list.LookAheadBefore, _list.LookAheadAfter) = (100, 200);
        _list.Source = this;
        Assert.Equal("0 1 2 3 4", VisibleIndices);
        _list.JumpTo(10);
        Assert.Equal("9 10 11 12 13 14", VisibleIndices);
    }

    [Theory]
    [InlineData(10, 0f, 0f, 1500f)]
    [InlineData(10, 0.5f, 0.5f, 1500 + 45 - 250f)]
    [InlineData(11, 1f, 1f, 1600 + 190 - 500f)]
    [InlineData(0, 0.5f, 0.5f, 0f)] // can't scroll above the first cell
    public void Jumps_align_a_point_of_the_cell_with_a_point_of_the_viewport(int index, float targetPosition, float cellPosition, float expected)
    {
        _list.Source = this;
        _list.JumpTo(index, targetPosition, cellPosition);
        Assert.Equal(expected, _list.ScrollPosition, 0.01f);

        _list.ScrollPosition = 3000;
        _list.JumpTo(index, targetPosition, cellPosition, seconds: 0.2f);
        Assert.True(_list.IsJumping);
        HeadlessHost.RunFor(0.1f);
        Assert.InRange(_list.ScrollPosition, expected, 2900);
        HeadlessHost.RunFor(0.2f);
        Assert.False(_list.IsJumping);
        Assert.Equal(expected, _list.ScrollPosition, 0.01f);
    }

    [Fact]
    public void Looping_lists_scroll_endlessly_and_jump_in_the_shorter_direction()
    {
        _entryCount = 4;
        _list.Loops = true;
        _list.Source = this;
        _list.ScrollPosition = -100;
        HeadlessHost.RunFrames();
        Assert.Equal("3 0 1 2", VisibleIndices);
        Assert.Equal(3, _list.GetDataIndexAt(-50));

        _list.JumpTo(2);
        Assert.Equal(-300, _list.ScrollPosition);
        _list.JumpTo(1);
        Assert.Equal(-500, _list.ScrollPosition);
    }

    [Fact]
    public void A_carousel_snaps_to_the_card_nearest_to_its_center()
    {
        (_list.SnapsToCells, _list.Padding) = (true, new Borders(0, 200, 0, 200));
        _list.Source = this;
        HeadlessHost.RunFor(1);
        Assert.Empty(_snappedIndices); // no snap event without user input

        Drag(new Vector2(300, 100), new Vector2(300, 260), frames: 60);
        HeadlessHost.RunFor(1);
        Assert.Equal([1], _snappedIndices);
        var card = _list.FindCell(1)!.Object.Get<UiRect>()!.WorldRect;
        Assert.Equal(250, card.Center.Y, 0.5f);
        Assert.False(_list.IsMoving);
    }
}
