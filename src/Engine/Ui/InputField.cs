/*
 * Connects keyboard, pointer and clipboard to a TextEditor, which holds the text, caret and
 * selection, and displays its state with a label and two overlay images. At most one field has
 * focus, stored in the static Focused. While focused, OnUpdate reads the keys and passes them to
 * the editor. Changes only clear _isDisplayUpToDate; Show then updates the label, scroll position,
 * caret and selection once, later in OnUpdate. OnCreateInternal must have run before that, because
 * it creates the label and the overlays.
 */
using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A single-line text field. Has keyboard focus after a click or a call of <see cref="Focus"/>, until the player clicks
/// elsewhere or presses return. Text from input methods (IME) arrives like typed text.
/// </summary>
[RequireComponent(typeof(UiRect)), RequireComponent(typeof(Image)), RequireComponent(typeof(Mask))]
public class InputField : Component, IPointerDown, IDrag
{
    private const float CaretBlinkInterval = 0.5f;
    private const float KeyRepeatDelay = 0.4f, KeyRepeatInterval = 0.035f;

    private static readonly Key[] s_repeatableKeys = [Key.Backspace, Key.Delete, Key.Left, Key.Right];

    private readonly TextEditor _editor = new();
    private Image? _caret, _selectionHighlight;
    private float _caretMovedTime, _nextRepeatTime;
    private int _focusFrame = -1; // frame in which the field got focus; its key presses are ignored
    private Key _repeatedKey;
    private bool _isDisplayUpToDate;

    public static InputField? Focused { get; private set; }

    /// <summary>
    /// Setting the text from code does not raise Changed; that event comes from ReadKeys only.
    /// </summary>
    public string Value { get => _editor.Text; set { _editor.Set(value); _isDisplayUpToDate = false; } }

    /// <summary>Max. number of characters; 0 for no limit.</summary>
    public int MaxLength { get => _editor.MaxLength; set => _editor.MaxLength = value; }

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

    /// <summary>
    /// Does nothing if the field is not running or not interactable, so callers have to check
    /// IsFocused afterwards. Focusing the field again keeps _focusFrame, so its keys are not
    /// ignored a second time, but restarts the blinking of the caret.
    /// </summary>
    public void Focus()
    {
        if (!IsRunning || !Interactable || !UiGroup.IsInteractable(Object))
            return;
        if (!IsFocused)
        {
            Focused?.Leave();
            _focusFrame = Time.FrameCount;
        }
        Focused = this;
        OnCaretMoved();
    }

    /// <summary>
    /// Raises no event. The display is refreshed because Show hides the selection of a field
    /// without focus.
    /// </summary>
    public void Leave()
    {
        if (!IsFocused)
            return;
        Focused = null;
        _isDisplayUpToDate = false;
    }

    public void OnPointerDown(PointerEvent pointer)
    {
        Focus();
        if (IsFocused)
            MoveCaretTo(pointer.Position, Input.IsKeyHeld(Key.Shift));
    }

    public void OnDrag(PointerEvent pointer)
    {
        if (IsFocused)
            MoveCaretTo(pointer.Position, select: true);
    }

    /// <summary>
    /// Accepts mainly horizontal movement for selecting text: (8, 3) is accepted, (3, 8) is not.
    /// </summary>
    bool IDrag.AcceptsDrag(Vector2 movement) => IsFocused && MathF.Abs(movement.X) >= MathF.Abs(movement.Y);

    internal override void OnCreateInternal()
    {
        // Show relies on these settings: it scrolls a single, left-aligned line by moving the
        // label.
        Label ??= new SceneObject("label", Object).Add<Text>();
        (Label.IsRichText, Label.Wrap, Label.Align, Label.MinFontScale) = (false, false, TextAlign.Left, 1);
        AlignLeft(Label.Rect);
        if (Placeholder is not null)
            AlignLeft(Placeholder.Rect);
        // The visible area is 4 units wider than the text area on both sides, so that the caret, 3
        // units wide, is not cut off at the end of the text.
        Object.GetOrAdd<Mask>().Inset = new Borders(Padding.Left - 4, 0, Padding.Right - 4, 0);
        _selectionHighlight = CreateOverlayImage("selection", new Color(1, 0.78f, 0.34f, 0.6f));
        // Later siblings are in front, so the selection goes behind the label, while the caret,
        // created last, is in front of it.
        _selectionHighlight.Object.SetAsFirstSibling();
        _caret = CreateOverlayImage("caret", Label.Color);
    }

