using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A single-line text field. Has keyboard focus after a click or a call of <see cref="Focus"/>, until the player clicks
/// elsewhere or presses return. Text from input methods (IME) arrives like typed text.
/// </summary>
[Needs(typeof(UiRect)), Needs(typeof(Image)), Needs(typeof(Mask))]
public class InputField : Component, IPointerDown, IDrag
{
    private const float BlinkTime = 0.5f;
    private const float RepeatAfter = 0.4f, RepeatEvery = 0.035f;

    private static readonly Key[] s_repeating = [Key.Backspace, Key.Delete, Key.Left, Key.Right];

    private readonly TextEdit _edit = new();
    private Image? _caret, _selection;
    private float _movedAt, _repeatAt;
    private int _focusedIn = -1; // frame in which the field got focus; its key presses are ignored
    private Key _repeats;
    private bool _shown;

    public static InputField? Focused { get; private set; }

    public string Value { get => _edit.Text; set { _edit.Set(value); _shown = false; } }

    /// <summary>Max. number of characters; 0 for no limit.</summary>
    public int MaxLength { get => _edit.Limit; set => _edit.Limit = value; }

    /// <summary>Displays the entered text. Created if not set by the template.</summary>
    public Text? Label { get; set; }

    public Text? Placeholder { get; set; }

    public Borders Padding { get; set; } = new(24, 0, 24, 0);

    public bool Interactable { get; set; } = true;

    /// <summary>Raised when the player changes the text.</summary>
    public event Action<string>? Changed;

    /// <summary>Raised when the player presses return.</summary>
    public event Action<string>? Submitted;

    public bool IsFocused => Focused == this;

    public void Focus()
    {
        if (!Running || !Interactable || !UiGroup.LetsUse(Object))
            return;
        if (!IsFocused)
        {
            Focused?.Leave();
            _focusedIn = Time.Frame;
        }
        Focused = this;
        Moved();
    }

    public void Leave()
    {
        if (!IsFocused)
            return;
        Focused = null;
        _shown = false;
    }

    public void SelectAll()
    {
        _edit.SelectAll();
        Moved();
    }

    public void OnPointerDown(PointerEvent touch)
    {
        Focus();
        if (IsFocused)
            PutCaret(touch.Position, Input.Held(Key.Shift));
    }

    public void OnDrag(PointerEvent touch)
    {
        if (IsFocused)
            PutCaret(touch.Position, select: true);
    }

    bool IDrag.TakesDrag(Vector2 way) => IsFocused && MathF.Abs(way.X) >= MathF.Abs(way.Y);

    internal override void Made()
    {
        Label ??= new SceneObject("label", Object).Add<Text>();
        (Label.Rich, Label.Wrap, Label.Align, Label.ShrinkTo) = (false, false, TextAlign.Left, 1);
        PutLeft(Label.Rect);
        if (Placeholder is not null)
            PutLeft(Placeholder.Rect);
        Object.GetOrAdd<Mask>().Inset = new Borders(Padding.Left - 4, 0, Padding.Right - 4, 0);
        _selection = Mark("selection", new Color(1, 0.78f, 0.34f, 0.6f));
        _selection.Object.MoveToFirst();
        _caret = Mark("caret", Label.Color);
    }

    internal override void Left() => Leave();

    protected override void OnUpdate()
    {
        if (IsFocused)
        {
            if (Input.PointerDown && !Pointer.IsOn(Object))
                Leave();
            else if (Time.Frame != _focusedIn)
                ReadKeys();
        }
        if (!_shown)
            Show();
        if (_caret is not null)
            _caret.Enabled = IsFocused && (Time.RealNow - _movedAt) % (BlinkTime * 2) < BlinkTime;
    }

