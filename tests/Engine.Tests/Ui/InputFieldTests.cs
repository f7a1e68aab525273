/*
 * Drives an InputField with simulated text, keys, taps and drags. The helpers feed input and then
 * run frames, in which the field handles it, so a test can assert right afterwards. Changed and
 * Submitted both write to one list, which thus also shows their order. Keys passed to PressKeys
 * together are held at the same time and act as a shortcut.
 */
namespace Emberwatch.Engine.Tests.Ui;

public sealed class InputFieldTests : UiTestBase
{
    private readonly InputField _field;
    private readonly List<string> _events = [];

    public InputFieldTests()
    {
        _field = AddBox(Screen, 0, 0, 300, 60).Object.Add<InputField>();
        _field.Changed += _events.Add;
        _field.Submitted += text => _events.Add("submitted " + text);
    }

    private static void TypeText(string text)
    {
        Input.FeedText(text);
        HeadlessHost.RunFrames();
    }

    /// <summary>Presses all keys in one frame and releases them in the next.</summary>
    private static void PressKeys(params Key[] keys)
    {
        foreach (var key in keys)
            Input.FeedKey(key, true);
        HeadlessHost.RunFrames();
        foreach (var key in keys)
            Input.FeedKey(key, false);
        HeadlessHost.RunFrames();
    }

    [Fact]
    public void Only_the_focused_field_receives_typed_text()
    {
        TypeText("lost");
        Tap(150, 30);
        TypeText("Brave ");
        TypeText("한글");
        Tap(600, 600);
        TypeText("lost");
        Assert.Equal("Brave 한글", _field.Value);
        Assert.Equal(["Brave ", "Brave 한글"], _events);
        Assert.Null(InputField.Focused);
    }

    [Fact]
    public void Return_submits_the_text()
    {
        _field.Focus();
        TypeText("otter");
        PressKeys(Key.Return);
        TypeText("!");
        Assert.Equal(["otter", "submitted otter"], _events);
    }

    [Fact]
    public void The_length_limit_never_splits_a_character()
    {
        _field.MaxLength = 5;
        _field.Value = "abc";
        _field.Focus();
        // The "d" takes one of two free places. The emoji is a single character of five UTF-16
        // units and doesn't fit, and the "e" after it is dropped too instead of closing the gap.
        TypeText("d👩‍🚀e");
        Assert.Equal("abcd", _field.Value);
        TypeText("efg");
        Assert.Equal("abcde", _field.Value);
        PressKeys(Key.Control, Key.A);
        TypeText("1234567");
        Assert.Equal("12345", _field.Value);
    }

    [Fact]
    public void Keys_move_select_and_delete_by_character_and_word()
    {
        _field.Value = "red 👩‍🚀 fox";
        _field.Focus();
        // From the end, the caret moves before "fox" and then before the space, so Backspace
        // removes the whole emoji and leaves two spaces.
        PressKeys(Key.Control, Key.Left);
        PressKeys(Key.Left);
        PressKeys(Key.Backspace);
        Assert.Equal("red  fox", _field.Value);
        PressKeys(Key.Home);
        PressKeys(Key.Shift, Key.Right);
        // Extends the selection from the start to the end; Shift+Left then takes the last letter
        // out of it, so "x" survives.
        PressKeys(Key.Shift, Key.End);
        PressKeys(Key.Shift, Key.Left);
        PressKeys(Key.Delete);
        Assert.Equal("x", _field.Value);
    }

    [Fact]
    public void Pasted_text_is_reduced_to_a_single_line()
    {
        _field.Value = "one two";
        _field.Focus();
        PressKeys(Key.Control, Key.Shift, Key.Left);
        PressKeys(Key.Control, Key.X);
        Assert.Equal(("one ", "two"), (_field.Value, Device.Clipboard));
        Device.Clipboard = "a\r\nb\0";
        // The line break of two characters becomes one space and the null character disappears: "a
        // b" follows "one ".
        PressKeys(Key.Control, Key.V);
        Assert.Equal("one a b", _field.Value);
    }

    [Fact]
    public void A_held_backspace_key_repeats()
    {
        _field.Value = new string('x', 100);
        _field.Focus();
        Input.FeedKey(Key.Backspace, true);
        // Only the press itself has deleted a letter so far; repetition starts later.
        HeadlessHost.RunFor(0.3f);
        Assert.Equal(99, _field.Value.Length);
        HeadlessHost.RunFor(1);
        Assert.InRange(_field.Value.Length, 70, 90);
        Input.FeedKey(Key.Backspace, false);
        HeadlessHost.RunFrames(2);
    }

    [Fact]
    public void Tapping_sets_the_caret_and_dragging_selects_text()
    {
        _field.Value = "iiiiWWWW";
        _field.Focus();
        HeadlessHost.RunFrames();
        var label = _field.Label!;
        // Reads the caret's X from the actual layout, since "i" and "W" differ in width.
        float At(int index) => label.Rect.WorldRect.X + label.CurrentLayout.GetCaretRect(index).X;
        Tap(At(4), 30);
        TypeText("-");
        Assert.Equal("iiii-WWWW", _field.Value);
        HeadlessHost.RunFrames();
        Drag(new(At(5), 30), new(At(9), 30));
        TypeText("");
        PressKeys(Key.Delete);
        Assert.Equal("iiii-", _field.Value);
    }
}