    /// <summary>
    /// Otherwise the static Focused would still refer to a disabled field.
    /// </summary>
    internal override void OnDisableInternal() => Leave();

    protected override void OnUpdate()
    {
        if (IsFocused)
        {
            // A press elsewhere ends the focus before any keys of this frame are read.
            if (Input.WasPointerPressed && !Pointer.WasPressedOn(Object))
                Leave();
            else if (Time.FrameCount != _focusFrame)
                ReadKeys();
        }
        if (!_isDisplayUpToDate)
            Show();
        // Measured from the last caret movement, so the caret is visible right after it. After 0.7
        // it is hidden, after 1.2 (0.2 into the next period) it is visible again.
        if (_caret is not null)
            _caret.Enabled = IsFocused && (Time.RealNow - _caretMovedTime) % (CaretBlinkInterval * 2) < CaretBlinkInterval;
    }

    private void ReadKeys()
    {
        var before = _editor.Text;
        if (Input.TypedText.Length > 0)
            _editor.Insert(Input.TypedText);
        var command = Input.IsKeyHeld(Key.Control) || Input.IsKeyHeld(Key.Command);
        var select = Input.IsKeyHeld(Key.Shift);
        // Call this once per frame and share the result, because a call that returns a key also
        // schedules the next repetition.
        var repeated = GetRepeatedKey();
        if (WasPressedOrRepeated(Key.Backspace))
            _editor.Delete(forwards: false);
        if (WasPressedOrRepeated(Key.Delete))
            _editor.Delete(forwards: true);
        // Arrow keys follow the visual direction: in right-to-left text, the left key moves
        // forwards.
        if (WasPressedOrRepeated(Key.Left))
            _editor.MoveCaretByArrowKey(forwards: Label!.CurrentLayout.IsRightToLeft, command, select);
        if (WasPressedOrRepeated(Key.Right))
            _editor.MoveCaretByArrowKey(forwards: !Label!.CurrentLayout.IsRightToLeft, command, select);
        if (Input.WasKeyPressed(Key.Home))
            _editor.Move(0, select);
        if (Input.WasKeyPressed(Key.End))
            _editor.Move(int.MaxValue, select);
        if (command)
            HandleShortcuts();
        if (Input.WasAnyKeyPressed || Input.TypedText.Length > 0 || repeated != Key.None)
            OnCaretMoved();
        // Compares the text, so moving the caret or selecting does not raise the event.
        if (before != _editor.Text)
            Changed?.Invoke(_editor.Text);
        if (!Input.WasKeyPressed(Key.Return))
            return;
        // The focus is released first, so that a handler of Submitted can call Focus again without
        // losing it here. The text is read after the Changed handlers ran, so a value they set is
        // the one submitted.
        Leave();
        Submitted?.Invoke(_editor.Text);

        bool WasPressedOrRepeated(Key key) => Input.WasKeyPressed(key) || repeated == key;
    }

    private void HandleShortcuts()
    {
        if (Input.WasKeyPressed(Key.A))
            _editor.SelectAll();
        // Without a selection the clipboard keeps its content.
        if ((Input.WasKeyPressed(Key.C) || Input.WasKeyPressed(Key.X)) && _editor.SelectedText is { Length: > 0 } selected)
        {
            Device.Clipboard = selected;
            if (Input.WasKeyPressed(Key.X))
                _editor.Insert("");
        }
        if (Input.WasKeyPressed(Key.V))
            _editor.Insert(Device.Clipboard);
    }

    /// <summary>Key repeat: returns a key repeatedly while it is held down, after an initial delay.</summary>
    private Key GetRepeatedKey()
    {
        // A new press replaces the key that was repeating and starts the delay again. The press
        // itself is not returned here; WasPressedOrRepeated detects it separately.
        foreach (var key in s_repeatableKeys)
            if (Input.WasKeyPressed(key))
                (_repeatedKey, _nextRepeatTime) = (key, Time.RealNow + KeyRepeatDelay);
        if (_repeatedKey == Key.None || !Input.IsKeyHeld(_repeatedKey))
            return _repeatedKey = Key.None;
        if (Time.RealNow < _nextRepeatTime)
            return Key.None;
        // Counts from now, not from the time the repetition was due, so a slow frame yields one
        // repetition instead of a burst. A key pressed at 10 repeats from 10.4, then from 10.435
        // at the earliest.
        _nextRepeatTime = Time.RealNow + KeyRepeatInterval;
        return _repeatedKey;
    }

