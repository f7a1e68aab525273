namespace Emberwatch.Engine.Tests.Ui;

public sealed class InputFieldTests : UiTest
{
    private readonly InputField _field;
    private readonly List<string> _told = [];

    public InputFieldTests()
    {
        _field = Box(Screen, 0, 0, 300, 60).Object.Add<InputField>();
        _field.Changed += _told.Add;
        _field.Submitted += text => _told.Add("submitted " + text);
    }

    private static void Write(string text)
    {
        Input.FeedText(text);
        HeadlessHost.Frames();
    }

    /// <summary>Presses all keys in one frame and releases them in the next.</summary>
    private static void Keys(params Key[] keys)
    {
        foreach (var key in keys)
            Input.FeedKey(key, true);
        HeadlessHost.Frames();
        foreach (var key in keys)
            Input.FeedKey(key, false);
        HeadlessHost.Frames();
    }

    [Fact]
    public void Only_the_field_that_was_tapped_gets_what_is_typed()
    {
        Write("lost");
        Tap(150, 30);
        Write("Brave ");
        Write("한글");
        Tap(600, 600);
        Write("lost");
        Assert.Equal("Brave 한글", _field.Value);
        Assert.Equal(["Brave ", "Brave 한글"], _told);
        Assert.Null(InputField.Focused);
    }

    [Fact]
    public void Return_ends_the_writing()
    {
        _field.Focus();
        Write("otter");
        Keys(Key.Return);
        Write("!");
        Assert.Equal(["otter", "submitted otter"], _told);
    }

    [Fact]
    public void The_limit_never_cuts_a_letter_in_two()
    {
        _field.MaxLength = 5;
        _field.Value = "abc";
        _field.Focus();
        Write("d👩‍🚀e");
        Assert.Equal("abcd", _field.Value);
        Write("efg");
        Assert.Equal("abcde", _field.Value);
        Keys(Key.Control, Key.A);
        Write("1234567");
        Assert.Equal("12345", _field.Value);
    }

    [Fact]
    public void Keys_walk_select_and_delete_by_letters_and_words()
    {
        _field.Value = "red 👩‍🚀 fox";
        _field.Focus();
        Keys(Key.Control, Key.Left);
        Keys(Key.Left);
        Keys(Key.Backspace);
        Assert.Equal("red  fox", _field.Value);
        Keys(Key.Home);
        Keys(Key.Shift, Key.Right);
        Keys(Key.Shift, Key.End);
        Keys(Key.Shift, Key.Left);
        Keys(Key.Delete);
        Assert.Equal("x", _field.Value);
    }

    [Fact]
    public void Cut_and_paste_stay_on_one_line()
    {
        _field.Value = "one two";
        _field.Focus();
        Keys(Key.Control, Key.Shift, Key.Left);
        Keys(Key.Control, Key.X);
        Assert.Equal(("one ", "two"), (_field.Value, Device.Clipboard));
        Device.Clipboard = "a\r\nb\0";
        Keys(Key.Control, Key.V);
        Assert.Equal("one a b", _field.Value);
    }

    [Fact]
    public void A_held_key_goes_on_deleting()
    {
        _field.Value = new string('x', 100);
        _field.Focus();
        Input.FeedKey(Key.Backspace, true);
        HeadlessHost.Run(0.3f);
        Assert.Equal(99, _field.Value.Length);
        HeadlessHost.Run(1);
        Assert.InRange(_field.Value.Length, 70, 90);
        Input.FeedKey(Key.Backspace, false);
        HeadlessHost.Frames(2);
    }

    [Fact]
    public void A_finger_puts_the_caret_between_letters_and_selects_by_dragging()
    {
        _field.Value = "iiiiWWWW";
        _field.Focus();
        HeadlessHost.Frames();
        var label = _field.Label!;
        float At(int index) => label.Rect.WorldRect.X + label.Shown.CaretAt(index).X;
        Tap(At(4), 30);
        Write("-");
        Assert.Equal("iiii-WWWW", _field.Value);
        HeadlessHost.Frames();
        Drag(new(At(5), 30), new(At(9), 30));
        Write("");
        Keys(Key.Delete);
        Assert.Equal("iiii-", _field.Value);
    }
}