    private void ReadKeys()
    {
        var before = _edit.Text;
        if (Input.Typed.Length > 0)
            _edit.Insert(Input.Typed);
        var command = Input.Held(Key.Control) || Input.Held(Key.Command);
        var select = Input.Held(Key.Shift);
        var repeated = Repeated();
        if (Hit(Key.Backspace))
            _edit.Delete(forwards: false);
        if (Hit(Key.Delete))
            _edit.Delete(forwards: true);
        if (Hit(Key.Left))
            _edit.Walk(forwards: Label!.Shown.BeginsRight, command, select);
        if (Hit(Key.Right))
            _edit.Walk(forwards: !Label!.Shown.BeginsRight, command, select);
        if (Input.Down(Key.Home))
            _edit.Move(0, select);
        if (Input.Down(Key.End))
            _edit.Move(int.MaxValue, select);
        if (command)
            ReadCommands();
        if (Input.AnyKeyDown || Input.Typed.Length > 0 || repeated != Key.None)
            Moved();
        if (before != _edit.Text)
            Changed?.Invoke(_edit.Text);
        if (!Input.Down(Key.Return))
            return;
        Leave();
        Submitted?.Invoke(_edit.Text);

        bool Hit(Key key) => Input.Down(key) || repeated == key;
    }

    private void ReadCommands()
    {
        if (Input.Down(Key.A))
            _edit.SelectAll();
        if ((Input.Down(Key.C) || Input.Down(Key.X)) && _edit.Selected is { Length: > 0 } selected)
        {
            Device.Clipboard = selected;
            if (Input.Down(Key.X))
                _edit.Insert("");
        }
        if (Input.Down(Key.V))
            _edit.Insert(Device.Clipboard);
    }

    /// <summary>Key repeat: returns a key again and again while it is held down, after an initial delay.</summary>
    private Key Repeated()
    {
        foreach (var key in s_repeating)
            if (Input.Down(key))
                (_repeats, _repeatAt) = (key, Time.RealNow + RepeatAfter);
        if (_repeats == Key.None || !Input.Held(_repeats))
            return _repeats = Key.None;
        if (Time.RealNow < _repeatAt)
            return Key.None;
        _repeatAt = Time.RealNow + RepeatEvery;
        return _repeats;
    }

    private void PutCaret(Vector2 finger, bool select)
    {
        var label = Label!;
        _edit.Move(label.Shown.IndexAt(label.Object.FromWorld(finger) - label.Rect.Local.Min), select);
        Moved();
    }

    private void Moved()
    {
        _movedAt = Time.RealNow;
        _shown = false;
    }

    /// <summary>Updates the label, caret and selection.</summary>
    private void Show()
    {
        _shown = true;
        var label = Label!;
        label.Value = _edit.Text;
        Placeholder?.Object.SetActive(_edit.Text.Length == 0);
        label.Rect.Size = ((IMeasured)label).Measure(float.PositiveInfinity); // may be wider than the field
        var room = Object.GetOrAdd<UiRect>().Width - Padding.Left - Padding.Right;
        var caret = label.Shown.CaretAt(_edit.Caret);
        // Scroll a long text so that the caret is visible.
        var from = Math.Clamp(label.Rect.AnchoredPosition.X - Padding.Left, MathF.Min(0, room - label.Rect.Width), 0);
        from = Math.Clamp(from, -caret.X, MathF.Max(-caret.X, room - caret.X));
        label.Rect.AnchoredPosition = new Vector2(Padding.Left + from, label.Rect.AnchoredPosition.Y);
        Put(_caret!, caret, 3);
        var (start, end) = (label.Shown.CaretAt(_edit.Start), label.Shown.CaretAt(_edit.End));
        Put(_selection!, start.X < end.X ? start : end, MathF.Abs(end.X - start.X));
        _selection!.Enabled = IsFocused && _edit.Start != _edit.End;
    }

    private void Put(Image mark, Rect at, float width)
    {
        mark.Rect.Size = new Vector2(width, at.Height);
        mark.Rect.AnchoredPosition = Label!.Rect.AnchoredPosition + new Vector2(at.X, at.Y + at.Height / 2 - Label.Rect.Height / 2);
    }

    private Image Mark(string name, Color color)
    {
        var mark = new SceneObject(name, Object).Add<Image>();
        (mark.Color, mark.Touchable) = (color, false);
        PutLeft(mark.Rect);
        return mark;
    }

    private void PutLeft(UiRect rect)
    {
        rect.Pivot = new Vector2(0, 0.5f);
        rect.SetAnchors(rect.Pivot, rect.Pivot);
        rect.AnchoredPosition = new Vector2(Padding.Left, 0);
    }
}