    private void MoveCaretTo(Vector2 pointerPosition, bool select)
    {
        var label = Label!;
        // The label moves when the text scrolls, so converting to its local space already accounts
        // for the scroll position. Subtracting the corner makes the point relative to the label's
        // rectangle.
        _editor.Move(label.CurrentLayout.GetIndexAt(label.Object.ToLocal(pointerPosition) - label.Rect.Local.Min), select);
        OnCaretMoved();
    }

    private void OnCaretMoved()
    {
        _caretMovedTime = Time.RealNow;
        _isDisplayUpToDate = false;
    }

    /// <summary>Updates the label, caret and selection.</summary>
    private void Show()
    {
        _isDisplayUpToDate = true;
        var label = Label!;
        // The order matters: the size and the caret positions below are taken from the label after
        // it has the new text.
        label.Value = _editor.Text;
        Placeholder?.Object.SetActive(_editor.Text.Length == 0);
        label.Rect.Size = ((IMeasurable)label).Measure(float.PositiveInfinity); // the label may be wider than the field
        var availableWidth = Object.GetOrAdd<UiRect>().Width - Padding.Left - Padding.Right;
        var caret = label.CurrentLayout.GetCaretRect(_editor.Caret);
        // Scroll a long text so that the caret is visible.
        var from = Math.Clamp(label.Rect.AnchoredPosition.X - Padding.Left, MathF.Min(0, availableWidth - label.Rect.Width), 0);
        // The clamp before this avoids a gap after the end of the text; this one brings the caret
        // into view. Example: 200 available, a label of 500, the caret at 350 and no scrolling yet
        // give -150, which puts the caret at the right edge.
        from = Math.Clamp(from, -caret.X, MathF.Max(-caret.X, availableWidth - caret.X));
        label.Rect.AnchoredPosition = new Vector2(Padding.Left + from, label.Rect.AnchoredPosition.Y);
        Put(_caret!, caret, 3);
        var (start, end) = (label.CurrentLayout.GetCaretRect(_editor.Start), label.CurrentLayout.GetCaretRect(_editor.End));
        // In right-to-left text the start of the selection can be to the right of its end, so the
        // left one of the two is the position and the distance is taken as absolute.
        Put(_selectionHighlight!, start.X < end.X ? start : end, MathF.Abs(end.X - start.X));
        _selectionHighlight!.Enabled = IsFocused && _editor.Start != _editor.End;
    }

    /// <summary>
    /// Overlay and label are both anchored at the middle of their left edge, but the caret
    /// rectangle is measured from the label's bottom. Example: y 5 and height 30 in a label of
    /// height 40 give 5 + 15 - 20 = 0, vertically centered.
    /// </summary>
    private void Put(Image overlay, Rect caretRect, float width)
    {
        overlay.Rect.Size = new Vector2(width, caretRect.Height);
        overlay.Rect.AnchoredPosition = Label!.Rect.AnchoredPosition + new Vector2(caretRect.X, caretRect.Y + caretRect.Height / 2 - Label.Rect.Height / 2);
    }

    private Image CreateOverlayImage(string name, Color color)
    {
        var overlay = new SceneObject(name, Object).Add<Image>();
        (overlay.Color, overlay.Touchable) = (color, false);
        AlignLeft(overlay.Rect);
        return overlay;
    }

    /// <summary>
    /// Pivot and anchors are at the middle of the left edge, so the anchored position is the offset
    /// from there. Show and Put calculate with that.
    /// </summary>
    private void AlignLeft(UiRect rect)
    {
        rect.Pivot = new Vector2(0, 0.5f);
        rect.SetAnchors(rect.Pivot, rect.Pivot);
        rect.AnchoredPosition = new Vector2(Padding.Left, 0);
    }
}
